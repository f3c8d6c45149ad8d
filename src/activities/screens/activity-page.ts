/*
 * Shows one activity with the facts of its head and its rows, and lets the user add, change or end
 * rows. The activity is the parameter of the screen: load fetches it again through
 * att_refreshRigheAttivita, and every action goes through change, which hands the activity to a
 * callback. At each render runningRow tells whether the main button ends a row or adds one. That
 * button and the taps on rows meet in edit, which looks the row up by id before opening it. Both
 * tabs are drawn each time, and the field tab only marks one of them as shown.
 */
import { addOutline, documentTextOutline, listOutline, stopOutline, timerOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { plain } from '#base/amount.ts';
import { dateText, minutesOf, timeText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { pageHead } from '#ui/page-head.ts';
import { amount, empty, icon, listRow, value } from '#ui/pieces.ts';
import { refresher } from '#ui/refresher.ts';
import { screen } from '#ui/screen.ts';
import { ServerScreen } from '#ui/server-screen.ts';
import { att_actionSheetCauR, att_modificaAttivitaR, att_refreshRigheAttivita, type OpenActivity } from '../activities.ts';
import { hoursText, runningBadge, subjectIcon, typeLine } from '../parts/activity-icons.ts';
import type { ActivityRow } from '../records.ts';
import { endOf, isRunning } from '../rules/row.ts';
import { timeOn } from '../rules/times.ts';
import { isOwn, runningRow } from '../running.ts';
import { activitiesOnServer } from '../server.ts';

declare global {
  interface Elements { attivitaPanel: ActivityPage }
}

/** A code and its description. */
const coded = (...parts: readonly (string | undefined)[]): string => parts.filter(Boolean).join(' - ');

/** An activity with its rows. On phones its details are on a tab of their own. */
@screen('attivitaPanel')
export class ActivityPage extends ServerScreen<OpenActivity> {
  /**
   * The tables that this screen's data comes from. The list of activities gives the same ones to
   * its source.
   */
  protected override readonly tables = activitiesOnServer;
  protected override readonly load = (activity: OpenActivity): Promise<OpenActivity> => att_refreshRigheAttivita(db, activity);
  /**
   * Sets which part is marked with data-shown. The buttons that change it appear on phones only.
   */
  @state() private tab: 'rows' | 'head' = 'rows';

  protected override render(): TemplateResult {
    const { params: activity, tab } = this;
    // Draws a tab button. Its aria-pressed follows the field, so a tap redraws both buttons and
    // both parts.
    const button = (name: typeof tab, svg: string, word: string): TemplateResult =>
      html`<button type="button" class="tab phone-only" aria-pressed=${tab === name} @click=${() => { this.tab = name; }}>${icon(svg)}${word}</button>`;
    const running = runningRow();
    // The running row may belong to another activity. With row 7 of activity 3 running, the page
    // of activity 3 offers to close row 7, while the page of activity 4 offers a new row. With no
    // running row the id is undefined, which matches no activity that has an id.
    const runs = running?.id_att_t === activity.id_att_t;
    return html`
      ${pageHead(text('mob.Att_Attivita'), { about: dateText(activity.dt_ini) })}
      <div class="scroll" @touchstart=${refresher(this.reload)}>
        <header class="subject">
          ${activity.id_ele ? html`<span class="row-kind">${icon(...subjectIcon(activity))}</span>` : nothing}
          <h2><small>${typeLine(activity)}</small>${coded(activity.cod_ele, [activity.rag_soc_1, activity.rag_soc_2].filter(Boolean).join(' '))}</h2>
        </header>
        <div class="activity-head" ?data-shown=${tab === 'head'}>${this.details(activity)}</div>
        <div class="activity-rows" ?data-shown=${tab === 'rows'}><h3 class="section">${text('mob.Att_Righe')}</h3>${this.rows(activity)}</div>
      </div>
      <footer class="foot"><div class="tabs">
        ${button('rows', listOutline, text('mob.Att_Righe'))}${button('head', documentTextOutline, text('mob.Att_Testa'))}
        <span class="actions">
          <button type="button" class="btn main" id="attivitaInsRapido" @click=${() => (runs ? this.edit(running) : this.change((activity) => att_actionSheetCauR(db, activity)))}>
            ${icon(runs ? stopOutline : addOutline)}${text(runs ? 'mob.Att_Chiudi' : 'mob.Att_Nuova')}
          </button>
        </span>
      </div></footer>`;
  }

  private details(activity: OpenActivity): TemplateResult {
    const { cod_comm, des_comm, cod_comm_art, des_comm_art, cod_comm_fase, des_comm_fase, cod_comm_lav, des_comm_lav, pagam } = activity;
    // Each pair becomes one line, and pairs without code and description vanish. A code 'A1' with
    // the description 'Pump' gives 'A1 - Pump', and a code alone gives just 'A1', without the
    // dash.
    const job = [[cod_comm, des_comm], [cod_comm_art, des_comm_art], [cod_comm_fase, des_comm_fase], [cod_comm_lav, des_comm_lav]]
      .map((parts) => coded(...parts)).filter(Boolean);
    // Entries that are nothing are removed at the end, so that the length tells whether there is
    // anything to show.
    const facts = [
      job.length > 0 ? value(text('mob.Pra_Commessa'), html`${job.map((line) => html`<div>${line}</div>`)}`) : nothing,
      value(text('mob.Att_Causale'), activity.des_cau),
      value(text('mob.Att_Evento'), activity.tito_eve),
      value(text('mob.Att_Pratica'), coded(activity.num_pra_t, activity.tito_pra_t)),
      value(text('mob.Att_Bolla'), activity.des_bolla),
      value(text('mob.Att_Indennita'), activity.des_inde),
      value(text('mob.Att_Esito'), activity.des_esito),
      value(text('mob.Att_Pagamento'), pagam && text(pagam === 'S' ? 'mob.G_Yes' : 'mob.G_No')),
    ].filter((fact) => fact !== nothing);
    // On a phone this part fills a tab of its own, which would be blank without a message. On
    // wider screens the message is left out.
    if (facts.length === 0) return html`<div class="phone-only">${empty(documentTextOutline, text('mob.G_NoData'))}</div>`;
    return html`<dl class="values facts">${facts}</dl>`;
  }

  /** The rows, with the latest first. */
  private rows({ righe }: OpenActivity): TemplateResult {
    if (righe.length === 0) return empty(timerOutline, text('mob.G_NoData'));
    // toSorted returns a copy, so the rows inside the activity keep their order. A later start has
    // a larger dt_ini and therefore comes first.
    return html`${righe.toSorted((a, b) => b.dt_ini - a.dt_ini).map(this.row)}`;
  }

  /**
   * A row is marked as selected while it runs. It can be opened unless it is running for someone
   * else.
   */
  private readonly row = (row: ActivityRow): TemplateResult => {
    const { des_cau, sn_lib, dt_ini, tot_minuti, km, note } = row;
    const [runs, ended] = [isRunning(row), endOf(row)];
    // Without an end the text after the dash stays empty, so a row begun at 08:30 reads '08:30 -
    // '.
    const [start, end] = [timeText(minutesOf(dt_ini)), ended ? timeText(timeOn(dt_ini, ended)) : ''];
    // A row with sn_lib 'S' has no line with start and end, just its total minutes. Kilometres of
    // zero and an empty note leave their lines empty as well.
    return listRow({
      title: des_cau ?? '',
      name: [des_cau, start].join(' '),
      lines: [sn_lib === 'S' ? '' : `${start} - ${end}`, km ? `${plain(km)} km` : '', note ? html`<i>${note}</i>` : ''],
      end: html`${runs ? runningBadge() : nothing}${amount(hoursText(tot_minuti))}`,
      selected: runs,
      ...((!runs || isOwn(row)) && { open: () => this.edit(row) }), // whoever saved what a colleague is doing would end it
    });
  };

  /** Opens a row to be changed or ended. One that was started on another device may not be among the shown rows yet. */
  private readonly edit = (row: ActivityRow): Promise<void> => this.change((activity) =>
    att_modificaAttivitaR(activity, activity.righe.find(({ id_att_r }) => id_att_r === row.id_att_r) ?? row));
}
