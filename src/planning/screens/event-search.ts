import { searchOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { styleMap } from 'lit/directives/style-map.js';
import { colourOf } from '#base/colour.ts';
import { dayOf, lastMomentOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { ActivityEvent, ActivityHeader } from '#activities/records.ts';
import { att_getEveAttivita, type EventMatch } from '#activities/server.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/date-field.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import { leavable } from '#ui/mask.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { icon, listRow, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { numberedPages, type Source } from '#ui/source.ts';
import { idPla_caricaDettaglioPlanning } from '../events.ts';

declare global {
  interface Elements { attivitaEventiSearch: EventSearch }
}

/** Finds an event of the customer or prospect that an activity is for, and answers with it. */
@screen('attivitaEventiSearch')
export class EventSearch extends Screen<ActivityHeader, ActivityEvent> {
  override readonly panel = true;
  @state() private from: number | null = dayOf(Date.now());
  @state() private to: number | null = this.from;
  @state() private source: Source<EventMatch> | undefined;

  protected override render(): TemplateResult {
    const day = (member: 'from' | 'to', label: TextKey): TemplateResult => html`
      <date-field label=${text(label)} clearable .value=${this[member]}
        @ionChange=${({ target }: Changed<DateField>) => { this[member] = target.value; }}></date-field>`;
    return html`
      ${panelHead(text('mob.Att_RicercaEventi'))}
      <div class="tools"><div class="line">
        ${day('from', 'mob.Plan_Da')}${day('to', 'mob.Plan_A')}
        <button type="button" class="btn main" aria-label=${text('mob.Ris_Ricerca')} @click=${() => act(this.cerca)}>${icon(searchOutline)}</button>
      </div></div>
      ${this.source
        ? html`<paged-list .source=${this.source} .key=${({ id_eve }: EventMatch) => id_eve} .row=${this.row}></paged-list>`
        : html`<div class="scroll"></div>`}`;
  }

  private readonly cerca = async (): Promise<void> => {
    const { from, to, params: { id_ele, tipo } } = this;
    if (from && (!to || from > to)) throw new Failure(text('mob.Att_IntervalloDateNonValido'));
    const wanted = { id_ele, tipo, from, to: to && lastMomentOf(to) };
    this.source = numberedPages(async (page) => {
      const records = await att_getEveAttivita(db, wanted, page);
      return { records, last: records.length === 0 };
    });
  };

  private readonly row = ({ id_eve, dt_ini, ora, eve_des, style }: EventMatch): TemplateResult => html`
    <div class="event" style=${styleMap({ '--colour': colourOf(style && `#${style}`) })}>
      ${listRow({
        code: [dt_ini, ora].filter(Boolean).join(' '), title: eve_des ?? '',
        open: () => act(async () => this.close(await leavable(() => idPla_caricaDettaglioPlanning(db, { idEve: id_eve })))),
      })}
    </div>`;
}
