// Whether a document can be changed.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';
import type { Order } from './header.ts';
import { isRefusedForGood } from './rules/document.ts';

/** Whether the user may and wants to change the document. It fails if the server has refused it for good. */
export async function mayChange(db: Sql, order: Order): Promise<boolean> {
  if (isRefusedForGood(order.value)) throw new Failure(text('mob.Doc_NonModifPerErr'));
  return checkStatoDocFirmati(db, order);
}

/** Asks before a change if PDFs of the document are signed. The user can make the signatures invalid, leave them as they are, or change nothing. */
export async function checkStatoDocFirmati(db: Sql, order: Order): Promise<boolean> {
  const { id_app, stato_all } = order.value;
  if (!['S', 'I'].includes(stato_all ?? '')) return true;
  const answers = [text('mob.Doc_InvalidaEContinua'), text('mob.Doc_ContinuaSenzaInval'), text('mob.Doc_Annulla')] as const;
  const answer = await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), text('mob.Doc_DocumFirmatoRilevato'), answers);
  if (answer === 1) {
    await step('stato_all', update(db, 'documenti', { stato_all: null }, sql`id_app = ${id_app}`), 'mob.Doc_ImpAggStatoAll');
    order.value = { ...order.value, stato_all: null };
  }
  return answer !== 3;
}
