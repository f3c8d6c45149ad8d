/*
 * Shows saved activities in a list, either those of one day or those recorded for an event, with
 * the minutes of travel and work added up in the footer. Each call of initialize builds a new
 * source, whose loader waits for the configuration, then reads the records. The loader also sets
 * canAdd and totals, which render uses for the footer, and passes every record on with the
 * configuration that row needs. Choosing another day runs initialize again, so there is one path
 * for loading. A tap on a row opens the activity, and the footer button starts a new one.
 */
import { calendarOutline, cogOutline, folderOpenOutline, timerOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { ShownDay, TODAY } from '#base/today.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { amount, empty, icon, listRow, newButton, type Content } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { onePage, type Source } from '#ui/source.ts';
import { att_apriAttivita, att_nuovaAttivita, type SavedActivity } from '../activities.ts';
import { effort, hoursText, runningBadge, subjectIcon, typeLine } from '../parts/activity-icons.ts';
import { eventHeading } from '../parts/event-heading.ts';
import { dayPeriod } from '../parts/period.ts';
import type { ActivityEvent } from '../records.ts';
import { att_aggiornaStatoAttivitaSosp } from '../running.ts';
import { activitiesOnServer, att_getAttivitaGiorno, att_getCfgAttivita, att_getListaAttivitaPerEvento } from '../server.ts';

declare global {
  interface Elements { attivitaList: Activities }
}

interface Shown {
  /** Lists the activities that were recorded for this event. Without one the list is for a day. */
  readonly event?: ActivityEvent;
  /**
   * Narrows the query for an event, where a missing value counts as false. The list of a day
   * ignores it when loading. It also keeps the event from being handed to a new activity.
   */
  readonly onlyJobs?: boolean;
}

/** The customer or prospect of an event. */
const subject = ({ tp_anag, rag_soc_1_anag }: ActivityEvent): Content => (rag_soc_1_anag ? html`${icon(...subjectIcon({ tipo: tp_anag }))} ${rag_soc_1_anag}` : '');

/** The user's activities of a day, or all activities of an event, with the totals of travel and work. */
@screen('attivitaList')
export class Activities extends Screen<Shown> {
  /**
   * The day picker writes the chosen day here and then calls initialize, whose loader reads it.
   */
  private readonly day = new ShownDay();
  @state() private source!: Source<SavedActivity>;
  /**
   * Stays true until the configuration is loaded, and turns false only for an ATATT of 'N'.
   */
  @state() private canAdd = true;
  /** Minutes of travel and of work, once the list is loaded. */
  @state() private totals: readonly [travel: number, work: number] | undefined;

  override initialize(): void {
    const source = onePage([...activitiesOnServer, TODAY], async () => {
      const { event, onlyJobs = false } = this.params;
      // Both calls run side by side, but the records are read only after both have finished. If
      // either fails, the load ends here and the totals stay as they are.
      const [config] = await Promise.all([att_getCfgAttivita(db), att_aggiornaStatoAttivitaSosp(db)]);
      this.canAdd = config.ATATT !== 'N';
      const records = await (event ? att_getListaAttivitaPerEvento(db, event.id_eve!, onlyJobs) : att_getAttivitaGiorno(db, this.day.value));
      // A record without minutes counts as zero: 30, undefined and 15 give 45.
      const sum = (member: 'viaggio' | 'durata'): number => records.reduce((sum, record) => sum + (record[member] ?? 0), 0);
      // A slow load may finish after the user has moved to another day. By then this.source is a
      // newer object, so the old sums are dropped instead of standing under the wrong list. The
      // awaits above ensure that this.source has been set before the comparison.
      if (source === this.source) this.totals = [sum('viaggio'), sum('durata')];
      // The row looks up its causes in activity.config, so each record carries the configuration
      // along.
      return records.map((record) => ({ ...record, config }));
    });
    this.source = source;
    // Cleared at once, so that the sums of the former day don't stay visible during the load.
    this.totals = undefined;
  }

  protected override render(): TemplateResult {
    const { event, onlyJobs } = this.params;
    const [travel = 0, work = 0] = this.totals ?? [];
    // Gives blank text until the totals are known, since the zeros set as defaults above would
    // look like a real result.
    const total = (minutes: number): string => (this.totals ? hoursText(minutes) : '');
    return html`
      ${pageHead(text('mob.G_Attivita'), { about: onlyJobs ? text('mob.G_SuCommesse') : null })}
      ${event ? nothing : dayPeriod(this.day.value, (day) => { this.day.value = day; this.initialize(); })}
      <paged-list .source=${this.source} .key=${({ id_att_t }: SavedActivity) => id_att_t} .row=${this.row} .fetchLatestFn=${async () => {}}
        .above=${event ? eventHeading(event, [subject(event), `${text('mob.Att_TempoTot')} : ${total(travel + work)}`]) : undefined}
        .none=${empty(timerOutline, text('mob.G_NoData'))}></paged-list>
      <footer class="foot"><div class="totals">
        <div><span>${text('mob.Att_TotTempoViaggio')}</span>${amount(total(travel))}</div>
        <div><span>${text('mob.Att_TotTempoAttivita')}</span>${amount(total(work), '', 'total')}</div>
        ${this.canAdd ? newButton(text('mob.Att_Nuova'), this.add) : nothing}
      </div></footer>`;
  }

  /** In the list of an event the customer, the case and the event are those of the event. */
  private readonly row = (activity: SavedActivity): TemplateResult => {
    const { tp, rag_soc_1, num_pra_t, tito_pra_t, tito_eve, cod_imp, des_imp } = activity;
    const { cod_comm, des_comm_fase, cod_comm_art, des_comm_art, cod_comm_lav, des_comm_lav } = activity;
    const job = cod_comm ? [[cod_comm, des_comm_fase], [cod_comm_art, des_comm_art], [cod_comm_lav, des_comm_lav]] : [];
    const ofDay = !this.params.event;
    // Leaves out the whole line when all parts are missing, so that no icon stands alone.
    const line = (svg: string, ...parts: readonly (string | undefined)[]): Content => (parts.some(Boolean) ? html`${icon(svg)} ${parts.filter(Boolean).join(' ')}` : '');
    // True if a configured cause of one of these kinds applies to the type of the activity. This
    // decides which times are shown: travel needs 'VI' or 'KM', work needs 'LA'. Without a type
    // nothing matches, and both times are left out.
    const has = (...kinds: readonly string[]): boolean =>
      (activity.config.cau_rigo ?? []).some(({ tp_r, tp_att }) => tp_r && kinds.includes(tp_r) && tp && tp_att?.includes(tp));
    return listRow({
      ...(ofDay ? { ...(rag_soc_1 && { code: typeLine(activity) }), title: rag_soc_1 ?? typeLine(activity) } : { code: shortDate(activity.dt_ini), title: typeLine(activity) }),
      name: [rag_soc_1, activity.des_tp].filter(Boolean).join(', '),
      lines: [
        ofDay ? line(folderOpenOutline, num_pra_t, tito_pra_t) : '',
        ofDay ? line(calendarOutline, tito_eve) : '',
        line(cogOutline, cod_imp, des_imp),
        ...job.map((parts) => parts.filter(Boolean).join(' - ')),
      ],
      end: html`
        ${activity.is_sosp === 'S' ? runningBadge() : nothing}
        ${effort(has('VI', 'KM') ? hoursText(activity.viaggio) : undefined, has('LA') ? hoursText(activity.durata) : undefined)}`,
      // The record is passed with its configuration, as the loader has put them together.
      open: () => act(() => att_apriAttivita(db, activity)),
    });
  };

  /**
   * From a list of jobs only, the new activity starts without the event, even though the list
   * belongs to one.
   */
  private readonly add = (): Promise<void> => act(() => att_nuovaAttivita(db, this.params.onlyJobs ? undefined : this.params.event));
}
