import type { Candidates } from '#articles/priced-article.ts';
import { pricedColours } from '#articles/query/colours.ts';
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
  const [header, draft] = [row.order.value, row.draft.value];
  const { id_articolo: article, id_colore: colour, promo_attiva } = draft;
  if (promo_attiva && colour && colour !== NO_COLOUR) {
    const [usual] = await pricedColours(db, header, { ...draft, promo_attiva: false }, [colour]);
    const [price] = await newColourPrices(db, header, [usual!], draft.dt_consegna);
    row.draft.value = repriced(inUnitOf(price!, draft), priceInPlainRow(price!));
    return change(row, await vatAtPrice(db, header, { ...row.draft.value, AHUPV: usual!.AHUPV }));
  }
  const { AHUPV, GESCO, r_sco1, r_sco2, r_sco3, buyer: { unit } } = header;
  const matrix = await matrixDiscounts(db, header, article);
  const chosen = idA_scegliPrezzoStdUpvPromo(row.draft.value as Candidates, {
    policy: AHUPV, rule: GESCO, customer: [r_sco1, r_sco2, r_sco3], promotion: !promo_attiva, matrix, unit,
  });
  row.draft.value = withChosenPrice(row.draft.value, chosen);
  change(row, await vatAtPrice(db, header, { ...row.draft.value, AHUPV: chosen.AHUPV }));
}
