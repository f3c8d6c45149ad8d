// The cases of a customer or prospect.
import { unsent } from '#core/company/unsent.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';

const idOf = (tipo: SubjectKey['tipo']): Query => (tipo === 'S' ? sql`id_soggetto` : sql`id_prospect`);

export async function unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]> {
  const rows = await db.select<{ id: string }>(sql`
    SELECT DISTINCT CAST(${idOf(tipo)} AS TEXT) AS id FROM pratiche_t WHERE id_ditta = ${company} AND ${idOf(tipo)} IN ${oneOf(ids)} AND ${unsent.pratiche_t.is}`);
  return rows.map(({ id }) => id);
}

/** Finds those of the given customers or prospects that have cases. */
export async function withCases(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]> {
  const rows = await db.select<{ id: string }>(sql`
    SELECT DISTINCT CAST(${idOf(tipo)} AS TEXT) AS id FROM pratiche_t WHERE id_ditta = ${company} AND ${idOf(tipo)} IN ${oneOf(ids)}`);
  return rows.map(({ id }) => id);
}

export async function namedProspects(db: Sql, company: number): Promise<number[]> {
  const rows = await db.select<{ id: number }>(sql`SELECT DISTINCT id_prospect AS id FROM pratiche_t WHERE id_ditta = ${company} AND id_prospect <> 0`);
  return rows.map(({ id }) => id);
}

export async function follow(db: Sql, company: number, prospect: number, { tipo, id }: SubjectKey): Promise<void> {
  const now = tipo === 'S' ? sql`id_prospect = NULL, id_soggetto = ${String(id)}` : sql`id_prospect = ${id}`;
  await db.run(sql`UPDATE pratiche_t SET ${now}, tipo_anag = ${tipo} WHERE id_ditta = ${company} AND id_prospect = ${prospect}`);
}
