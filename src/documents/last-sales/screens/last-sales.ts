import { html, nothing, type TemplateResult } from 'lit';
import { currencySign, formatted, priceDecimals } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { discountsText } from '#base/discounts.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { amount, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { documentNumber } from '../../rules/number.ts';
import { priceUnitOf } from '../../rules/row-prices.ts';
import type { Sale } from '../last-sales.ts';

declare global {
  interface Elements { idUltimiPrezziVenditaPanel: LastSales }
}

interface Params {
  readonly title: string;
  readonly sales: Source<Sale>;
  readonly hidesPrices: boolean;
}

/** The quantities and prices at which the customer bought an article before. */
@screen('idUltimiPrezziVenditaPanel')
export class LastSales extends Screen<Params> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { title, sales, hidesPrices } = this.params;
    return html`
      ${panelHead(text('mob.Doc_UltimiPrezziVendita'), { about: title })}
      <paged-list id="idUPVGrid" class="read" still .source=${sales} .key=${keyOf} .row=${(sale: Sale) => sold(sale, hidesPrices)}></paged-list>`;
  }
}

const keyOf = ({ id_rigo_app }: Sale): unknown => id_rigo_app;

function sold(sale: Sale, hidesPrices: boolean): TemplateResult {
  const { cod_doc, nr_doc_erp, suff, ese_doc_erp, dt_ord, cod_div, cod_colore, des_colore, qta, cod_um, unitario, p1, p2, p3, p4, p5, p6, tp_movimento } = sale;
  const isGift = tp_movimento === 'O' || tp_movimento === 'B';
  const discounts = discountsText([p1, p2, p3, p4, p5, p6]);
  return listRow({
    code: `${cod_doc} ${documentNumber({ season: ese_doc_erp, number: nr_doc_erp, suffix: suff }, setting('VEDOC'))}`,
    title: dt_ord ? dateText(dt_ord) : '',
    lines: [cod_colore ? `${cod_colore} - ${des_colore}` : '', hidesPrices ? '' : discounts].filter(Boolean),
    end: html`
      ${amount(formatted(qta!, Number(setting('DECQT'))), cod_um ?? '')}
      ${hidesPrices ? nothing : isGift ? text('mob.Doc_Omaggio') : amount(formatted(unitario!, priceDecimals.value), `${currencySign(cod_div)}/${priceUnitOf(sale)}`)}`,
  });
}
