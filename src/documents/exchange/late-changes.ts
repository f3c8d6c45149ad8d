// Changes that came too late: the office had taken the order to the ERP before they were sent.
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { attempt } from '#ui/act.ts';
import { ask } from '#ui/dialogs.ts';
import { masked } from '#ui/mask.ts';
import { typesOf } from '../configuration.ts';
import { idO_caricaDocumentoOnline } from '../online.ts';
import { shortName } from '../rules/number.ts';
import { storeServerCopy } from '../storage/server-copy.ts';
import { refreshOrders } from './state.ts';

/** Tells the user about them. They stay until he drops them, so that he can read what he has to ask the office for. */
export async function tellLateChanges(db: Sql, company: number): Promise<void> {
  const documents = await db.select<DocumentiRow>(sql`
    SELECT * FROM documenti WHERE id_ditta = ${company} AND trim(id_doc_erp) <> '' AND modificato_sn = 'S' ORDER BY id_app`);
  if (documents.length === 0) return;
  const answer = await ask(text('mob.G_Attenzione'), [text('mob.Doc_ChangedTooLate'), ...documents.map(shortName)].join('<br>'), {
    drop: text('mob.G_DropChanges'), keep: text('mob.G_Later'),
  });
  if (answer !== 'drop') return;
  await attempt(() => masked(text('mob.Load_Loading'), async () => { for (const document of documents) await dropChanges(db, document); }));
}

/** Gives an order the content that it has in the ERP. */
async function dropChanges(db: Sql, document: DocumentiRow): Promise<void> {
  const { id_app, id_ditta, id_doc_erp } = document;
  const record = await idO_caricaDocumentoOnline(db, { company: id_ditta!, id: { erp: id_doc_erp! } });
  await storeServerCopy(db, record, { types: await typesOf(id_ditta!), replaces: document });
  await refreshOrders(db, [id_app]);
}
