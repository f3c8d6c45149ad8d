// What the user sees of a stored row.
import { big, currencySign, formatted, plain, rounded, type Amount } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { discountsText } from '#base/discounts.ts';
import { text } from '#base/texts.ts';
import type { ConfezioniRow, DocumentiRRow } from '#database/rows.ts';
import type { DocumentHeader } from '../header.ts';
import { rowAmount } from './amounts.ts';
import { kindOf, vatIdOf } from './document.ts';
import { hidesPrices } from './features.ts';
import { priceUnitOf } from './row-prices.ts';
import type { VatCodes } from './vat.ts';

/** A figure in the user's format, and its unit. */
export type Figure = readonly [figure: string, unit: string];

export type PackagingOfRow = Pick<ConfezioniRow, 'operatore' | 'coefficiente' | 'cod_um'>;

export interface CellSettings {
  readonly header: Pick<DocumentHeader, 'GUMIS' | 'VIPRZ' | 'cod_div'>;
  readonly vat: VatCodes;
  readonly decimals: { readonly price: number; readonly quantity: number; readonly quantity2: number };
}

/** What a row doesn't have, or what its document doesn't show, is missing. */
export interface Cells {
  readonly delivery?: string;
  readonly quantity?: Figure;
  readonly quantity2?: Figure;
  readonly packagings?: Figure;
  /** A figure, or a word for what is given away. */
  readonly price?: Figure | string;
  readonly discounts?: string;
  readonly vat?: string;
  readonly total?: Figure;
}

/** Which quantities the rows of a document show. */
export const quantitiesShown = ({ GUMIS }: Pick<DocumentHeader, 'GUMIS'>) =>
  ({ quantity: !GUMIS || GUMIS.includes('1'), quantity2: GUMIS.includes('2'), packagings: GUMIS.includes('C') });

/** Rows of the ERP can have other kinds than "A": descriptions ("D"), and goods ("M") or amounts ("F") of their own. */
export function cellsOf(row: DocumentiRRow, packaging: PackagingOfRow | undefined, { header, vat, decimals }: CellSettings): Cells {
  const [kind, shown, showsPrices] = [kindOf(row), quantitiesShown(header), !hidesPrices(header)];
  const figure = (value: Amount | null, places: number): string => formatted(rounded(big(value), places), places);
  const [isArticle, isCounted, sign] = [kind === 'A', kind === 'A' || kind === 'M', currencySign(header.cod_div)];
  const first: Figure = [figure(row.qta, decimals.quantity), row.cod_um ?? ''];
  return {
    ...isArticle && row.dt_consegna && { delivery: dateText(row.dt_consegna) },
    ...isCounted && shown.quantity && { quantity: first },
    ...isCounted && shown.quantity2 && (Number(row.qt2) ? { quantity2: [figure(row.qt2, decimals.quantity2), row.cod_um2 ?? ''] } : !shown.quantity && { quantity2: first }),
    ...isCounted && shown.packagings && Number(row.qta_base) && { packagings: [plain(row.qta_base), packagingText(packaging)] },
    ...(isArticle || kind === 'F') && showsPrices
      && { price: gift(row) ? text('mob.Doc_Omaggio') : [figure(row.unitario, decimals.price), [sign, priceUnitOf(row)].filter(Boolean).join('/')] },
    ...isArticle && showsPrices && { discounts: gift(row) ?? discountsText([row.p1, row.p2, row.p3, row.p4, row.p5, row.p6]), total: [formatted(rowAmount(row)), sign] },
    ...isArticle && { vat: vat[vatIdOf(row) ?? '']?.dbi ?? '' },
  };
}

/** What a packaging contains: "x12PZ". One that the company no longer has is not known. */
const packagingText = (packaging: PackagingOfRow | undefined): string =>
  (packaging ? `${packaging.operatore === '/' ? '/' : 'x'}${plain(packaging.coefficiente || 1)}${packaging.cod_um ?? ''}` : '');

/** What is given away of a row: its amount, or also the VAT. */
const gift = ({ tp_movimento }: Pick<DocumentiRRow, 'tp_movimento'>): string | undefined =>
  (tp_movimento === 'O' ? text('mob.Doc_Imp') : tp_movimento === 'B' ? text('mob.Doc_ImpIva') : undefined);
