import type { Signal } from '@preact/signals-core';
import { addOutline, mailUnreadOutline, notificationsOutline, searchOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import type { FiltriTRow } from '#database/rows.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { bind } from '#ui/bind.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { chip, icon, iconButton, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { noFilter, ofSubject, subjectIds, valuesIn, type CaseFilter, type FilterCondition } from '../rules/filter.ts';
import { idPra_eliminaFiltro, idPra_inizializzaFiltro, savedFilters } from '../saved.ts';
import { idPra_caricaDatiFiltri, type Classification } from '../trees.ts';

declare global {
  interface Elements { praticheFiltri: CaseFilterPanel }
}

type Text = 'numero' | 'soggetto' | 'tit_desc' | 'tit_passo';
type Day = 'data_scad_da' | 'data_scad_a' | 'data_schedula_da' | 'data_schedula_a';

interface Wanted {
  readonly filter: Signal<CaseFilter>;
  /**
   * For a search on the server. It needs no saved filters, and looks for one customer or prospect and one value of each classification.
   * With `ofOne` the customer or prospect is given.
   */
  readonly online?: { readonly company: number; readonly ofOne: boolean };
}

/** The filter for a list of cases, which changes at every entry. It answers with true when the user starts the search. */
@screen('praticheFiltri')
export class CaseFilterPanel extends Screen<Wanted, boolean> {
  override readonly panel = true;
  override readonly low = true;
  @state() private saved: readonly FiltriTRow[] = [];
  /** The classifications of the company. They are missing when the server can't be reached. */
  @state() private classifications: readonly Classification[] | undefined;
  @state() private failed = false;

  override get anchor(): Element | null {
    return document.getElementById('idFilterPraButton');
  }

  private get filter(): CaseFilter {
    return this.params.filter.value;
  }

  /** The company whose cases are searched. */
  private get company(): number {
    return this.params.online?.company ?? getIdDitta();
  }

  private change(changes: Partial<CaseFilter>): void {
    this.params.filter.value = { ...this.filter, ...changes };
  }

  override async initialize(): Promise<void> {
    if (!this.params.online) this.saved = await savedFilters(db);
    void this.loadClassifications();
  }

  private async loadClassifications(): Promise<void> {
    this.failed = false;
    try {
      this.classifications = await idPra_caricaDatiFiltri(db, this.company);
    } catch {
      this.failed = true;
    }
  }

  protected override render(): TemplateResult {
    const { id_filtri_t, id_soggetto, id_prospect, solo_nuove, solo_notificate } = this.filter;
    const { online } = this.params;
    const ofOne = online || id_soggetto !== null || id_prospect !== null;
    const box = (id: string, svg: string, label: TextKey, pressed: boolean, change: Partial<CaseFilter>): TemplateResult => html`
      <button type="button" class="btn" id=${id} aria-pressed=${pressed} @click=${() => this.change(change)}>${icon(svg)}${text(label)}</button>`;
    const words = (id: string, key: Text, label: TextKey, look = ''): TemplateResult => html`
      <ion-input id=${id} class="field ${look}" label=${text(label)} label-placement="stacked" ${bind(this.params.filter, key)}></ion-input>`;
    return html`
      ${panelHead(text('mob.Pra_FiltriPratiche'))}
      <div class="panel-body" id="idEditFiltroPra">
        ${online ? nothing : html`<div class="line">
          <select-field id="idPraticheFiltriSelect" label=${text('mob.Plan_Filtro')} clearable .value=${id_filtri_t ?? ''}
            .options=${this.saved.map(({ id_filtri_t, descrizione }) => [id_filtri_t, descrizione ?? ''] as const)} @ionChange=${this.openSaved}></select-field>
          <button type="button" class="btn" id="idFiltriPraNew" ?disabled=${!this.classifications} @click=${this.save}>${text('mob.Pra_Salva')}</button>
        </div>
        <div class="choices">
          ${box('idEditFiltroPraNuove', mailUnreadOutline, 'mob.Pra_NovitaFiltro', solo_nuove, { solo_nuove: !solo_nuove })}
          ${box('idEditFiltroPraNotif', notificationsOutline, 'mob.Pra_NotificaFiltro', solo_notificate, { solo_notificate: !solo_notificate })}
        </div>`}
        <div class="fields">
          ${online ? this.subject(online.ofOne) : setting('PRDMC') === 'S' ? this.scope() : nothing}
          ${online && !online.ofOne ? this.resource() : nothing}
          ${words('idEditFiltroPraNum', 'numero', 'mob.Pra_Numero', ofOne ? 'long' : '')}
          ${ofOne ? nothing : words('idEditFiltroPraSogg', 'soggetto', 'mob.Pra_Soggetto')}
          ${words('idEditFiltroPraTitDes', 'tit_desc', 'mob.Pra_TitoloDescrizione')}
          ${words('idEditFiltroPraTitoloPasso', 'tit_passo', 'mob.Pra_TitoloPasso')}
          ${this.day('idEditFiltroPraDtDa', 'data_scad_da', 'mob.Pra_DataScadenzaDa')}
          ${this.day('idEditFiltroPraDtA', 'data_scad_a', 'mob.Pra_DataScadenzaA')}
          ${online || setting('PRDTS') === 'N' ? nothing : html`
            ${this.day('idEditFiltroPraDtSchedulaDa', 'data_schedula_da', 'mob.Pra_DataSchedulaDa')}
            ${this.day('idEditFiltroPraDtSchedulaA', 'data_schedula_a', 'mob.Pra_DataSchedulaA')}`}
          ${([1, 2] as const).map((number) => this.classification(number))}
        </div>
        ${this.failed ? html`
          <div class="line" id="idEditFiltroError">
            <span>${text('mob.Pra_ImpCaricareDatiModFiltro')}</span>
            <button type="button" class="btn" id="idPraFiltriRefresh" @click=${this.loadClassifications}>${text('mob.Pra_Ricarica')}</button>
          </div>` : nothing}
      </div>
      <footer class="panel-foot">
        ${id_filtri_t === null ? nothing : html`<button type="button" class="btn danger" id="idPraticheSceltiFiltroDelButton" @click=${this.deleteSaved}>${text('mob.Pra_Elimina')}</button>`}
        <button type="button" class="btn main" id="idFiltriCerca" @click=${() => this.close(true)}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }

  private readonly scope = (): TemplateResult => html`
    <select-field id="idPraticheFiltriSelectPraticheVisib" class="long" label=${text('mob.Pra_PraticheVisualizzate')} ${bind(this.params.filter, 'pratiche_mostrate')}
      .options=${[['INCARICO', text('mob.Pra_InCaricoAMe')], ['DICOMPETENZA', text('mob.Pra_DiMiaCompetenza')]]}></select-field>`;

  /** The customer or prospect of a search on the server. A second tap on its field looks for another one. */
  private readonly subject = (isGiven: boolean): TemplateResult => (isGiven ? html`
    <div class="field long" readonly><span class="label">${text('mob.Pra_SoggettoProspect')}</span>${this.filter.subject}</div>` : html`
    <button type="button" class="field long" id="cercaAnagrafica" @click=${this.pickSubject}>
      <span class="label">${text('mob.Pra_SoggettoProspect')}</span><span class="chosen">${this.filter.subject}${icon(searchOutline)}</span>
    </button>`);

  private readonly resource = (): TemplateResult => html`
    <button type="button" class="field long" id="cercaRisorsa" @click=${this.pickResource}>
      <span class="label">${text('mob.Pra_Risorsa')}</span><span class="chosen">${this.filter.resource?.name}${icon(searchOutline)}</span>
    </button>`;

  private readonly pickResource = async (): Promise<void> => {
    const found = await open('risorsePanel', { pick: true, company: this.company });
    if (found) this.change({ resource: { id: found.id_risorsa, name: [found.nome_breve, found.descrizione].filter((part) => part && part !== '.').join(' - ') } });
  };

  private readonly pickSubject = async (): Promise<void> => {
    const found = await open('ricercaSoggettiProspect', { offline: !idDev_checkNetwork(), company: this.company });
    if (!found) return;
    const subject = [found.rag_soc_1, found.rag_soc_2].filter(Boolean).join(' ');
    this.change({ subject, ...subjectIds(found.tp_ele, found.id_ele) });
  };

  private day(id: string, key: Day, label: TextKey): TemplateResult {
    const set = ({ target }: Changed<DateField>): void => this.change({ [key]: target.value });
    return html`<date-field id=${id} label=${text(label)} clearable .value=${this.filter[key]} @ionChange=${set}></date-field>`;
  }

  /** The chosen values of a classification. Others can be added once the server has told which there are. */
  private classification(number: 1 | 2): TemplateResult | typeof nothing {
    const known = this.classifications?.find((one) => one.number === number);
    const chosen = valuesIn(this.filter, number);
    if (!known && chosen.length === 0) return nothing;
    const title = known?.title || `${text('mob.Pra_Classificazione')} ${number}`;
    const remove = (value: FilterCondition): void => this.change({ classes: this.filter.classes.filter((other) => other !== value) });
    return html`
      <div class="field several long">
        <div>
          <span class="label">${title}</span>
          ${chosen.length > 0 ? html`<div class="chips">${chosen.map((value) => chip(value.descrizione, undefined, () => remove(value)))}</div>` : html`<div>${text('mob.G_NoValue')}</div>`}
        </div>
        ${known ? iconButton(addOutline, title, () => open('praticheFiltroListCls', { classification: known, filter: this.params.filter, single: Boolean(this.params.online) }), '') : nothing}
      </div>`;
  }

  /** Shows a saved filter, or an empty one. The customer or prospect whose cases are listed stays. */
  private readonly openSaved = ({ target }: Changed<SelectField>): Promise<void> => act(async () => {
    await this.show(target.value === '' ? null : Number(target.value));
  });

  private async show(id: number | null): Promise<void> {
    const saved = id === null ? undefined : await idPra_inizializzaFiltro(db, id);
    this.change(ofSubject(saved ?? noFilter, this.filter));
  }

  private readonly save = async (): Promise<void> => {
    const id = await open('praticheSalvaFiltro', this.filter);
    if (id === undefined) return;
    this.saved = await savedFilters(db);
    const { descrizione, filtro_default, pratiche_mostrate } = (await idPra_inizializzaFiltro(db, id))!; // a filter is never saved without a scope
    this.change({ id_filtri_t: id, descrizione, filtro_default, pratiche_mostrate });
  };

  private readonly deleteSaved = async (): Promise<void> => {
    const { id_filtri_t, descrizione } = this.filter;
    if (!await askToDestroy(text('mob.G_Attenzione'), `${text('mob.Pra_ConfermaEliminaFiltro')} ${descrizione}?`, text('mob.Pra_Elimina'))) return;
    await act(async () => {
      await idPra_eliminaFiltro(db, id_filtri_t!);
      this.saved = await savedFilters(db);
      await this.show(this.saved.find(({ filtro_default }) => filtro_default === 'S')?.id_filtri_t ?? null);
    });
  };
}
