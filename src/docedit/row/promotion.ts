import { classesOf, discountsOf, matrixFor } from '#articles/query/matrix.ts';
import type { Candidates } from '#articles/priced-article.ts';
import { idA_scegliPrezzoStdUpvPromo, type MatrixDiscounts } from '#articles/rules/price.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idO_getPrzum } from '#documents/header.ts';
import { rowDraft } from '#documents/rows/draft.ts';
import { withChosenPrice } from '#documents/rules/row-prices.ts';
import { edited, header } from './edited.ts';

/** Switches between the promotional price of the article and its usual one, which is that of the lists of articles. */
export async function switchPromotion(db: Sql): Promise<void> {
  const { AHUPV, GESCO, r_sco1, r_sco2, r_sco3 } = header();
  const matrix = await matrixDiscounts(db, edited().id_articolo);
  const draft = edited();
  rowDraft.value = withChosenPrice(draft, idA_scegliPrezzoStdUpvPromo(draft as Candidates, {
    policy: AHUPV, rule: GESCO, customer: [r_sco1, r_sco2, r_sco3], promotion: !draft.promo_attiva, matrix, unit: idO_getPrzum(),
  }));
}

async function matrixDiscounts(db: Sql, article: string): Promise<MatrixDiscounts[]> {
  const { cat_sog } = header();
  if (!cat_sog.length) return [];
  const [found] = await db.select<{ classes: string }>(sql`SELECT ${classesOf('art', article)} AS classes`);
  return discountsOf(await matrixFor(db, cat_sog), found!.classes);
}
