import { classesOf, discountsOf, matrixFor } from '#articles/query/matrix.ts';
import type { Candidates } from '#articles/priced-article.ts';
import { idA_scegliPrezzoStdUpvPromo, type MatrixDiscounts } from '#articles/rules/price.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { withChosenPrice } from '#documents/rules/row-prices.ts';
import type { EditedRow } from './edited.ts';

/** Switches between the promotional price of the article and its usual one, which is that of the lists of articles. */
export async function switchPromotion(db: Sql, { order, draft }: EditedRow): Promise<void> {
  const { AHUPV, GESCO, r_sco1, r_sco2, r_sco3, buyer: { unit } } = order.value;
  const matrix = await matrixDiscounts(db, order.value, draft.value.id_articolo);
  draft.value = withChosenPrice(draft.value, idA_scegliPrezzoStdUpvPromo(draft.value as Candidates, {
    policy: AHUPV, rule: GESCO, customer: [r_sco1, r_sco2, r_sco3], promotion: !draft.value.promo_attiva, matrix, unit,
  }));
}

async function matrixDiscounts(db: Sql, { cat_sog }: DocumentHeader, article: string): Promise<MatrixDiscounts[]> {
  if (!cat_sog.length) return [];
  const [found] = await db.select<{ classes: string }>(sql`SELECT ${classesOf('art', article)} AS classes`);
  return discountsOf(await matrixFor(db, cat_sog), found!.classes);
}
