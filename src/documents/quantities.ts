// The quantities of a document.
import type { Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

export interface UnitQuantity { readonly unit: string; readonly quantity: Amount }

/** The quantity in each unit of measure, without the traces that floating point leaves. A document that was never saved has none. */
export const quantitiesOf = (db: Sql, document: number | null): Promise<UnitQuantity[]> => db.select(sql`
  SELECT cod_um AS unit, round(sum(qta), 6) AS quantity FROM documenti_r WHERE id_testa_app = ${document} GROUP BY cod_um`);
