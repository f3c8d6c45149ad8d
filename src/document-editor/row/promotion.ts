import { matrixDiscounts } from '#articles/query/matrix.ts';
import { priceDate } from '#articles/query/sources.ts';
import type { Candidates } from '#articles/priced-article.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { idA_scegliPrezzoStdUpvPromo } from '#articles/rules/price.ts';
import type { Sql } from '#database/database.ts';
import { vatAtPrice } from '#documents/rows/vat.ts';
import { isPricedAtDelivery } from '#documents/rules/features.ts';
import { withChosenPrice } from '#documents/rules/row-prices.ts';
import { priceOn } from './delivery.ts';
import { change, type EditedRow } from './edited.ts';

/** Switches between the promotional price of the article and its usual one, which is that of the lists of articles. */
export async function switchPromotion(db: Sql, row: EditedRow): Promise<void> {
  const [header, { id_articolo: article, id_colore: colour, dt_consegna, promo_attiva }] = [row.order.value, row.draft.value];
  const hasOwnPrice = colour && colour !== NO_COLOUR;
  if (promo_attiva && hasOwnPrice) return priceOn(db, row, isPricedAtDelivery(header) && dt_consegna || priceDate(header));
  const { AHUPV, GESCO, r_sco1, r_sco2, r_sco3, buyer: { unit } } = header;
  const matrix = await matrixDiscounts(db, header, article);
  const chosen = idA_scegliPrezzoStdUpvPromo(row.draft.value as Candidates, {
    policy: AHUPV, rule: GESCO, customer: [r_sco1, r_sco2, r_sco3], promotion: !promo_attiva, matrix, unit,
  });
  row.draft.value = withChosenPrice(row.draft.value, chosen);
  change(row, await vatAtPrice(db, header, { ...row.draft.value, AHUPV: chosen.AHUPV }));
}
