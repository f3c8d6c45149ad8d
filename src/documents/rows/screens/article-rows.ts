import { copyOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { big, currencySign, formatted, priceDecimals, rounded } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { idBar_DatiLettiDaCodice } from '#articles/barcodes/search.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { panelHead } from '#ui/page-head.ts';
import { amount, iconButton, listRow, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { vatCodesOf } from '../../configuration.ts';
import { documentHeader } from '../../header.ts';
import { rowAmount } from '../../rules/amounts.ts';
import { discountsText, priceUnitOf } from '../../rules/row-prices.ts';
import { byId, type VatCodes } from '../../rules/vat.ts';
import type { DraftPackaging } from '../draft.ts';
import { packagingsOf } from '../packagings.ts';

declare global {
  interface Elements { idRighePerArticolo: ArticleRows }
}

interface Params { readonly article: PricedArticle; readonly rows: readonly DocumentiRRow[] }
type Chosen = 'new' | { readonly row: number; readonly asCopy: boolean };

/** The rows of the document in progress with one article. It answers with the one that the user wants to change or copy, or that there shall be a new one. */
@screen('idRighePerArticolo')
export class ArticleRows extends Screen<Params, Chosen> {
  override readonly panel = true;
  override readonly low = true;
  @state() private vat: VatCodes = {};
  @state() private packagings: readonly DraftPackaging[] = [];

  override async initialize(): Promise<void> {
    this.vat = byId(await vatCodesOf(documentHeader.value!.id_ditta));
    this.packagings = await packagingsOf(db, this.params.article);
  }

  protected override render(): TemplateResult {
    const { article, rows } = this.params;
    const { cod_alt, cod_colore, cod_tag } = idBar_DatiLettiDaCodice.value;
    const variant = cod_alt ? [cod_colore && `${text('mob.Doc_Col')} ${cod_colore}`, cod_tag && `${text('mob.Doc_Tag')} ${cod_tag}`] : [];
    return html`
      ${panelHead([`${text('mob.Doc_Articolo')} ${article.cod_art}`, ...variant.filter(Boolean)].join(' - '))}
      <div class="panel-body" id="idRighePerArticoloGrid">${rows.map((row) => this.row(row))}</div>
      <footer class="panel-foot">${newButton(text('mob.Doc_InserisciRigo'), () => this.close('new'), { alone: true })}</footer>`;
  }

  private row(row: DocumentiRRow): TemplateResult {
    const { VIPRZ, cod_div } = documentHeader.value!;
    const choose = (asCopy: boolean) => () => this.close({ row: row.id_rigo_app, asCopy });
    const showsPrices = VIPRZ !== 'N';
    const price = amount(formatted(row.unitario ?? none, priceDecimals.value), `${currencySign(cod_div)}/${priceUnitOf({ ...row, tp_prezzo: row.tp_prezzo === 'S' ? 'S' : 'P' })}`);
    return listRow({
      code: row.dt_consegna ? dateText(row.dt_consegna) : '',
      title: row.des_artsos || this.params.article.descr_art || '',
      lines: [this.quantities(row), html`${showsPrices ? html`${price} ${discountsText(row)}` : nothing} ${this.vat[row.id_iva ?? '']?.dbi ?? ''} ${gift(row)}`],
      end: html`
        ${showsPrices ? amount(formatted(rowAmount(row)), currencySign(cod_div)) : nothing}
        ${iconButton(copyOutline, text('mob.Doc_DuplicaRiga'), choose(true))}`,
      open: choose(false),
    });
  }

  /** The quantities in the units that the document uses. */
  private quantities({ qta, cod_um, qt2, cod_um2, qta_base, cod_conf }: DocumentiRRow): TemplateResult {
    const { GUMIS } = documentHeader.value!;
    const packaging = this.packagings.find((each) => each.cod_conf === cod_conf);
    const packed = `${packaging?.operatore === '/' ? '/' : 'x'}${big(packaging?.coefficiente ?? 1).toFixed()}${packaging?.cod_um ?? ''}`;
    return html`
      ${!GUMIS || GUMIS.includes('1') ? amount(formatted(qta ?? none, Number(setting('DECQT'))), cod_um ?? '') : nothing}
      ${GUMIS.includes('2') && cod_um2 ? amount(formatted(qt2 ?? none, Number(setting('DECQU'))), cod_um2) : nothing}
      ${GUMIS.includes('C') && qta_base ? amount(formatted(qta_base, 0), packed) : nothing}`;
  }
}

const none = rounded(big(0));

const gift = ({ tp_movimento }: DocumentiRRow): string =>
  (tp_movimento === 'O' ? text('mob.Doc_OmaggioImp') : tp_movimento === 'B' ? text('mob.Doc_OmaggioImpIva') : '');
