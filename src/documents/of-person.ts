// The documents of a customer or prospect.
import { unsent } from '#core/company/unsent.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';

const idOf = (tipo: SubjectKey['tipo']): Query => (tipo === 'S' ? sql`id_sogg` : sql`id_prosp`);

export async function unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]> {
  const rows = await db.select<{ id: string }>(sql`
    SELECT DISTINCT CAST(${idOf(tipo)} AS TEXT) AS id FROM documenti WHERE id_ditta = ${company} AND ${idOf(tipo)} IN ${oneOf(ids)} AND ${unsent.documenti.is}`);
  return rows.map(({ id }) => id);
}

export async function namedProspects(db: Sql, company: number): Promise<number[]> {
  const rows = await db.select<{ id: number }>(sql`SELECT DISTINCT id_prosp AS id FROM documenti WHERE id_ditta = ${company} AND id_prosp <> 0`);
  return rows.map(({ id }) => id);
}

export async function follow(db: Sql, company: number, prospect: number, { tipo, id }: SubjectKey): Promise<void> {
  await db.run(tipo === 'S'
    ? sql`UPDATE documenti SET id_prosp = NULL, id_sogg = ${String(id)} WHERE id_ditta = ${company} AND id_prosp = ${prospect}`
    : sql`UPDATE documenti SET id_prosp = ${id} WHERE id_ditta = ${company} AND id_prosp = ${prospect}`);
}

/** Deletes the documents of a customer or prospect with all that belongs to them. Mails that have not been sent yet stay. */
export const remove = (db: Sql, company: number, { tipo, id }: SubjectKey): Promise<void> => db.transaction(async (db) => {
  const documents = sql`(SELECT id_app FROM documenti WHERE id_ditta = ${company} AND ${idOf(tipo)} = ${tipo === 'S' ? String(id) : id})`;
  const sentMails = sql`mail_doc WHERE esito_invio = 'OK' AND id_doc_app IN ${documents}`;
  for (const rows of [
    sql`indirizzi_mail_doc WHERE id_mail_doc IN (SELECT id_mail_doc FROM ${sentMails})`,
    sentMails,
    sql`pratiche_doc WHERE id_doc_app IN ${documents}`,
    sql`documenti_all WHERE id_doc_testa IN ${documents}`,
    sql`documenti_r_tg WHERE id_rigo_app IN (SELECT id_rigo_app FROM documenti_r WHERE id_testa_app IN ${documents})`,
    sql`documenti_r WHERE id_testa_app IN ${documents}`,
    sql`documenti WHERE id_app IN ${documents}`, // comes last, because the others are found through it
  ]) await db.run(sql`DELETE FROM ${rows}`);
});
