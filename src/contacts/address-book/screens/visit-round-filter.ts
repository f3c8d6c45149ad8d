import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { weekdayNames } from '#base/dates.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { bind } from '#ui/bind.ts';
import { ask } from '#ui/dialogs.ts';
import '#ui/fields/select-field.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import { visitDay, weekdayOf } from '../../visits/rules/day.ts';
import { agentsWithRounds, giri_cercaGiriVisite, type Round } from '../../visits/stops.ts';

declare global {
  interface Elements { giriVisiteFilter: VisitRoundFilter }
}

/** The last choice and its day: on another day the choice begins with that day's visits. */
const choice = shared<Round & { readonly on: number }>({ agent: '', day: '', visited: 'N', on: 0 });

/** Chooses the visit round that the address book lists. */
@screen('giriVisiteFilter')
export class VisitRoundFilter extends Screen {
  override readonly panel = true;
  override readonly low = true;
  @state() private agents: Options = [];

  override get anchor(): Element | null {
    return document.getElementById('giriVisiteBtn');
  }

  override async initialize(): Promise<void> {
    this.agents = (await agentsWithRounds(db)).map(({ codice, ragsoc }) => [codice, ragsoc ?? codice]);
    if (choice.value.on !== visitDay(new Date())) this.chooseToday();
    if (!this.agents.some(([code]) => code === choice.value.agent)) this.chooseAgent();
  }

  protected override render(): TemplateResult {
    const days = weekdayNames('long').map((name, i) => [String(i + 1), name] as const);
    return html`
      ${panelHead(text('mob.Rub_GiriVisite'))}
      <div class="panel-body">
        <div class="fields">
          <select-field id="giriVisiteAgenteSelect" class="long" label=${text('mob.CD_Agente')} .options=${this.agents} ${bind(choice, 'agent')}></select-field>
          <select-field id="giriVisiteGiornoSelect" class="long" label=${text('mob.CD_Giorno')} .options=${days} ${bind(choice, 'day')}></select-field>
        </div>
        <ion-toggle id="giriVisiteMostraVisitati" justify="space-between" ${bind(choice, 'visited')}>${text('mob.CD_MostraVisitati')}</ion-toggle>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${this.clear}>${text('mob.CD_Cancella')}</button>
        <button type="button" class="btn main" @click=${this.search}>${text('mob.Ris_Ricerca')}</button>
      </footer>`;
  }

  private readonly clear = (): void => {
    this.chooseToday();
    this.chooseAgent();
  };

  private chooseToday(): void {
    const now = new Date();
    choice.value = { ...choice.value, day: String(weekdayOf(now)), on: visitDay(now) };
  }

  /** Chooses the agent if there is only one. */
  private chooseAgent(): void {
    choice.value = { ...choice.value, agent: this.agents.length === 1 ? String(this.agents[0]![0]) : '' };
  }

  private async search(): Promise<void> {
    if (choice.value.agent) {
      giri_cercaGiriVisite(db, choice.value);
      this.close();
    } else await ask('', text('mob.CD_SelezionareUnAgente'));
  }
}
