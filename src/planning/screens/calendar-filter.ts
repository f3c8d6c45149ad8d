import { signal } from '@preact/signals-core';
import { starOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import '#ui/fields/select-field.ts';
import type { SelectField } from '#ui/fields/select-field.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { icon, listRow, type Changed } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { searchField, searchHint } from '#ui/search-field.ts';
import { onePage, type Source } from '#ui/source.ts';
import { hasGroupings, idPla_caricaUtentiRisorsePerFiltro, type CalendarKinds } from '../calendars.ts';
import type { PlanFilterEntry } from '../records.ts';
import { recentCalendars, showCalendar, shownCalendar } from '../shown-calendar.ts';

declare global {
  interface Elements { PlanningFiltro: CalendarFilter }
}

/** Chooses the calendar that is shown: that of a user, a group or a resource. */
@screen('PlanningFiltro')
export class CalendarFilter extends Screen<CalendarKinds> {
  override readonly panel = true;
  @state() private kind = 'ute';
  @state() private grouping: string | number = '';
  @state() private source: Source<PlanFilterEntry> | undefined;
  /** Whether the list shows the calendars that were chosen before. */
  @state() private isRecent = false;
  private readonly typed = signal('');

  protected override render(): TemplateResult {
    const { kinds, groupings } = this.params;
    return html`
      ${panelHead(text('mob.Plan_Filtro'), {
        end: shownCalendar.value ? html`<button type="button" class="btn" @click=${this.clear}>${text('mob.CD_Cancella')}</button>` : nothing,
      })}
      <div class="tools">
        <select-field id="PlanningFiltroTipo" label=${text('mob.Plan_Tipo')} .value=${this.kind} .options=${kinds} @ionChange=${this.changeKind}></select-field>
        ${hasGroupings(this.kind)
          ? html`
            <select-field id="PlanningFiltroRaggr" label=${text('mob.Plan_Raggruppamento')} clearable .value=${this.grouping} .options=${groupings}
              @ionChange=${({ target }: Changed<SelectField>) => { this.grouping = target.value; }}></select-field>`
          : nothing}
        <button type="button" class="btn" id="PlanningFiltroLastSel" aria-pressed=${this.isRecent} @click=${this.showRecent}>
          ${icon(starOutline, text('mob.Doc_Recenti'))}
        </button>
        ${searchField({ placeholder: text('mob.Plan_Descrizione'), typed: this.typed, search: this.ricerca, ids: { field: 'PlanningFiltroDescr' } })}
      </div>
      ${this.source
        ? html`<paged-list id="PlanningFiltroList" .source=${this.source} .key=${({ idrecord }: PlanFilterEntry) => idrecord} .row=${this.row}></paged-list>`
        : html`<div class="scroll">${searchHint(this.ricerca)}</div>`}`;
  }

  private readonly row = (entry: PlanFilterEntry): TemplateResult => listRow({ title: entry.descrizione ?? entry.idrecord, open: () => act(() => this.seleziona(entry)) });

  private readonly changeKind = ({ target }: Changed<SelectField>): void => {
    this.kind = String(target.value);
    this.grouping = '';
    this.list();
  };

  private list(load?: () => Promise<PlanFilterEntry[]>, isRecent = false): void {
    this.isRecent = isRecent;
    this.source = load && onePage([], load);
  }

  private readonly ricerca = (): void => {
    const { kind, grouping } = this;
    const typed = this.typed.value.trim();
    this.list(() => idPla_caricaUtentiRisorsePerFiltro(db, { kind, typed, grouping }));
  };

  private readonly showRecent = (): void => {
    const { value } = recentCalendars(this.kind);
    this.list(async () => [...value], true);
  };

  /** Shows a calendar. One that was chosen before may have changed since, or the user may no longer see it. */
  private async seleziona(entry: PlanFilterEntry): Promise<void> {
    const { kind, isRecent } = this;
    const now = isRecent ? await idPla_caricaUtentiRisorsePerFiltro(db, { kind, id: entry.idrecord }) : [entry];
    const found = now.find(({ idrecord }) => idrecord === String(entry.idrecord)); // an earlier version of the app may have stored a number
    if (!found) throw new Failure(text('mob.Plan_anagNonEsistNonVisib'));
    showCalendar(kind, found);
    this.close();
  }

  private readonly clear = (): void => {
    shownCalendar.value = null;
    this.close();
  };
}
