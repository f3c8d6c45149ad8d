// What the tile of an article shows: its stock, its price and what the customer bought lately.
import { big, currencySign, formatted, rounded, type Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { less } from '#base/discounts.ts';
import type { PricedArticle } from '../priced-article.ts';

/** The company's settings that matter here. */
export interface TileSettings {
  readonly priceDecimals: number;
  readonly quantityDecimals: number;
  /** Whether what is available depends on the date. Then there is no single figure for it. */
  readonly stockByDate: boolean;
}

/** A figure in the user's format, and its unit. */
export type Figure = readonly [figure: string, unit: string];

export interface TileContent {
  readonly stock?: { readonly figure: Figure; readonly available: boolean };
  /** Is missing if prices are hidden. If the article has no price, `net` is missing. */
  readonly price?: { readonly net?: string; readonly unit: string; readonly before?: string; readonly isLastSale: boolean };
  /** Only recent articles have one: the quantity of the whole period, and the last purchase. */
  readonly history?: { readonly period: Figure; readonly day: string; readonly quantity: Figure; readonly price?: Figure };
}

const figure = (value: Amount | string | null, decimals: number): string => formatted(rounded(big(value), decimals), decimals);

export function tileContent(article: PricedArticle, { priceDecimals, quantityDecimals, stockByDate }: TileSettings): TileContent {
  const quantity = (value: Amount, unit: string | null): Figure => [figure(value, quantityDecimals), unit ?? ''];
  const price = (value: Amount | string | null): string => figure(value, priceDecimals);
  const per = (unit: string | null): string => `${currencySign(article.cod_divisa)}/${unit ?? ''}`;
  const { disp, prezzo, prezzo_vis, prezzo_no_sco, cod_um_prz, qta_righe_tot, qta_rigo, dt_ord } = article;
  const { sco1_upv, sco2_upv, sco3_upv, sco4_upv, sco5_upv, sco6_upv, cod_um_upv } = article;
  const [paid, unitPaid] = article.cod_um_2_upv ? [article.valore_2_upv, article.cod_um_2_upv] : [article.prezzo_upv, cod_um_upv];
  const hidden = article.VIPRZ === 'N';
  return {
    stock: disp === undefined || stockByDate ? undefined : { figure: quantity(disp, article.um_v), available: big(disp).gt(0) },
    price: hidden ? undefined : {
      net: prezzo === null ? undefined : price(prezzo_vis),
      unit: per(cod_um_prz),
      before: prezzo_no_sco === null ? undefined : price(prezzo_no_sco),
      isLastSale: article.AHUPV === 'S',
    },
    history: qta_righe_tot === undefined ? undefined : {
      period: quantity(qta_righe_tot, cod_um_upv),
      day: dt_ord ? dateText(dt_ord) : '',
      quantity: quantity(qta_rigo!, cod_um_upv),
      price: hidden ? undefined : [price(less(paid, [sco1_upv, sco2_upv, sco3_upv, sco4_upv, sco5_upv, sco6_upv]).toString()), per(unitPaid)],
    },
  };
}
