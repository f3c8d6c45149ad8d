import type { Candidates } from '#articles/priced-article.ts';
import { matrixDiscounts } from '#articles/query/matrix.ts';
import { idA_scegliPrezzoStdUpvPromo } from '#articles/rules/price.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import type { Sql } from '#database/database.ts';
import { newColourPrices, priceInPlainRow } from '#documents/rows/reprice.ts';
import { vatAtPrice } from '#documents/rows/vat.ts';
import { inUnitOf, repriced, withChosenPrice } from '#documents/rules/row-prices.ts';
import { change, type EditedRow } from './edited.ts';

/** Switches between the promotional price of the article and its usual one, which is that of the lists of articles. */
export async function switchPromotion(db: Sql, row: EditedRow): Promise<void> {
  const header = row.order.value;
  const { AHUPV, GESCO, r_sco1, r_sco2, r_sco3, buyer: { unit } } = header;
  const matrix = await matrixDiscounts(db, header, row.draft.value.id_articolo);
  const draft = row.draft.value;
  const colour = draft.id_colore !== NO_COLOUR && draft.id_colore;
  const chosen = idA_scegliPrezzoStdUpvPromo(draft as Candidates, {
    policy: colour ? `${AHUPV}L` : AHUPV, rule: GESCO, customer: [r_sco1, r_sco2, r_sco3], promotion: !draft.promo_attiva, matrix, unit,
  });
  if (colour && !chosen.promo_attiva) {
    const [price] = await newColourPrices(db, header, [{ ...draft, ...chosen, id_colore: colour }], draft.dt_consegna);
    row.draft.value = repriced(inUnitOf(price!, row.draft.value), priceInPlainRow(price!));
  } else {
    row.draft.value = withChosenPrice(draft, chosen);
  }
  change(row, await vatAtPrice(db, header, { ...row.draft.value, AHUPV: chosen.AHUPV }));
}
