import { big, type Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { documentHeader } from '../header.ts';
import type { Unit } from '../rules/row-quantities.ts';

interface Change {
  /** The row that changes. A new one has no id yet. */
  readonly row: number | null;
  readonly article: string;
  /** The quantity that it gets, in its first or second unit. */
  readonly quantity: Amount;
  readonly unit: Unit;
}

/** Whether the document in progress then still has no less than nothing of the article. */
export async function idOrd_checkReso(db: Sql, { row, article, quantity, unit }: Change): Promise<boolean> {
  const [others] = await db.select<{ sum: Amount | null }>(sql`
    SELECT round(sum(${unit === 2 ? sql`qt2` : sql`qta`}), 6) AS sum FROM documenti_r
    WHERE id_testa_app = ${documentHeader.value!.id_app} AND id_articolo = ${article} AND id_rigo_app IS NOT ${row}`);
  return big(others!.sum).plus(big(quantity)).gte(0);
}
