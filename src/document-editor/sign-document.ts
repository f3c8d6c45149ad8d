// The customer signs a document.
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sendProvisional } from '#documents/exchange/send-provisional.ts';
import type { Order } from '#documents/header.ts';
import { areKept, hasSignatures } from '#documents/signed/pdfs.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';

/** Opens the PDFs that the customer signs. They are made anew until all are signed, because the document may have changed. */
export async function signDocument(db: Sql, order: Order): Promise<void> {
  const { appdf, id_app } = order.value;
  const anew = !areKept(order.value)
    && (!await hasSignatures(db, order.value) || await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_RiscarDocumConferma')));
  if (anew && !appdf && !await sendProvisional(db, id_app!)) return; // the server prints the document as it knows it
  await open('documentiFirmati', { order, anew });
}
