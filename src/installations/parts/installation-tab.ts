import { computed, signal, type Signal } from '@preact/signals-core';
import { attachOutline, checkboxOutline, constructOutline, documentTextOutline, folderOpenOutline, listOutline } from 'ionicons/icons';
import { html, nothing, type PropertyValues, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { attachmentsIn } from '#attachments/rules/listed.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { openCase } from '#cases/open-case.ts';
import type { Settings } from '#core/setting-codes.ts';
import { idExt_isAppAttiva } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import { leavable } from '#ui/mask.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { icon, iconButton } from '#ui/pieces.ts';
import { isTablet, open } from '#ui/stack.ts';
import '../installations.css';
import { documentCodes } from '../billing/rules/document-codes.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import type { Installation, InstallationNode } from '../tree/node.ts';
import { idPra_apriListaAttributiImpianto, idPra_getPraticheImpianto } from '../tree/online.ts';
import { nodeRow } from '../tree/parts/node-row.ts';
import { idImp_getImpiantoPraticaDaDb } from '../tree/read.ts';
import { isSelected, keyOf, withNew, type ShownParts } from '../tree/rules/shown.ts';
import { leadingTo, parentsIn, turned, unfolded } from '../tree/rules/tree.ts';
import { placeFor, type WorkPlace } from '../work/place.ts';
import { idImp_getTipiRicambioAbilitati } from '../work/rules/row-types.ts';
import { entriesFor, openNodeMenu } from './node-menu.ts';

declare global {
  interface HTMLElementTagNameMap { 'installation-tab': InstallationTab }
}

/** The installation that a case is about: its parts, and the work on them. It reports with `loaded` when other parts are shown. */
@customElement('installation-tab')
export class InstallationTab extends LoadingPart<Installation> {
  @property({ attribute: false }) head!: CaseListRow;
  @property({ attribute: false }) settings!: Settings;
  @property({ attribute: false }) shown!: Signal<ShownParts>;
  /** Whether technicians of the company report work. */
  private hasWork = false;
  private readonly nodes = signal<readonly InstallationNode[]>([]);
  private readonly tree = computed(() => (this.shown.value.onlySelected ? leadingTo(this.nodes.value, isSelected) : this.nodes.value));
  private readonly parents = computed(() => parentsIn(this.tree.value));
  private readonly source = {
    tables: [],
    page: async (offset: number, limit: number) => unfolded(this.tree.value, this.isOpen).slice(offset, offset + limit),
  };

  private readonly isOpen = (node: InstallationNode): boolean => this.shown.value.opened.has(keyOf(node));

  /** The stored installation is shown at once, and then that of the server. */
  protected override async load(meanwhile: (content: Installation) => void): Promise<Installation> {
    const stored = await idImp_getImpiantoPraticaDaDb(db, this.head.id_pratica_t).catch(() => undefined);
    this.hasWork = this.settings.IMS1E !== 'S' && await idExt_isAppAttiva(db, this.head.id_ditta!, '_APPC');
    if (stored) meanwhile(stored);
    const { notice, ...installation } = await idImp_caricaImpiantoPratica(db, this.head);
    if (notice && this.isConnected) void idS_mostraMessaggio(notice);
    return installation;
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    const before = changed.get('head');
    if (before && before.id_impianto_t !== this.head.id_impianto_t) void this.initialize(); // the office has given the case another installation
  }

  protected override show(installation: Installation): void {
    super.show(installation);
    this.shown.value = withNew(this.shown.value, installation.nodes);
    this.nodes.value = installation.nodes;
    void attempt(() => this.drawTree());
    this.dispatchEvent(new Event('loaded'));
  }

  private async drawTree(): Promise<void> {
    await this.querySelector<PagedList<InstallationNode>>('paged-list')?.initialize();
  }

  protected override draw(installation: Installation): TemplateResult {
    return html`
      <paged-list id="impiantoPraticaPanel" .source=${this.source} .key=${keyOf} .row=${this.row} .above=${this.about(installation)} .none=${html``}></paged-list>`;
  }

  private about({ head }: Installation): TemplateResult {
    const { codice, descrizione, indirizzo, attributi, nr_pratiche, nr_pra_art, allegati } = head;
    const { types, insGenerico } = idImp_getTipiRicambioAbilitati(this.settings);
    const button = (id: string, svg: string, label: TextKey, tap: () => unknown, count: number | null = 0): TemplateResult => html`
      <button type="button" class="btn" id=${id} @click=${tap}>${icon(svg, text(label))}${count ? html`<span class="count">${count}</span>` : nothing}</button>`;
    return html`
      <div class="tools">
        <div class="row-text"><h3 class="row-title">${codice} - ${descrizione}</h3><p class="row-line">${indirizzo}</p></div>
        <span class="choices">
          <button type="button" class="btn" id="btnSoloSelezionati" aria-label=${text('mob.Imp_soloElementiSelezionati')} aria-pressed=${this.shown.value.onlySelected}
            @click=${this.toggleMostraElementiSelezionati}>${icon(checkboxOutline)}</button>
          ${!insGenerico && types.length > 0 ? button('btnRicambi', constructOutline, 'mob.Pra_Ricambi', () => this.apriListaRicambi(), nr_pra_art) : nothing}
          ${attributi === 'S' ? button('btnAttributiImpiantoPra', listOutline, 'mob.Imp_Attributi', this.showAttributes) : nothing}
          ${nr_pratiche ? button('btnPraticheImpianto', folderOpenOutline, 'mob.Pra_PraticheImpianto', this.showCases, nr_pratiche) : nothing}
          ${attachmentsIn(allegati).length > 0 ? button('btnAllegatiImpiantoPra', attachOutline, 'mob.Imp_Allegati', () => open('allegatiImpianto', attachmentsIn(allegati))) : nothing}
        </span>
      </div>`;
  }

  private readonly row = (node: InstallationNode): TemplateResult => {
    const isConcerned = isSelected(node) || node.nr_pra_art > 0; // what was reported before the office left the part out of the case can still be corrected
    const canHaveWork = this.hasWork && isConcerned && node.id_pra_imp_r && !idImp_getTipiRicambioAbilitati(this.settings).insGenerico;
    const work = canHaveWork ? () => this.apriListaRicambi(node) : undefined;
    const inMenu = isTablet() ? undefined : work;
    return nodeRow(node, {
      unfolded: this.parents.value.has(node) ? this.isOpen(node) : undefined,
      turn: () => attempt(async () => {
        this.shown.value = { ...this.shown.value, opened: turned(this.shown.value.opened, keyOf(node)) };
        await this.drawTree();
      }),
      work,
      menu: Object.keys(entriesFor(node, Boolean(inMenu))).length > 0
        ? (event) => attempt(() => openNodeMenu(event, node, { company: this.head.id_ditta!, work: inMenu, back: this.reload })) : undefined,
    });
  };

  /** Loads the installation again if it is still shown. */
  private readonly reload = async (): Promise<void> => {
    if (this.isConnected) await this.initialize();
  };

  private readonly toggleMostraElementiSelezionati = (): Promise<void> => attempt(async () => {
    const onlySelected = !this.shown.value.onlySelected;
    this.shown.value = { ...this.shown.value, onlySelected };
    await this.drawTree();
    await idS_mostraMessaggio(`${text('mob.Imp_Mostra')}: ${text(onlySelected ? 'mob.Imp_soloElementiSelezionati' : 'mob.Imp_tuttiGliElementi')}`, 8000, 'center');
  });

  private readonly showAttributes = (): Promise<void> =>
    act(() => idPra_apriListaAttributiImpianto(db, this.head.id_ditta!, { id_impianto_t: this.head.id_impianto_t }));

  /** Shows the other cases of the installation, and replaces this one by the case that is chosen. */
  private readonly showCases = (): Promise<void> => act(async () => {
    const pratiche = await leavable(() => idPra_getPraticheImpianto(db, this.head));
    const chosen = await open('listaPraticheModal', { titolo: text('mob.Pra_PraticheImpianto'), pratiche });
    if (chosen) await openCase(db, chosen.idPraT, this.head.id_ditta!);
  });

  /** Opens the work on a part or, without one, that on the case as a whole. */
  private readonly apriListaRicambi = (node?: InstallationNode): Promise<void> => act(async () => {
    if (await open('ricambiImpianto', await this.placeOf(node)) === 'document') await this.bill();
    void this.reload(); // the user goes on meanwhile: work that is being sent comes first, which can take minutes
  });

  /** Lets the user make a sales document from the work. */
  private async bill(): Promise<void> {
    await open('ricambiImpiantoCreaDoc', { place: await this.placeOf(), installation: this.content! });
  }

  private placeOf(node?: InstallationNode): Promise<WorkPlace> {
    return placeFor(db, { head: this.head, settings: this.settings, installation: this.content!, node });
  }

  /** The button that makes a document from the work, for the foot of the page. */
  documentButton(): TemplateResult | typeof nothing {
    const { insGenerico } = idImp_getTipiRicambioAbilitati(this.settings);
    if (!this.content) return nothing;
    const hasWork = [this.content.head, ...this.nodes.value].some(({ nr_pra_art }) => nr_pra_art > 0); // travel alone is billed, too
    if (!insGenerico && !(hasWork && documentCodes(this.settings).length > 0)) return nothing;
    const bill = (): Promise<void> => act(async () => {
      await this.bill();
      void this.reload();
    });
    return iconButton(documentTextOutline, text('mob.Imp_craDoc'), insGenerico ? () => this.apriListaRicambi() : bill, 'main');
  }
}
