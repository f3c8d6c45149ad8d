// The customer signs the document in progress.
import { text } from '#base/texts.ts';
import { areKept, hasSignatures } from '#attachments/signed/pdfs.ts';
import type { Sql } from '#database/database.ts';
import { sendProvisional } from '#documents/exchange/send-provisional.ts';
import { documentHeader } from '#documents/header.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';

/** Opens the PDFs that the customer signs. They are made anew until all are signed, because the document may have changed. */
export async function signDocument(db: Sql): Promise<void> {
  const { appdf } = documentHeader.value!;
  const anew = !areKept(documentHeader.value!)
    && (!await hasSignatures(db) || await idOrd_openConfirm(text('mob.G_Attenzione'), text('mob.G_RiscarDocumConferma')));
  if (anew && !appdf && !await sendProvisional(db)) return; // the server prints the document as it knows it
  await open('documentiFirmati', { anew });
}
