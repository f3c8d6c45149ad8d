import { copyOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { priceDecimals } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { packagingsFor, type OfferedPackaging } from '#articles/packagings.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { panelHead } from '#ui/page-head.ts';
import { amount, iconButton, listRow, newButton, type Content } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { vatCodesOf } from '../../configuration.ts';
import type { Order } from '../../header.ts';
import { cellsOf, type Figure } from '../../rules/row-cells.ts';
import { byId, type VatCodes } from '../../rules/vat.ts';

declare global {
  interface Elements { idRighePerArticolo: ArticleRows }
}

interface Params { readonly order: Order; readonly article: PricedArticle; readonly rows: readonly DocumentiRRow[] }
type Chosen = 'new' | { readonly row: number; readonly asCopy: boolean };

/** The rows of a document with one article. It answers with the one that the user wants to change or copy, or that there shall be a new one. */
@screen('idRighePerArticolo')
export class ArticleRows extends Screen<Params, Chosen> {
  override readonly panel = true;
  override readonly low = true;
  @state() private vat: VatCodes = {};
  @state() private packagings: readonly OfferedPackaging[] = [];

  override async initialize(): Promise<void> {
    const { order, article } = this.params;
    this.vat = byId(await vatCodesOf(order.value.id_ditta));
    this.packagings = await packagingsFor(db, order.value, article);
  }

  protected override render(): TemplateResult {
    const { article, rows } = this.params;
    const { cod_alt, cod_colore, cod_tag } = article.reading ?? {};
    const variant = cod_alt ? [cod_colore && `${text('mob.Doc_Col')} ${cod_colore}`, cod_tag && `${text('mob.Doc_Tag')} ${cod_tag}`] : [];
    return html`
      ${panelHead([`${text('mob.Doc_Articolo')} ${article.cod_art}`, ...variant.filter(Boolean)].join(' - '))}
      <div class="options" id="idRighePerArticoloGrid">${rows.map((row) => this.row(row))}</div>
      <footer class="panel-foot">${newButton(text('mob.Doc_InserisciRigo'), () => this.close('new'), { alone: true })}</footer>`;
  }

  private row(row: DocumentiRRow): TemplateResult {
    const { order: { value: header }, article } = this.params;
    const decimals = { price: priceDecimals.value, quantity: Number(setting('DECQT')), quantity2: Number(setting('DECQU')) };
    const packaging = this.packagings.find(({ cod_conf }) => cod_conf === row.cod_conf);
    const { delivery = '', quantity, quantity2, packagings, price, discounts, vat, total } = cellsOf(row, packaging, { header, vat: this.vat, decimals });
    const choose = (asCopy: boolean) => () => this.close({ row: row.id_rigo_app, asCopy });
    const figures = (...cells: readonly (Figure | string | undefined)[]): readonly Content[] => cells.map((cell) => (typeof cell === 'object' ? html`${amount(...cell)} ` : `${cell ?? ''} `));
    return listRow({
      code: delivery,
      title: row.des_artsos || article.descr_art || '',
      lines: [html`${figures(quantity, quantity2, packagings)}`, html`${figures(price, discounts, vat)}`],
      end: html`${total ? amount(...total) : nothing}${iconButton(copyOutline, text('mob.Doc_DuplicaRiga'), choose(true))}`,
      open: choose(false),
    });
  }
}
