import { alertCircleOutline, timeOutline, walletOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { lastMomentOf } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { today } from '#base/today.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { amount, badge, empty, listRow, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { subjectHeading } from '../../parts/subject-heading.ts';
import '../../parts/subject-pages.ts';
import { idSca_loadScadenze, type StoredDeadline } from '../../stored-deadlines.ts';
import type { SubjectData } from '../../subject.ts';
import { syncedAt } from '../../synced.ts';
import { idSca_avviaSyncMirataScad } from '../download.ts';
import { daysLate } from '../rules/days-late.ts';

declare global {
  interface Elements { idDeadLinesDetail: Deadlines; idDeadLines: PagedList<StoredDeadline> }
}

const labels = { TT: 'mob.DL_TotaleScad', SZ: 'mob.DL_Residuo', RB: 'mob.DL_DiCuiRiba', ST: 'mob.DL_Scaduto', DS: 'mob.DL_DaScadere' } as const;

/** The open payments of a customer. */
@screen('idDeadLinesDetail')
export class Deadlines extends Screen<SubjectData> {
  @state() private sums: readonly StoredDeadline[] = [];
  /** Whether the deadlines were ever downloaded. If not, the customer may well have some. */
  @state() private known = false;
  /** The width of the currencies, so that the figures line up. */
  @state() private unit = '0';
  private readonly source: Source<StoredDeadline> = {
    tables: ['scadenze', 'object_sincro'],
    page: async (offset, limit) => {
      const { id_sogg, id_az_mrv } = this.params;
      const all = await idSca_loadScadenze(db, id_sogg!, id_az_mrv!);
      this.sums = all.filter(isSum);
      this.known = all.length > 0 || await syncedAt(db, this.params, '_SURF') > 0;
      this.unit = all.some(({ div }) => div) ? '2.25rem' : '0';
      return all.filter((deadline) => !isSum(deadline)).slice(offset, offset + limit);
    },
  };

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.DL_Title'), { ids: { title: 'idDeadLineDetailTitolo' } })}
      <div id="idDeadLineDetailSottotitolo">${subjectHeading(this.params)}</div>
      <paged-list id="idDeadLines" still style="--unit: ${this.unit}" .source=${this.source} .row=${deadline} .fetchLatestFn=${this.fetchLatest}
        .above=${this.sums.length > 0 ? sums(this.sums) : undefined} .none=${this.known ? undefined : this.unknown()}></paged-list>
      <footer class="foot"><subject-pages page="Scad" .subject=${this.params}></subject-pages></footer>`;
  }

  private readonly fetchLatest = (): Promise<void> => idSca_avviaSyncMirataScad(db, [this.params.id_sogg!]);

  private unknown(): TemplateResult {
    return empty(walletOutline, text('mob.G_SincMai'), '', html`
      <button type="button" class="btn main" @click=${() => act(this.fetchLatest)}>${text('mob.G_SyncScadenze')}</button>`);
  }
}

const isSum = ({ tt, msg }: StoredDeadline): boolean => tt !== 'N' && msg === 'a';

/** One value for each kind of sum, with an amount in each currency. */
function sums(all: readonly StoredDeadline[]): TemplateResult {
  const kinds = [...new Set(all.map(({ tt }) => tt))];
  return html`
    <dl class="values facts">
      ${kinds.map((kind) => value(kind! in labels ? text(labels[kind as keyof typeof labels]) : '',
        html`${all.filter(({ tt }) => tt === kind).map((sum) => html`<div>${amount(sum.imr ?? '', currency(sum), kind === 'ST' ? 'below' : '')}</div>`)}`))}
    </dl>`;
}

/** "FT 417 of 22/12/2026" */
const dated = (day: string | null, ...what: readonly (string | null)[]): string =>
  [...what, ...(day ? [text('mob.DL_Of'), day] : [])].filter(Boolean).join(' ');

const currency = ({ div }: StoredDeadline): string => div || '€';

function deadline(row: StoredDeadline): TemplateResult {
  const { codp, dts, desp, cau, ndoc, dtd, iss, imr, soll, gr, sca_bloc, msg } = row;
  if (msg !== 'a') return listRow({ title: text('mob.DL_NotAuthorized') });
  const [isOpen, days] = [Boolean(imr) && imr !== '0,00', daysLate(dts, new Date(lastMomentOf(today.value)))];
  const isPartlyPaid = isOpen && iss !== imr;
  const isLate = isOpen && days > 0;
  const reminders = soll && soll !== '0' ? `${soll} ${text('mob.DL_Reminders')}, ` : '';
  const late = `${reminders}${days} ${text(Math.abs(days) === 1 ? 'mob.DL_Day' : 'mob.DL_Days')}`;
  return listRow({
    code: dated(dtd, cau, ndoc),
    title: dated(dts, codp),
    lines: [desp ?? '', isPartlyPaid ? `(${iss} ${currency(row)})` : '', sca_bloc === 'N' ? `(${text('mob.DL_ScadenzaNonBloccante')})` : ''],
    end: html`
      ${days !== 0 && (isLate || isPartlyPaid || reminders || gr) ? badge(isLate ? 'bad' : 'plain', isLate ? alertCircleOutline : timeOutline, late) : nothing}
      ${amount((isOpen ? imr : iss) ?? '', currency(row), isLate ? 'below' : '')}`,
  });
}
