import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import type { Kind } from './person.ts';
import { idColumn } from './record.ts';
import { removeTerms } from './terms.ts';

/**
 * Removes people whom the server no longer lists, by their `id_sogg` (customers) or `id_qel`, with all that hangs on them.
 * Who was changed, or has documents, that were not sent yet stays as he is: the answer is their names.
 */
export const removePeople = (db: Sql, company: number, kind: Kind, ids: readonly string[]): Promise<string[]> => db.transaction(async (db) => {
  const id = idColumn(kind);
  const listed = await db.select<{ id: string; name: string; unsent: number }>(sql`
    SELECT CAST(${id} AS TEXT) AS id, rag_soc_ric AS name, ifnull(modificato, 0) = 1 OR ${hasUnsentDocuments(kind)} AS unsent
    FROM anasog a WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${id} IN ${oneOf(ids)} ORDER BY rag_soc_ric, id`);
  const gone = listed.filter(({ unsent }) => !unsent).map(({ id }) => id);
  await db.run(sql`DELETE FROM anasog WHERE tipo = ${kind} AND id_az_mrv = ${company} AND ${id} IN ${oneOf(gone)}`);
  if (kind === 'S' || kind === 'P') await removeBelongings(db, company, kind, gone);
  return listed.filter(({ unsent }) => unsent).map(({ name }) => name);
});

/** Says who stays although the server no longer lists him. Nobody waits for the answer. */
export function tellKept(names: readonly string[]): void {
  if (names.length > 0) void ask(text('mob.G_Attenzione'), `${text('mob.Rubr_KeptUnsent')}<br>${names.join(', ')}`);
}

function hasUnsentDocuments(kind: Kind): Query {
  if (kind !== 'S' && kind !== 'P') return sql`FALSE`;
  const named = kind === 'S' ? sql`id_sogg = a.id_sogg` : sql`id_prosp = a.id_qel`;
  return sql`EXISTS (
    SELECT id_app FROM documenti WHERE id_ditta = a.id_az_mrv AND ${named} AND ifnull(id_doc_erp, '') = '' AND (id_mrv IS NULL OR modificato_sn = 'S'))`;
}

async function removeBelongings(db: Sql, company: number, kind: 'S' | 'P', ids: readonly string[]): Promise<void> {
  const remove = (from: Query): Promise<number> => db.run(sql`DELETE FROM ${from} IN ${oneOf(ids)}`);
  await remove(sql`object_sincro WHERE id_ditta = ${company} AND tp_object = ${`SOG_${kind}`} AND id_object`);
  await remove(sql`sog_age WHERE id_ditta = ${company} AND tp_anag = ${kind} AND id_anag`);
  if (kind === 'P') {
    await remove(sql`indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND ifnull(id_sogg, '') = '' AND id_qel`);
    await remove(sql`info_com WHERE id_ditta = ${company} AND idProsp`);
    return;
  }
  await removeTerms(db, company, ids);
  await remove(sql`destinatari WHERE id_ditta = ${company} AND id_sogg`);
  await remove(sql`indirizzi_mail_rubr WHERE id_az_mrv = ${company} AND id_sogg`);
  await remove(sql`attributi WHERE id_az_mrv = ${company} AND area = 'sog' AND id_oggetto`);
  await remove(sql`listini_art WHERE id_az_mrv = ${company} AND id_soggetto`);
  await remove(sql`scadenze WHERE id_az_mrv = ${company} AND id_sogg`);
  await remove(sql`sog_listini WHERE id_az_mrv = ${company}
    AND id_soggetto NOT IN (SELECT CAST(id_sogg AS TEXT) FROM info_com WHERE id_ditta = ${company} AND idProsp IS NOT NULL) -- prospects still use them
    AND id_soggetto`);
}
