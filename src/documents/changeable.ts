// Whether the document in progress can be changed.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';
import { documentHeader } from './header.ts';

/** Whether the user may and wants to change the document. It fails if the server has refused it for good. */
export async function mayChange(db: Sql): Promise<boolean> {
  if (documentHeader.value!.err_trasf_mrv === 'R') throw new Failure(text('mob.Doc_NonModifPerErr'));
  return checkStatoDocFirmati(db);
}

/** Asks before a change if PDFs of the document are signed. The user can make the signatures invalid, leave them as they are, or change nothing. */
export async function checkStatoDocFirmati(db: Sql): Promise<boolean> {
  const { id_app, stato_all } = documentHeader.value!;
  if (!['S', 'I'].includes(stato_all ?? '')) return true;
  const answers = [text('mob.Doc_InvalidaEContinua'), text('mob.Doc_ContinuaSenzaInval'), text('mob.Doc_Annulla')] as const;
  const answer = await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), text('mob.Doc_DocumFirmatoRilevato'), answers);
  if (answer === 1) {
    await step('stato_all', update(db, 'documenti', { stato_all: null }, sql`id_app = ${id_app}`), 'mob.Doc_ImpAggStatoAll');
    documentHeader.value = { ...documentHeader.value!, stato_all: null };
  }
  return answer !== 3;
}
