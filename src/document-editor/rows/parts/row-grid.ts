import { watch } from '@lit-labs/preact-signals';
import { addOutline, alertCircleOutline, checkmarkDoneOutline, closeOutline, copyOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { classMap } from 'lit/directives/class-map.js';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import { priceDecimals } from '#base/amount.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { vatCodesOf, type VatCode } from '#documents/configuration.ts';
import type { Order } from '#documents/header.ts';
import { kindOf } from '#documents/rules/document.ts';
import { hidesPrices } from '#documents/rules/features.ts';
import { cellsOf, quantitiesShown, type CellSettings, type Figure } from '#documents/rules/row-cells.ts';
import { byId } from '#documents/rules/vat.ts';
import { vatWarning } from '#documents/totals.ts';
import { act, attempt } from '#ui/act.ts';
import { drawn } from '#ui/drawn.ts';
import { amount, badge, icon, iconButton, picture } from '#ui/pieces.ts';
import '#ui/list-end.ts';
import { View } from '#ui/view.ts';
import { isReadOnly } from '../../rules/access.ts';
import { addSameArticle, copyRow, deleteUnknown, openRow } from '../open-row.ts';
import { readRows, tablesOfArticles, type GridRow } from '../read-rows.ts';

declare global {
  interface Elements { idEditDocRowGrid: RowGrid }
}

/** The rows that a phone shows below the header, which are there at once. The others follow as soon as the user sees these. */
const FIRST = 5;
const PAGE = 60;

/** The rows of a document: a table, or on phones a few lines for each row. */
@customElement('row-grid')
export class RowGrid extends View {
  @property({ attribute: false }) order!: Order;
  @state() private rows: readonly GridRow[] = [];
  private codes: readonly VatCode[] = [];
  /** Names the rows that the total leaves out. */
  private warning = '';
  /** The number of rows that the user has scrolled to. */
  @state() private limit = FIRST;
  private shown = '';
  /** The changes of the articles until the rows were read. */
  private articles = 0;
  private readonly appears = new IntersectionObserver(() => this.requestUpdate());

  override connectedCallback(): void {
    super.connectedCallback();
    this.appears.observe(this);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.appears.disconnect();
  }

  /** Follows the document and its rows. While other pages cover them, nothing is read. */
  protected override willUpdate(): void {
    const { id_app, righe } = this.order.value;
    const articles = changesOf(tablesOfArticles);
    const wanted = [id_app, righe?.length, changesOf(['documenti_r']), articles, this.limit].join();
    if (wanted === this.shown || this.hasUpdated && !this.checkVisibility()) return;
    this.shown = wanted;
    void attempt(async () => {
      const header = this.order.value;
      const [codes, rows, warning] = await Promise.all([
        vatCodesOf(header.id_ditta), readRows(db, header, this.limit, articles === this.articles ? this.rows : []), isReadOnly(header) ? '' : vatWarning(db, header),
      ]);
      if (wanted === this.shown) [this.codes, this.rows, this.warning, this.articles] = [codes, rows, warning, articles];
      if (this.limit === FIRST) void drawn().then(() => { this.limit = PAGE; });
    });
  }

  protected override render(): TemplateResult {
    const header = this.order.value;
    const { cod_div, GUMIS } = header;
    const decimals = { price: priceDecimals.value, quantity: Number(setting('DECQT')), quantity2: Number(setting('DECQU')) };
    const settings = { header, vat: byId(this.codes), decimals };
    return html`
      ${this.warning ? html`<div class="states"><p class="problem">${icon(alertCircleOutline)}${this.warning}</p></div>` : nothing}
      <div class="sideways"><table class="table">
        <thead><tr>${this.headings()}</tr></thead>
        <tbody>
          ${repeat(this.rows, ({ row }) => row.id_rigo_app, (each) => guard([each, this.codes, isReadOnly(header), cod_div, GUMIS, hidesPrices(header)], () => this.row(each, settings)))}
        </tbody>
      </table></div>
      <list-end .more=${this.more} ?hidden=${this.rows.length < this.limit}></list-end>`;
  }

  private readonly more = async (): Promise<void> => {
    this.limit += PAGE;
  };

  private headings(): readonly (TemplateResult | typeof nothing)[] {
    const header = this.order.value;
    const [shown, showsPrices] = [quantitiesShown(header), !hidesPrices(header)];
    const heading = (id: string, label: string, isShown = true, look = ''): TemplateResult | typeof nothing =>
      (isShown ? html`<th id=${id} class=${look}>${label}</th>` : nothing);
    return [
      heading('idRowGridCodArtColumn', text('mob.Doc_CodArticolo')),
      heading('idRowGridDescArtColumn', text('mob.Doc_Descrizione')),
      heading('idRowGridColoreColumn', text('mob.Doc_Colore'), hasColours()),
      heading('idRowGridConsegnaColumn', text('mob.Doc_DataConsegna')),
      heading('idRowGridQtaColumn', text('mob.Doc_Qta'), shown.quantity, 'figure'),
      heading('idRowGridQt2Column', text('mob.Doc_Qta2'), shown.quantity2, 'figure'),
      heading('idRowGridQtaConfColumn', text('mob.Doc_QtaConf'), shown.packagings, 'figure'),
      heading('idRowGridUnitarioColumn', text('mob.Doc_Unitario'), showsPrices, 'figure'),
      heading('idRowGridScontiColumn', text('mob.Doc_Sconti'), showsPrices),
      heading('idRowGridIVAColumn', text('mob.Doc_IVA')),
      heading('idRowGridImponibileColumn', text('mob.Doc_Totale'), showsPrices, 'figure'),
      heading('idRowGridStEvaColumn', text('mob.Doc_StEva'), header.isDocERP),
      heading('idRowGridDuplicaBtnColumn', '', !isReadOnly(header)),
    ];
  }

  private row(each: GridRow, settings: CellSettings): TemplateResult {
    const { row, article, name, cod_colore, des_colore } = each;
    const header = this.order.value;
    const [shown, showsPrices, canChange] = [quantitiesShown(header), !hidesPrices(header), !isReadOnly(header)];
    const { delivery, quantity, quantity2, packagings, price, discounts, vat, total } = cellsOf(row, each, settings);
    const figure = (content: Figure | string | undefined, look = ''): TemplateResult =>
      html`<td class="figure ${look}">${typeof content === 'object' ? amount(...content) : content ?? nothing}</td>`;
    const isUnknown = !article && !name && kindOf(row) === 'A';
    const title = isUnknown ? text('mob.Doc_ArtNonInAnagrafica') : row.des_artsos || name || '';
    return html`
      <tr class=${classMap({ faded: isUnknown })}>
        <td class="code">${row.cod_art}</td>
        <td class="name">
          ${canChange && article ? html`<button type="button" class="row-open" aria-label=${title} @click=${() => act(() => openRow(db, this.order, row.id_rigo_app))}></button>` : nothing}${title}
        </td>
        ${hasColours()
          ? html`<td class="colour">${each.picture ? picture(watch(each.picture), 'thumb') : nothing}${[cod_colore, des_colore].filter(Boolean).join(' - ')}</td>`
          : nothing}
        <td class="date">${delivery}</td>
        ${shown.quantity ? figure(quantity) : nothing}${shown.quantity2 ? figure(quantity2) : nothing}${shown.packagings ? figure(packagings) : nothing}
        ${showsPrices ? html`${figure(price, 'unit')}<td class="more">${discounts}</td>` : nothing}
        <td class="more">${vat}</td>
        ${showsPrices ? figure(total, 'sum') : nothing}
        ${header.isDocERP ? html`<td class="state">${delivered(row)}</td>` : nothing}
        ${canChange ? html`<td class="buttons">${this.buttons(each, title)}</td>` : nothing}
      </tr>`;
  }

  /** A row can be added for the same article, or copied. One whose article is unknown can only be deleted. */
  private buttons({ row: { id_rigo_app: row }, article }: GridRow, title: string): TemplateResult {
    if (!article) return iconButton(closeOutline, `${text('mob.Doc_Cancella')} ${title}`, () => act(() => deleteUnknown(db, this.order, row)));
    return html`
      ${iconButton(addOutline, `${text('mob.Doc_InserisciRigo')} ${title}`, () => act(() => addSameArticle(db, this.order, row)))}
      ${iconButton(copyOutline, `${text('mob.Doc_DuplicaRiga')} ${title}`, () => act(() => copyRow(db, this.order, row)))}`;
  }
}

/** Whether the ERP has delivered a row. */
const delivered = ({ st_eva }: DocumentiRRow): TemplateResult | typeof nothing => (!st_eva ? nothing
  : st_eva === 'S' ? badge('good', checkmarkDoneOutline, text('mob.Doc_Evaso')) : badge('bad', alertCircleOutline, text('mob.Doc_DaEvadere')));

const hasColours = (): boolean => setting('AZCOL') === 'S';
