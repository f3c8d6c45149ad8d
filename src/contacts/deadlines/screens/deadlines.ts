import { alertCircleOutline, timeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { pageHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import type { PagedList } from '#ui/paged-list.ts';
import { amount, badge, listRow, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { subjectHeading } from '../../parts/subject-heading.ts';
import '../../parts/subject-pages.ts';
import { idSca_loadScadenze, type StoredDeadline } from '../../stored-deadlines.ts';
import { datiSog } from '../../subject.ts';
import { idSca_avviaSyncMirataScad } from '../download.ts';
import { daysLate } from '../rules/days-late.ts';

declare global {
  interface Elements { idDeadLinesDetail: Deadlines; idDeadLines: PagedList<Entry> }
}

/** A deadline, or the sums of all. */
type Entry = StoredDeadline | { readonly id: 'sums'; readonly sums: readonly StoredDeadline[] };

const labels = { TT: 'mob.DL_TotaleScad', SZ: 'mob.DL_Residuo', RB: 'mob.DL_DiCuiRiba', ST: 'mob.DL_Scaduto', DS: 'mob.DL_DaScadere' } as const;

/** What the current customer has still to pay. */
@screen('idDeadLinesDetail')
export class Deadlines extends Screen {
  private readonly customer = datiSog.value!;
  /** The figures of several currencies line up. */
  @state() private unit = '0';
  private readonly source = {
    tables: ['scadenze'],
    page: async (offset: number, limit: number): Promise<Entry[]> => (await this.entries()).slice(offset, offset + limit),
  };

  private async entries(): Promise<Entry[]> {
    const { id_sogg, id_az_mrv } = this.customer;
    const all = await idSca_loadScadenze(db, id_sogg!, id_az_mrv!);
    this.unit = all.some(({ div }) => div) ? '2.25rem' : '0';
    const isSum = ({ tt, msg }: StoredDeadline): boolean => tt !== 'N' && msg === 'a';
    const sums = all.filter(isSum);
    return [...(sums.length > 0 ? [{ id: 'sums', sums } as const] : []), ...all.filter((deadline) => !isSum(deadline))];
  }

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.DL_Title'), { ids: { title: 'idDeadLineDetailTitolo' } })}
      <div id="idDeadLineDetailSottotitolo">${subjectHeading(this.customer)}</div>
      <paged-list id="idDeadLines" style="--unit: ${this.unit}" .source=${this.source} .row=${this.row}
        .fetchLatestFn=${this.fetchLatest}></paged-list>
      <ion-footer><ion-toolbar><subject-pages page="Scad"></subject-pages></ion-toolbar></ion-footer>`;
  }

  private readonly fetchLatest = (): Promise<void> => idSca_avviaSyncMirataScad(db, [this.customer.id_sogg!]);

  private readonly row = (entry: Entry): TemplateResult => ('sums' in entry ? sums(entry.sums) : deadline(entry));
}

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
  const [isOpen, days] = [Boolean(imr) && imr !== '0,00', daysLate(dts, new Date())];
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
