import { step } from '#base/failure.ts';
import { isAttivoScadenze } from '#core/company/modules.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { ScadenzeRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { Person } from './person.ts';

/** Whether a person can have deadlines. */
export const hasDeadlines = ({ tipo }: Person): boolean => tipo === 'S' && isAttivoScadenze();

export interface StoredDeadline extends ScadenzeRow {
  /** "N" when the customer may get new documents although this payment is late. */
  readonly sca_bloc: 'S' | 'N';
}

/** The deadlines of a customer, their sums first. */
export const idSca_loadScadenze = (db: Sql, customer: string, company: number): Promise<StoredDeadline[]> => step('SCD', (async () => {
  const harmless = (await idExt_getValoreCfgPropByCodice(db, 'PECSC', company)).split(',').map((code) => code.trim()).filter(Boolean);
  const rows = await db.select<ScadenzeRow>(sql`SELECT * FROM scadenze WHERE id_az_mrv = ${company} AND id_sogg = ${customer} ORDER BY ord, id`);
  return rows.map((row) => ({ ...row, sca_bloc: harmless.includes(row.pag ?? '') ? 'N' : 'S' }));
})());
