// What a barcode has changed in a document.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { hasColours, type DocumentRowDraft } from '#documents/rows/draft.ts';
import { priceOf, priceUnitOf } from '#documents/rules/row-prices.ts';
import type { PricedArticle } from '../priced-article.ts';

export interface Change extends Pick<PricedArticle, 'cod_art' | 'descr_art'> {
  /** How much more or less the document has of the article, in the unit of its price. */
  readonly change: Amount;
  /** What it has now. */
  readonly quantity: Amount;
  readonly price: Amount | null;
  readonly unit: string;
}

type Quantities = Pick<PricedArticle, 'qta' | 'qt2'>;

/** Compares what the document has of an article, after a row was saved or deleted, with what it had when the article was read. Without a difference there is no change. */
export async function changeOf(db: Sql, { id_app }: DocumentHeader, before: PricedArticle, row: DocumentRowDraft): Promise<Change | undefined> {
  const { cod_art, descr_art, id_articolo } = before;
  const [now] = await db.select<Quantities>(sql`
    SELECT sum(qta) AS qta, sum(qt2) AS qt2 FROM documenti_r WHERE id_testa_app = ${id_app} AND id_articolo = ${id_articolo}`);
  const terms = hasColours(row) ? { price: row.unitario, unit: row.cod_um ?? '' } : { price: priceOf(row), unit: priceUnitOf(row) };
  const isSecond = !hasColours(row) && row.tp_prezzo === 'S' && row.cod_um2;
  const quantityIn = ({ qta, qt2 = null }: Quantities): Amount | null => (isSecond ? qt2 : qta);
  const quantity = rounded(big(quantityIn(now!)), 6);
  const change = rounded(big(quantity).minus(big(quantityIn(before))), 6);
  return Number(change) ? { cod_art, descr_art, change, quantity, ...terms } : undefined;
}
