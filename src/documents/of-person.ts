// The documents of a customer or prospect.
import { unsent } from '#core/company/unsent.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { deleteDocuments } from './storage/remove.ts';

const idOf = (tipo: SubjectKey['tipo']): Query => (tipo === 'S' ? sql`id_sogg` : sql`id_prosp`);

/** The condition for the documents of a customer or prospect. */
export const ofSubject = ({ tipo, id }: SubjectKey): Query => sql`${idOf(tipo)} = ${tipo === 'S' ? String(id) : id}`;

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

/** Deletes the documents of a customer or prospect with all that belongs to them. Unsent mails stay. */
export const remove = (db: Sql, company: number, subject: SubjectKey): Promise<void> =>
  deleteDocuments(db, sql`id_ditta = ${company} AND ${ofSubject(subject)}`, 'gone');
