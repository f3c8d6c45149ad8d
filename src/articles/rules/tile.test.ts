import { expect, test } from 'vitest';
import { amount } from '../../../test/amount.ts';
import type { PricedArticle } from '../priced-article.ts';
import { tileContent, type TileSettings } from './tile.ts';

const settings: TileSettings = { priceDecimals: 2, quantityDecimals: 0, stockByDate: false };
const drill = {
  VIPRZ: 'S', AHUPV: 'N', cod_divisa: '', um_v: 'PZ', disp: amount(1200), prezzo: amount(1000), prezzo_vis: '900.00', prezzo_no_sco: '1000.00', cod_um_prz: 'PZ',
} as PricedArticle;
const sold = {
  qta_righe_tot: amount(24), qta_rigo: amount(10), dt_ord: new Date(2026, 11, 3).getTime(), cod_um_upv: 'CT',
  prezzo_upv: amount(0.35), sco1_upv: amount(10), sco2_upv: null, sco3_upv: null,
};

/** The tile as one line of text, in which a star marks what is not available. */
function tile(article: Partial<PricedArticle>, given: Partial<TileSettings> = {}): string {
  const { stock, price, history } = tileContent({ ...drill, ...article }, { ...settings, ...given });
  return [
    stock && [...stock.figure, stock.available ? '' : '*'].join(''),
    price && [price.before && `(${price.before})`, price.net ?? 'none', price.unit, price.isLastSale && 'last'].filter(Boolean).join(' '),
    history && [history.period, history.day, history.quantity, history.price].flat().join(' ').trim(),
  ].filter(Boolean).join(' | ');
}

test.each<[string, Partial<PricedArticle>, Partial<TileSettings>, string]>([
  ['a discounted price', {}, {}, '1.200PZ | (1.000,00) 900,00 €/PZ'],
  ['the price of the last sale in another currency', { AHUPV: 'S', prezzo_no_sco: null, cod_divisa: 'USD' }, {}, '1.200PZ | 900,00 USD/PZ last'],
  ['a price of 0, and nothing in stock', { disp: amount(0), prezzo: amount(0), prezzo_vis: '0.00', prezzo_no_sco: null }, {}, '0PZ* | 0,00 €/PZ'],
  ['no price, and a stock below 0', { disp: amount(-0.5), prezzo: null, prezzo_vis: null, prezzo_no_sco: null }, { quantityDecimals: 2 }, '-0,50PZ* | none €/PZ'],
  ['a company without stock', { disp: undefined }, {}, '(1.000,00) 900,00 €/PZ'],
  ['stock that depends on the date', {}, { stockByDate: true }, '(1.000,00) 900,00 €/PZ'],
  ['a recent article, whose net price has half a cent', sold, {}, '1.200PZ | (1.000,00) 900,00 €/PZ | 24 CT 03/12/2026 10 CT 0,32 €/CT'],
  ['a recent article that was sold by weight', { ...sold, prezzo_upv: amount(10), valore_2_upv: amount(20), cod_um_2_upv: 'KG' }, {}, '1.200PZ | (1.000,00) 900,00 €/PZ | 24 CT 03/12/2026 10 CT 18,00 €/KG'],
  ['a recent article that was sold with the discounts of the customer, too', { ...sold, prezzo_upv: amount(100), sco4_upv: amount(5) }, {}, '1.200PZ | (1.000,00) 900,00 €/PZ | 24 CT 03/12/2026 10 CT 85,50 €/CT'],
  ['hidden prices', { ...sold, VIPRZ: 'N' }, {}, '1.200PZ | 24 CT 03/12/2026 10 CT'],
])('a tile shows %s', (_, article, given, expected) => {
  expect(tile(article, given)).toBe(expected);
});
