// The filters that the user has saved for the cases of a company.
import { step } from '#base/failure.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update, type NewRow } from '#database/insert.ts';
import type { FiltriTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { holds } from '#database/text-search.ts';
import { noFilter, type CaseFilter, type FilterCondition } from './rules/filter.ts';

export const savedFilters = (db: Sql): Promise<FiltriTRow[]> =>
  step('FLT', db.select(sql`SELECT * FROM filtri_t WHERE id_ditta = ${getIdDitta()} ORDER BY descrizione, id_filtri_t`));

/** Reads a saved filter by its id or, without one, the filter with which the list of the current company begins. */
export const idPra_inizializzaFiltro = (db: Sql, id?: number): Promise<CaseFilter | undefined> => step('ESFLT', (async () => {
  const [row] = await db.select<FiltriTRow>(id === undefined
    ? sql`SELECT * FROM filtri_t WHERE id_ditta = ${getIdDitta()} AND filtro_default = 'S' ORDER BY id_filtri_t`
    : sql`SELECT * FROM filtri_t WHERE id_filtri_t = ${id}`);
  if (!row) return undefined;
  const classes = await db.select<FilterCondition>(sql`
    SELECT id_cls, iif(num_cls = 1, 1, 2) AS num_cls, CAST(valore AS TEXT) AS valore, descrizione FROM filtri_r
    WHERE id_filtri_t = ${row.id_filtri_t} ORDER BY num_cls, id_filtri_r`);
  const { id_filtri_t, descrizione, numero, soggetto, tit_desc, tit_passo, solo_nuove, solo_notificate, pratiche_mostrate, filtro_default } = row;
  return {
    ...noFilter, id_filtri_t, descrizione: descrizione ?? '', filtro_default: filtro_default === 'S' ? 'S' : 'N', classes,
    numero: numero ?? '', soggetto: soggetto ?? '', tit_desc: tit_desc ?? '', tit_passo: tit_passo ?? '',
    solo_nuove: solo_nuove === 'S', solo_notificate: solo_notificate === 'S', pratiche_mostrate: (pratiche_mostrate ?? '') as CaseFilter['pratiche_mostrate'],
  };
})());

/** Saves a filter of the current company, and returns its id. One without an id is new. Dates and the subject are not saved. */
export const idPra_salvaFiltro = (db: Sql, filter: CaseFilter): Promise<number> => step('SLVFT', db.transaction(async (db) => {
  const { id_filtri_t, descrizione, filtro_default, numero, soggetto, tit_desc, tit_passo, solo_nuove, solo_notificate, pratiche_mostrate, classes } = filter;
  if (filtro_default === 'S') await db.run(sql`UPDATE filtri_t SET filtro_default = 'N' WHERE id_ditta = ${getIdDitta()}`);
  const row: NewRow<'filtri_t'> = {
    id_ditta: getIdDitta(), descrizione, filtro_default,
    numero: numero || null, soggetto: soggetto || null, tit_desc: tit_desc || null, tit_passo: tit_passo || null,
    solo_nuove: solo_nuove ? 'S' : 'N', solo_notificate: solo_notificate ? 'S' : 'N', pratiche_mostrate: pratiche_mostrate || 'INCARICO',
  };
  const isThere = id_filtri_t !== null && await update(db, 'filtri_t', row, sql`id_filtri_t = ${id_filtri_t}`) > 0;
  const id = isThere ? id_filtri_t : await insertOne(db, 'filtri_t', row);
  await db.run(sql`DELETE FROM filtri_r WHERE id_filtri_t = ${id}`);
  await db.runMany('INSERT INTO filtri_r (id_filtri_t, id_cls, num_cls, valore, descrizione) VALUES (?, ?, ?, ?, ?)',
    classes.map(({ id_cls, num_cls, valore, descrizione }) => [id, id_cls, num_cls, valore, descrizione]));
  return id;
}));

/** Deletes a saved filter. */
export const idPra_eliminaFiltro = (db: Sql, id: number): Promise<void> => step('DELFT', db.transaction(async (db) => {
  for (const table of [sql`filtri_r`, sql`filtri_t`]) await db.run(sql`DELETE FROM ${table} WHERE id_filtri_t = ${id}`);
}));

/** Whether the name of a saved filter contains this text. */
export const idPra_checkFiltroDesc = async (db: Sql, description: string): Promise<boolean> =>
  (await step('CHFLT', db.select(sql`SELECT 1 FROM filtri_t WHERE id_ditta = ${getIdDitta()} AND ${holds(sql`descrizione`, description)} LIMIT 1`))).length > 0;
