// The quantities of a document.
import type { Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from './header.ts';
import { onlySecond } from './rules/entry-unit.ts';

export interface UnitQuantity { readonly unit: string; readonly quantity: Amount }

/**
 * The quantity in each unit of measure, without the traces that floating point leaves. A document that uses only the second unit counts in it, as far as its rows
 * have one. A document that was never saved has none.
 */
export const quantitiesOf = (db: Sql, { id_app, GUMIS }: Pick<DocumentHeader, 'id_app' | 'GUMIS'>): Promise<UnitQuantity[]> => db.select(sql`
  SELECT iif(second, cod_um2, cod_um) AS unit, round(sum(iif(second, qt2, qta)), 6) AS quantity
  FROM (SELECT *, ${Number(onlySecond(GUMIS))} AND ifnull(qt2, 0) <> 0 AS second FROM documenti_r WHERE id_testa_app = ${id_app}) GROUP BY 1`);
