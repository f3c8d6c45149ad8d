import type { Size } from '#articles/record.ts';
import { readSizes } from '#articles/variants.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

/** The sizes of an article in their order. */
export async function sizesOf(db: Sql, article: string): Promise<Size[]> {
  const [found] = await db.select<Pick<ArticoliRow, 'cod_tp_taglia'>>(sql`
    SELECT cod_tp_taglia FROM articoli WHERE id_az_mrv = ${getIdDitta()} AND id_articolo = ${article}`);
  return found?.cod_tp_taglia ? readSizes(getIdDitta(), found.cod_tp_taglia) : [];
}
