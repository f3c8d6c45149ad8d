import { html, nothing, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { idSca_aggiornaSyncScadAuto, idSca_getScadAuto } from '#core/company/automatic-deadlines.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import type { Changed } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import { idA_aggiornaListaDitta } from '../../companies.ts';
import { gui_prepare_initial_setting } from '../../home.ts';
import { anyHasDeadlines, includeInSync, nameWithAgent, syncChoices, type SyncChoice } from '../sync-choices.ts';
import { button } from './buttons.ts';

type Ticked = Changed<HTMLIonToggleElement>;

/** The choices for the full synchronisation: the companies, and whether deadlines are included. */
@customElement('settings-companies')
export class SettingsCompanies extends View {
  @state() private companies: readonly SyncChoice[] = [];
  @state() private deadlines = false;

  override async initialize(): Promise<void> {
    [this.companies, this.deadlines] = await Promise.all([syncChoices(db), anyHasDeadlines(db)]); // both at once, so that the page moves only once
  }

  protected override render(): TemplateResult {
    const refresh = async (): Promise<void> => {
      await idA_aggiornaListaDitta(db);
      await this.initialize();
      await gui_prepare_initial_setting();
    };
    return html`
      <section>
        <h3 class="section">${text('mob.G_AziendeSincronizzabili')}</h3>
        <div id="idAziendeDaSyncro" class="card">
          ${this.companies.map((company) => toggle(nameWithAgent(company), company.syncro === 'S', (on) => includeInSync(db, company.id, on)))}
          ${this.deadlines
            ? toggle(text('mob.G_IncludiScadInSincTutto'), idSca_getScadAuto(), (on) => idSca_aggiornaSyncScadAuto(db, on), 'idCheckSyncScadAuto')
            : nothing}
        </div>
        ${button('idRefreshListaDitte', 'mob.G_Refresh', refresh)}
      </section>`;
  }
}

const toggle = (label: string, on: boolean, change: (on: boolean) => Promise<void>, id?: string): TemplateResult => html`
  <ion-item>
    <ion-toggle id=${id ?? nothing} .checked=${on} @ionChange=${({ target }: Ticked) => act(() => change(target.checked))}>${label}</ion-toggle>
  </ion-item>`;
