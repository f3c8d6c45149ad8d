// The cases of a customer or prospect.
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';

const idOf = (tipo: SubjectKey['tipo']): Query => (tipo === 'S' ? sql`id_soggetto` : sql`id_prospect`);

/** A new case, one whose head was changed, or one with work that the server doesn't have as it is now. */
const isUnsent = sql`(id_pratica_t < 0
  OR id_pra_t_app IN (SELECT id_pra_t_app FROM pratiche_t_log)
  OR id_pratica_t IN (SELECT id_pratica_t FROM pratiche_art WHERE sn_modificato = 'S' OR sn_eliminato = 'S'))`;

export async function unsentOf(db: Sql, company: number, tipo: SubjectKey['tipo'], ids: readonly string[]): Promise<string[]> {
  const rows = await db.select<{ id: string }>(sql`
    SELECT DISTINCT CAST(${idOf(tipo)} AS TEXT) AS id FROM pratiche_t WHERE id_ditta = ${company} AND ${idOf(tipo)} IN ${oneOf(ids)} AND ${isUnsent}`);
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
