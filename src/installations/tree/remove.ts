import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';

/** Removes the stored installations of some cases: `removeInstallations(db, oneOf(ids))`. */
export async function removeInstallations(db: Sql, cases: Query): Promise<void> {
  const trees = sql`(SELECT id_pra_imp_t_app FROM pra_impianti_t WHERE id_pratica_t IN ${cases})`;
  const groups = sql`(SELECT id_pra_imp_rag_app FROM pra_impianti_rag WHERE id_pra_imp_t_app IN ${trees})`;
  for (const rows of [
    sql`impianto_allegati WHERE id_pra_imp_t_app IN ${trees}`,
    sql`impianto_allegati WHERE id_pra_imp_rag_app IN ${groups}`,
    sql`impianto_allegati WHERE id_pra_imp_r_app IN (SELECT id_pra_imp_r_app FROM pra_impianti_r WHERE id_pra_imp_t_app IN ${trees})`,
    sql`pra_impianti_rag_commesse WHERE id_pra_imp_rag_app IN ${groups}`,
    sql`pra_impianti_r WHERE id_pra_imp_t_app IN ${trees}`,
    sql`pra_impianti_rag WHERE id_pra_imp_t_app IN ${trees}`,
    sql`pra_impianti_t WHERE id_pratica_t IN ${cases}`,
  ]) await db.run(sql`DELETE FROM ${rows}`);
}

/** Removes rows of work with their serial numbers, given by their ids on the device. */
export async function removeWork(db: Sql, rows: readonly number[]): Promise<void> {
  for (const table of [sql`pratiche_art_matr`, sql`pratiche_art`]) await db.run(sql`DELETE FROM ${table} WHERE id_pratica_art_app IN ${oneOf(rows)}`);
}
