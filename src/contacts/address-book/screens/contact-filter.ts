import { businessOutline, cartOutline, cloudUploadOutline, personCircleOutline, personOutline, storefrontOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import { filterClasses, type FilterClass } from '#core/classes/choices.ts';
import { withFilter, type ClassFilter } from '#core/classes/filter.ts';
import { classField } from '#core/classes/parts/class-field.ts';
import { setting } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { bind } from '#ui/bind.ts';
import '#ui/fields/select-field.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { filter, noFilter, searchText } from '../../search.ts';
import { filterAgents } from '../agents.ts';

declare global {
  interface Elements { idFiltroRubr: ContactFilterPanel }
}

type Box = 'customers' | 'suppliers' | 'prospects' | 'contacts' | 'users' | 'modificato';
type Text = 'piva' | 'indirizzo' | 'localita' | 'provincia' | 'email' | 'tel';

/** The filter of the address book. It answers with true when the user starts the search. */
@screen('idFiltroRubr')
export class ContactFilterPanel extends Screen<void, boolean> {
  override readonly panel = true;
  override readonly low = true;
  @state() private agents: Options = [];
  @state() private classes: readonly FilterClass[] = [];

  override get anchor(): Element | null {
    return document.getElementById('idfilter');
  }

  override async initialize(): Promise<void> {
    this.agents = await filterAgents(db);
    this.classes = await filterClasses(db, 'sog');
  }

  protected override render(): TemplateResult {
    const input = (id: string, key: Text, label: TextKey, type: 'text' | 'email' | 'tel' = 'text'): TemplateResult => html`
      <ion-input id=${id} class="field" label=${text(label)} label-placement="stacked" type=${type} ${bind(filter, key)}></ion-input>`;
    return html`
      ${panelHead(text('mob.Plan_Filtro'))}
      <div class="panel-body" id="idPanelFiltroContainer">
        <div class="choices">${this.kinds()}</div>
        <div class="fields">
          <ion-input id="idRagioneSearch" class="field long" label=${text('mob.Rub_RagSocPartIvaCodFisc')} label-placement="stacked"
            .value=${searchText.value} @ionInput=${this.setName}></ion-input>
          ${input('idPivaCfSearch', 'piva', 'mob.Rub_PivaCodFis')}
          ${input('idIndirizzoSearch', 'indirizzo', 'mob.CD_Addr')}
          ${input('idLocalitaSearch', 'localita', 'mob.CD_Localita')}
          ${input('idProvincia', 'provincia', 'mob.CD_Prov')}
          ${input('idMailSearch', 'email', 'mob.CD_Email', 'email')}
          ${input('idTelefonoSearch', 'tel', 'mob.CD_Tel', 'tel')}
          <select-field id="idAgentiSearch" class="long" label=${text('mob.CD_Agente')} clearable .options=${this.agents} ${bind(filter, 'agent')}></select-field>
        </div>
        <div class="fields" id="idClsFieldSet">
          ${this.classes.map((of) => classField(of, filter.value.classes.find(({ cod }) => cod === of.cod), this.setClass))}
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" id="button_filtro_erase" @click=${this.clear}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" id="button_filtro_search" @click=${() => this.close(true)}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }

  private setName({ target }: Event): void {
    searchText.value = String((target as HTMLIonInputElement).value ?? '');
  }

  private clear(): void {
    filter.value = noFilter;
    searchText.value = '';
  }

  /** The kinds of people to look for. When none is chosen, all are listed. */
  private kinds(): TemplateResult {
    const served = setting('MECFA');
    const kind = (id: string, key: Box, label: TextKey, svg: string, offered = true): TemplateResult => html`
      <button type="button" class="btn" id=${id} aria-pressed=${filter.value[key] === 'S'} ?hidden=${!offered} @click=${() => this.switch(key)}>
        ${icon(svg)}${text(label)}
      </button>`;
    return html`
      ${kind('id_check_soggetti_p', 'customers', 'mob.CD_Clienti', storefrontOutline, served.includes('C'))}
      ${kind('id_check_fornitori_p', 'suppliers', 'mob.CD_Fornitori', cartOutline, served.includes('F'))}
      ${kind('id_check_prospect_p', 'prospects', 'mob.CD_Prosp', businessOutline, setting('PROSP') === 'S')}
      ${kind('id_check_contatti_p', 'contacts', 'mob.CD_Cont', personOutline)}
      ${kind('id_check_utenti_p', 'users', 'mob.CD_Utenti', personCircleOutline)}
      ${kind('id_check_modificati_p', 'modificato', 'mob.CD_Modificati', cloudUploadOutline)}`;
  }

  private switch(key: Box): void {
    filter.value = { ...filter.value, [key]: filter.value[key] === 'S' ? 'N' : 'S' };
  }

  private readonly setClass = (next: ClassFilter): void => {
    filter.value = { ...filter.value, classes: withFilter(filter.value.classes, next) };
  };
}
