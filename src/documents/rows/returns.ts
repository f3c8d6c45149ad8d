// Goods that are taken back. Some types of documents only take back what they have sold.
import { big, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '../header.ts';
import { needsReturnCheck, type Unit } from '../rules/row-quantities.ts';
import type { PlainDraft } from './draft.ts';

interface Change {
  /** The row that changes. A new one has no id yet. */
  readonly row: number | null;
  readonly article: string;
  /** The quantity that it gets, in its first or second unit. */
  readonly quantity: Amount;
  readonly unit: Unit;
}

/** Whether the document then still has no less than nothing of the article. */
export async function idOrd_checkReso(db: Sql, { id_app }: DocumentHeader, { row, article, quantity, unit }: Change): Promise<boolean> {
  const [others] = await db.select<{ sum: Amount | null }>(sql`
    SELECT round(sum(${unit === 2 ? sql`qt2` : sql`qta`}), 6) AS sum FROM documenti_r
    WHERE id_testa_app = ${id_app} AND id_articolo = ${article} AND id_rigo_app IS NOT ${row}`);
  return big(others!.sum).plus(big(quantity)).gte(0);
}

/** Fails if more of an article would be taken back with a changed row than the document has. */
export async function checkReturn(db: Sql, header: DocumentHeader, changed: PlainDraft, unit: Unit): Promise<void> {
  const quantity = unit === 2 ? changed.qt2 : changed.qta;
  const { id_rigo_app: row, id_articolo: article } = changed;
  if (needsReturnCheck(header, changed, unit) && !await idOrd_checkReso(db, header, { row, article, quantity, unit })) {
    throw new Failure(text('mob.Doc_QtaInfAltreRighe'));
  }
}
