// Finds the rows of a company in all tables of the database.
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { sql, type Query } from '#database/sql.ts';

/** Tables whose rows belong to a row of another table and not directly to a company: the column, the other table, and the column there if its name differs. */
const parts: Readonly<Record<string, readonly [column: string, whole: string, key?: string]>> = {
  catalogo_art: ['id_padre', 'catalogo'],
  contratti_hlv_r: ['id_testa_app', 'contratti_hlv', 'id_app'],
  documenti_all: ['id_doc_testa', 'documenti', 'id_app'],
  documenti_r: ['id_testa_app', 'documenti', 'id_app'],
  documenti_r_tg: ['id_rigo_app', 'documenti_r'],
  filtri_r: ['id_filtri_t', 'filtri_t'],
  giri_r: ['id_giro_t', 'giri_t'],
  impianto_allegati: ['id_pra_imp_t_app', 'pra_impianti_t'],
  indirizzi_mail_doc: ['id_mail_doc', 'mail_doc'],
  pagamenti_piano: ['id_contr', 'contratti_hlv', 'id_app'],
  pra_contatti: ['id_pratica', 'pratiche_t', 'id_pratica_t'],
  pra_impianti_r: ['id_pra_imp_t_app', 'pra_impianti_t'],
  pra_impianti_rag: ['id_pra_imp_t_app', 'pra_impianti_t'],
  pra_impianti_rag_commesse: ['id_pra_imp_rag_app', 'pra_impianti_rag'],
  pra_impianti_t: ['id_pratica_t', 'pratiche_t'],
  pratica_quest: ['id_pratica', 'pratiche_t', 'id_pratica_t'],
  pratiche_art: ['id_pratica_t', 'pratiche_t'],
  pratiche_art_doc: ['id_pratica_art', 'pratiche_art'],
  pratiche_art_matr: ['id_pratica_art_app', 'pratiche_art'],
  pratiche_doc: ['id_pratica_t', 'pratiche_t'],
  pratiche_note: ['id_pratica_r', 'pratiche_r', 'id_pratiche_r'],
  pratiche_r: ['id_pratica_t', 'pratiche_t'],
  pratiche_t_log: ['id_pra_t_app', 'pratiche_t'],
  quest_compila: ['id_questionario', 'questionari'],
  quest_compila_all: ['id_quest_compila', 'quest_compila'],
  quest_compila_attr: ['id_quest_compila', 'quest_compila'],
  quest_compila_r: ['id_quest_compila', 'quest_compila'],
  quest_domande: ['id_questionario', 'questionari'],
  quest_scelte: ['id_domanda', 'quest_domande'],
  workflow_link: ['id_wf_r_from', 'workflow_r', 'id_workflow_r'],
  workflow_r: ['id_workflow_t', 'workflow_t'],
  workflow_t_quest: ['id_workflow_t', 'workflow_t'],
};

const name = (text: string): Query => ({ text, params: [] });

/** For each table the condition that finds the rows of one company or of all companies. Tables whose rows belong to others come before these. */
export async function companyRows(db: Sql, company?: number): Promise<ReadonlyMap<string, Query>> {
  const naming = await db.select<{ table: string; column: string }>(sql`
    SELECT t.name AS "table", c.name AS "column" FROM sqlite_schema t JOIN pragma_table_info(t.name) c
    WHERE t.type = 'table' AND c.name IN ('id_az_mrv', 'id_ditta', 'ditta')`);
  const own = new Map(naming.map(({ table, column }) => [table, sql`${name(column)} ${company === undefined ? sql`IS NOT NULL` : sql`= ${company}`}`]));
  const depth = (table: string): number => (parts[table] ? 1 + depth(parts[table][1]) : 0);
  const condition = (table: string): Query => {
    const [column, whole, key = column] = parts[table] ?? [];
    return whole ? sql`${name(column!)} IN (SELECT ${name(key!)} FROM ${name(whole)} WHERE ${condition(whole)})` : own.get(table)!;
  };
  const exists = (table: string): boolean => (parts[table] ? exists(parts[table][1]) : own.has(table)); // the tables of the contracts come with the first ones
  const tables = [...Object.keys(parts).filter(exists), ...own.keys()].toSorted((a, b) => depth(b) - depth(a));
  return new Map(tables.map((table) => [table, condition(table)]));
}

/** Deletes a company with its settings and all its data. The trees, pictures and articles of a catalogue stay if another company has the same one. */
export const removeCompany = (db: Sql, company: number): Promise<void> => db.transaction(async (db) => {
  const shared = sql`id_padre IN (SELECT id_padre FROM catalogo WHERE id_az_mrv <> ${company})`;
  const catalogues = await db.select<{ id: number }>(sql`SELECT id_padre AS id FROM catalogo WHERE id_az_mrv = ${company} AND NOT ${shared}`);
  await deleteFiles(db, catalogues.flatMap(({ id }) => [`data/Cataloghi/${id}.json`, `data/Cataloghi/img-${id}`] as const));
  for (const [table, rows] of await companyRows(db, company)) {
    await db.run(sql`DELETE FROM ${name(table)} WHERE ${rows} ${table === 'catalogo_art' ? sql`AND NOT ${shared}` : sql``}`);
  }
});
