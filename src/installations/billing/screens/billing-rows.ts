import { computed, signal } from '@preact/signals-core';
import { arrowForwardOutline, documentTextOutline, menuOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { formatted } from '#base/amount.ts';
import { shortDate } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { all_scaricaDocumentiPratica } from '#documents/signed/server-prints.ts';
import { act, attempt } from '#ui/act.ts';
import { choose } from '#ui/dialogs.ts';
import { onlineBadge } from '#ui/online-badge.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { amount, badge, icon, steps, treeRow, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isTablet, open } from '#ui/stack.ts';
import '../../installations.css';
import type { Installation } from '../../tree/node.ts';
import { factsOf, nameOf } from '../../tree/parts/node-row.ts';
import { leadingTo, parentsIn, turned, unfolded } from '../../tree/rules/tree.ts';
import { workOf, workTables, type StoredWork } from '../../work/list.ts';
import type { WorkPlace } from '../../work/place.ts';
import { figure } from '../../work/rules/figure.ts';
import { workName } from '../../work/rules/name.ts';
import { rowTypes } from '../../work/rules/row-types.ts';
import { documentCodes } from '../rules/document-codes.ts';
import { billingRows, isBillable, selectableWith, sumsOf, type BillingRow } from '../rules/rows.ts';
import { selezionaCodiceDocumento } from '../types.ts';

declare global {
  interface Elements { ricambiImpiantoCreaDoc: BillingRows }
}

interface Wanted { readonly place: WorkPlace; readonly installation: Installation }

/** The first step from the work on a case to a sales document: the user selects the rows. */
@screen('ricambiImpiantoCreaDoc')
export class BillingRows extends Screen<Wanted> {
  @state() private work: readonly StoredWork[] = [];
  private changes = 0;
  private readonly rows = signal<readonly BillingRow[]>([]);
  private readonly parents = computed(() => parentsIn(this.rows.value));
  private readonly closed = signal<ReadonlySet<string>>(new Set());
  private readonly selected = signal<ReadonlySet<string>>(new Set());
  private readonly source = {
    tables: [], page: async (offset: number, limit: number) => unfolded(this.rows.value, ({ key }) => !this.closed.value.has(key)).slice(offset, offset + limit),
  };

  override async initialize(): Promise<void> {
    this.changes = changesOf(workTables);
    this.work = await workOf(db, this.params.place.head);
    this.rows.value = leadingTo(billingRows(this.params.installation.nodes, this.work), ({ work }) => work !== undefined);
    const billable = new Set(this.rows.value.filter(isBillable).map(({ key }) => key));
    this.selected.value = new Set([...this.selected.value].filter((key) => billable.has(key)));
    await this.drawTree();
  }

  private async drawTree(): Promise<void> {
    await this.querySelector<PagedList<BillingRow>>('paged-list')?.initialize();
  }

  protected override willUpdate(): void {
    if (this.hasUpdated && changesOf(workTables) !== this.changes) void attempt(() => this.initialize());
  }

  /** Without types of documents nothing can be selected. */
  private get canBill(): boolean {
    return documentCodes(this.params.place.settings).length > 0;
  }

  /** Whether the server prints the documents of cases for the company. */
  private get canPrint(): boolean {
    return Boolean(this.params.place.settings.REPR2);
  }

  protected override render(): TemplateResult {
    const { head } = this.params.place;
    const [svg, label] = this.canPrint ? [menuOutline, text('mob.Imp_DocCollegati')] : [arrowForwardOutline, text('mob.Imp_craDoc')];
    return html`
      ${pageHead(`${text('mob.Pra_Pratica')} ${head.numero}`, { about: head.rag_soc, end: onlineBadge() })}
      ${steps(text('mob.Pra_Ricambi'), 1, 2)}
      <paged-list id="listaRicambi" .source=${this.source} .key=${({ key }: BillingRow) => key} .row=${this.row} .above=${this.sums()}></paged-list>
      ${this.canBill ? html`
        <footer class="foot"><div class="panel-foot">
          <button type="button" class="btn main" id="avanzaStep" @click=${this.canPrint ? this.offer : this.continue}>${icon(svg)}${label}</button>
        </div></footer>` : nothing}`;
  }

  private sums(): TemplateResult {
    const { all, billed, left } = sumsOf(this.work);
    const documents = new Set(this.work.flatMap(({ documents }) => JSON.parse(documents) as string[]));
    return html`
      <div class="columns">
        <dl class="values sums card" id="infoImpianto">
          ${value(text('mob.Imp_TotManut'), amount(formatted(all), '€'))}${value(text('mob.Imp_TotEmesso'), amount(formatted(billed), '€'))}
          ${value(text('mob.Imp_TotResiduo'), amount(formatted(left), '€'))}${value(text('mob.Imp_TotSelez'), amount(formatted(sumsOf(this.chosen()).all), '€', 'total'))}
        </dl>
        ${documents.size > 0 ? html`<dl class="values card">${value(text('mob.Imp_DocCollegati'), [...documents].join(', '))}</dl>` : nothing}
      </div>`;
  }

  private chosen(): StoredWork[] {
    return this.rows.value.flatMap(({ key, work }) => (work && this.selected.value.has(key) ? work : []));
  }

  private readonly row = (row: BillingRow): TemplateResult => {
    const { livello, key, node, work } = row;
    const { texts: { installation } } = this.params.place;
    const keys = selectableWith(this.rows.value, row).map((one) => one.key);
    const isSelected = keys.length > 0 && keys.every((one) => this.selected.value.has(one));
    const select = (): void => { this.selected.value = new Set(isSelected ? [...this.selected.value].filter((one) => !keys.includes(one)) : [...this.selected.value, ...keys]); };
    const turn = (): Promise<void> => attempt(async () => {
      this.closed.value = turned(this.closed.value, key);
      await this.drawTree();
    });
    const title = work ? workName(work) : node ? nameOf(node) : installation;
    const content = node
      ? treeRow({
        level: livello, unfolded: this.parents.value.has(row) ? !this.closed.value.has(key) : undefined, quiet: true, code: node.cod_art ?? '', title, lines: factsOf(node), turn,
      })
      : treeRow({
        level: Math.max(livello, 0), code: work?.cod_art ?? '', title, lines: work ? linesOf(work) : [], end: work && amount(figure(work.imp_netto_rigo), '€'), open: select,
      });
    return html`
      <div class="selectable">
        <input type="checkbox" aria-label=${title} .checked=${live(isSelected)} ?disabled=${!this.canBill || keys.length === 0} @change=${select} />${content}
      </div>`;
  };

  /** Lets the user print the documents that the case has, or make another one. */
  private readonly offer = async (): Promise<void> => {
    const { id_ditta, id_pratica_t } = this.params.place.head;
    const wish = await choose(text('mob.Imp_DocCollegati'), { print: text('mob.Imp_stampaDoc'), create: text('mob.Imp_craDoc') });
    if (wish === 'print') await act(() => all_scaricaDocumentiPratica(db, id_ditta!, id_pratica_t));
    if (wish === 'create') await this.continue();
  };

  private readonly continue = (): Promise<void> => attempt(async () => {
    const rows = this.chosen();
    if (rows.length === 0) throw new Failure(text('mob.Imp_SelUnaRigaPerGenDoc'));
    const { place } = this.params;
    const chosen = await selezionaCodiceDocumento(place);
    if (chosen) await open('workDocument', { place, rows, ...chosen });
  });
}

/** When the work was done, its type and quantity, its depot, and the documents that it is in. */
const linesOf = ({ data_operazione, tipo_rigo, qta, um, des_deposito, sn_garanzia, documents }: StoredWork): (string | TemplateResult)[] => [
  data_operazione ? shortDate(data_operazione) : '', tipo_rigo ? text(rowTypes[tipo_rigo].label) : '', `${figure(qta)} ${um ?? ''}`, isTablet() ? des_deposito ?? '' : '',
  sn_garanzia === 'S' ? text('mob.Pra_InGaranziaRicambio') : '', ...(JSON.parse(documents) as string[]).map((name) => badge('plain', documentTextOutline, name)),
].filter((line) => line !== '');
