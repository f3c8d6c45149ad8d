import { alertCircleOutline, calendarOutline, funnelOutline, listOutline, radioOutline, reorderFourOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import { longMoment, minutesOf, momentAt } from '#base/dates.ts';
import { stored } from '#base/shared.ts';
import { changesOf } from '#base/table-changes.ts';
import { text } from '#base/texts.ts';
import { ShownDay, today } from '#base/today.ts';
import { dayPeriod } from '#activities/parts/period.ts';
import { setting } from '#core/company/company.ts';
import { isAttivoConsuntiv } from '#core/company/modules.ts';
import { getNfc } from '#core/nfc.ts';
import { db } from '#database/db.ts';
import { hasNfc } from '#device/nfc.ts';
import { act, attempt, reason } from '#ui/act.ts';
import { choose } from '#ui/dialogs.ts';
import { awaited } from '#ui/mask.ts';
import { pageHead } from '#ui/page-head.ts';
import { empty, icon, iconButton, newButton, waiting } from '#ui/pieces.ts';
import { refresher } from '#ui/refresher.ts';
import { Screen, screen } from '#ui/screen.ts';
import { openCalendarFilter } from '../calendars.ts';
import { idPla_creaEvento, idPla_editEvento } from '../edit.ts';
import { apriDettaglioEvento, idPla_caricaPlanning } from '../events.ts';
import '../parts/event-list.ts';
import { eventRow } from '../parts/event-row.ts';
import { hourGrid } from '../parts/hour-grid.ts';
import { monthPeriod } from '../parts/month-period.ts';
import type { PlanningEventItem } from '../records.ts';
import { mayCreate } from '../rules/creation.ts';
import { dayRows, isOrdinary, monthOf, monthRows, nextStart, type DayRow, type EventRow } from '../rules/days.ts';
import { layoutGrid, type HourGrid } from '../rules/hours.ts';
import { eventsOnServer } from '../server.ts';
import { shownCalendar, type ShownCalendar } from '../shown-calendar.ts';
import { att_nuovaAttivitaDaTag } from '../tags.ts';

declare global {
  interface Elements { PlanningPanel: Calendar }
}

/** The list of a day, its hours, or the list of a month. */
type View = 'G' | 'O' | 'M';

/** What is loaded for a day, or for the month that it is in. */
interface Loaded {
  readonly view: View;
  readonly day: number;
  readonly calendar: ShownCalendar | null;
  readonly rows?: readonly (DayRow | EventRow)[];
  readonly grid?: HourGrid;
  readonly failure?: string;
}

/** The calendar of the user, or of the one that he has chosen in the filter. */
@screen('PlanningPanel')
export class Calendar extends Screen {
  /** It begins with the view that an earlier version of the app has stored, if there is one. */
  @state() private view: View = stored<View>('Plan_lastView', 'G').value;
  private readonly day = new ShownDay();
  @state() private loaded: Loaded | undefined;
  /** Everything that decides which events are shown. */
  private wanted: readonly unknown[] = [];
  private loading: Promise<unknown> | undefined;
  /** Whether the device can read tags. */
  @state() private hasReader = false;

  override async initialize(): Promise<void> {
    this.hasReader = await hasNfc();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    shownCalendar.value = null; // the next time the calendar begins with the user's own events
  }

  /** Loads the events when others are to be shown, or when one has been changed. */
  protected override willUpdate(): void {
    const wanted = [this.view, this.day.value, shownCalendar.value, changesOf(eventsOnServer)];
    if (wanted.every((part, i) => part === this.wanted[i])) return;
    this.wanted = wanted;
    void attempt(() => this.load());
  }

  /** Loads the shown events. The former ones stay until then, but not for long. If the user moves on in the meantime, the reply is ignored. */
  private async load(): Promise<void> {
    const { view, day: { value: day } } = this;
    const calendar = shownCalendar.value;
    const isKnown = (): boolean => this.loaded?.view === view && this.loaded.day === day && this.loaded.calendar === calendar && !this.loaded.failure;
    const [first, last] = this.shownDays;
    const loading = idPla_caricaPlanning(db, { calendar, first, last });
    this.loading = loading;
    const late = setTimeout(() => { if (loading === this.loading && !isKnown()) this.loaded = undefined; }, 300);
    try {
      const { events, hours } = await awaited(loading);
      const content = view === 'O' ? { grid: layoutGrid(events, day, hours) }
        : { rows: view === 'M' ? monthRows(events, day, hours) : dayRows(events, day) };
      if (loading === this.loading) this.loaded = { view, day, calendar, ...content };
    } catch (error) {
      if (loading !== this.loading) return;
      if (isKnown()) throw error;
      this.loaded = { view, day, calendar, failure: reason(error) };
    } finally {
      clearTimeout(late);
    }
  }

  protected override render(): TemplateResult {
    const calendar = shownCalendar.value;
    const tab = (view: View, svg: string, word: string): TemplateResult =>
      html`<button type="button" class="tab" aria-pressed=${this.view === view} @click=${() => { this.view = view; }}>${icon(svg)}${word}</button>`;
    return html`
      ${pageHead(text('mob.G_Planning'), {
        about: calendar?.descrizione ?? [setting('cognomeUtente'), setting('nomeUtente')].join(' '),
        end: html`
          <button type="button" class="btn" id="PlanningPanelFiltroBtn" aria-pressed=${calendar !== null} aria-label=${text('mob.Plan_Filtro')}
            @click=${() => act(() => openCalendarFilter(db))}>${icon(funnelOutline)}</button>`,
      })}
      ${(this.view === 'M' ? monthPeriod : dayPeriod)(this.day.value, (day) => { this.day.value = day; })}
      ${keyed(this.loaded?.view, html`<div class="scroll" @touchstart=${refresher(() => this.load())}>${this.content()}</div>`) /* each view begins at its own place */}
      <footer class="foot"><div class="tabs">
        ${tab('G', listOutline, text('mob.CD_Giorno'))}${tab('O', reorderFourOutline, text('mob.Plan_Orario'))}${tab('M', calendarOutline, text('mob.G_Month'))}
        <span class="actions">
          ${this.hasReader && isAttivoConsuntiv() && setting('RFIDB') === 'S' ? iconButton(radioOutline, text('mob.Att_LeggiTag'), this.readTag, '') : nothing}
          ${this.mayCreate ? newButton(text('mob.Plan_nuovoEvento'), this.createNow) : nothing}
        </span>
      </div></footer>`;
  }

  private content(): TemplateResult {
    const { rows, grid, view, day, calendar, failure } = this.loaded ?? {};
    if (failure) {
      return empty(alertCircleOutline, failure, '', html`
        <button type="button" class="btn" @click=${() => attempt(() => this.load())}>${text('mob.G_Riprova')}</button>`);
    }
    if (grid) return hourGrid(grid, day!, { open: this.open, held: (minutes, event) => this.offer(momentAt(day!, minutes), event) });
    if (!rows) return waiting();
    if (rows.length === 0) return empty(calendarOutline, text('mob.Plan_NessunEvento'));
    const shown = [view, day, calendar?.kind, calendar?.idrecord].join('/'); // a list of others begins with today again
    return html`${keyed(shown, html`<event-list .rows=${rows} .row=${this.row}></event-list>`)}`;
  }

  private readonly row = (event: PlanningEventItem, day: number): TemplateResult => eventRow(event, day, {
    open: () => this.open(event),
    held: () => { if (isOrdinary(event)) void this.offer(nextStart(event, day), event); },
  });

  private readonly open = (event: PlanningEventItem): Promise<void> => act(() => apriDettaglioEvento(db, event));

  /** Offers what can be done to an event, or at a time of day. */
  private async offer(start: number, event?: PlanningEventItem): Promise<void> {
    const entries = {
      ...(this.mayCreate && { create: text('mob.Plan_nuovoEvento') }),
      ...(event?.visual === 2 && { edit: text('mob.Plan_modificaEvento') }),
    };
    if (Object.keys(entries).length === 0) return;
    const about = event?.descriz ?? longMoment(start);
    const wish = await choose(about, entries);
    if (wish === 'create') await this.create(new Date(start).setSeconds(0, 0));
    if (wish === 'edit') await act(() => idPla_editEvento(db, { ...event!, id_eve: event!.idEve }));
  }

  private readonly create = (start: number): Promise<void> => act(() => idPla_creaEvento(db, start));

  /** Starts or stops an activity of today. */
  private readonly readTag = (): Promise<void> => act(async () => {
    [this.view, this.day.value] = ['G', today.value];
    const tag = await getNfc();
    if (tag) await att_nuovaAttivitaDaTag(db, tag);
  });

  /** Creates an event on the first shown day at the present time of day. */
  private readonly createNow = (): Promise<void> => this.create(momentAt(this.shownDays[0], minutesOf(Date.now())));

  private get shownDays(): readonly [first: number, last: number] {
    return this.view === 'M' ? monthOf(this.day.value) : [this.day.value, this.day.value];
  }

  private get mayCreate(): boolean {
    return mayCreate(shownCalendar.value, ...this.shownDays);
  }
}
