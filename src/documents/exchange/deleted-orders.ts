// Orders that the office has deleted, although the device still has something to send for them.
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idOrd_openConfirm_3_option } from '#ui/dialogs.ts';
import { shortName } from '../rules/number.ts';
import { passIds } from '../storage/ids.ts';
import { idO_cancellaDoc } from '../storage/remove.ts';
import { whenFree } from './recognise.ts';
import { forgetSentPdfs } from './signed-pdfs.ts';

/** Asks the user what becomes of them. Returns the ids of those that he wants to send as new orders. */
export async function decideOnDeleted(db: Sql, documents: readonly DocumentiRow[]): Promise<number[]> {
  const question = [text('mob.Doc_DeletedUnsent'), ...documents.map(shortName)].join('<br>');
  const answer = await idOrd_openConfirm_3_option(text('mob.G_Attenzione'), question, [text('mob.Doc_SendAsNew'), text('mob.Doc_Cancella'), text('mob.G_Later')]);
  if (answer === 3) return [];
  for (const document of documents) await whenFree(db, document.id_app, () => (answer === 1 ? makeNew(db, document) : idO_cancellaDoc(db, document.id_app)));
  return answer === 1 ? documents.map(({ id_app }) => id_app) : [];
}

/** Takes from an order all that it had from the server, also the attachments that were deleted there with it. Its signed PDFs are sent again. */
async function makeNew(db: Sql, document: DocumentiRow): Promise<void> {
  const { id_app } = document;
  await forgetSentPdfs(document);
  await db.transaction(async (db) => {
    await update(db, 'documenti', { id_mrv: null, modificato_sn: 'S' }, sql`id_app = ${id_app}`);
    await update(db, 'documenti', { stato_all: 'S' }, sql`id_app = ${id_app} AND stato_all = 'I'`);
    await passIds(db, { ...document, id_mrv: null });
    await update(db, 'documenti_r_tg', { id_r_tg_mrv: null }, sql`id_rigo_app IN (SELECT id_rigo_app FROM documenti_r WHERE id_testa_app = ${id_app})`);
    await update(db, 'documenti_r', { id_rigo_mrv: null }, sql`id_testa_app = ${id_app}`);
    await db.run(sql`DELETE FROM documenti_all WHERE id_doc_testa = ${id_app} AND inviato = 'S'`);
    await update(db, 'documenti_all', { id_allegato: null, id_documento_all: null }, sql`id_doc_testa = ${id_app}`);
  });
}
