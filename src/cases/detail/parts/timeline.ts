import {
  attachOutline, calendarOutline, checkmarkDoneOutline, cogOutline, earthOutline, mailOutline, peopleOutline, personOutline, readerOutline,
} from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { dateText, minutesOf, timeText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { badge, empty, icon, type Content } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import type { StepHistoryEntry } from '../online.ts';

interface Entry {
  /** The number of a step, or an icon. */
  readonly mark: Content;
  readonly time?: number | null | undefined;
  readonly who?: Content;
  readonly what: Content;
  readonly lines?: readonly (Content | undefined)[];
  readonly isPublic?: boolean;
  readonly end?: Content;
  readonly isCurrent?: boolean;
  /** Without this the entry is only read. */
  readonly open?: (() => unknown) | undefined;
}

const moment = (time: number): string => `${dateText(time)} ${timeText(minutesOf(time))}`;

/** Something that happened in a case. */
const entry = ({ mark, time, who, what, lines = [], isPublic, end, isCurrent, open }: Entry): TemplateResult => html`
  <div class="row ${isCurrent ? 'now' : ''}">
    ${open ? html`<button type="button" class="row-open" aria-label=${text('mob.Pra_ModNotaPra')} @click=${open}></button>` : nothing}
    <span class="row-kind">${mark}</span>
    <div class="row-text">
      <p class="row-line">${time ? moment(time) : nothing} ${who}</p>
      ${what}
      ${lines.map((line) => (line ? html`<p class="row-line">${line}</p>` : nothing))}
      ${isPublic ? badge('good', earthOutline, text('mob.Pra_NotaPubblica')) : nothing}
    </div>
    ${end ? html`<span class="row-line">${end}</span>` : nothing}
  </div>`;

const user = (name?: string | null): Content => (name ? html`${icon(personOutline)}${name}` : nothing);
const group = (name?: string | null): Content => (name ? html`${icon(peopleOutline)}${name}` : nothing);

/** The notes of a step. */
export const noteTimeline = (notes: readonly PraticheNoteRow[], change: (note: PraticheNoteRow) => unknown): TemplateResult => (notes.length === 0 ? empty(readerOutline, text('mob.G_NoData')) : html`
  <div class="timeline" id="idListaNotePra">
    ${notes.map((one) => entry({
      mark: icon(readerOutline), time: one.data_ini, who: user(one.rag_soc_utente), what: html`<p>${one.note}</p>`, isPublic: one.pubblica === 'S', open: () => change(one),
    }))}
  </div>`);

const icons = { E: calendarOutline, F: attachOutline, M: mailOutline, A: cogOutline, N: readerOutline } as const;

/** The people of an entry: those of an event, or who has done a step. */
const people = ({ area, ute = [], grp = [], ute_ato, grp_ato }: StepHistoryEntry): Content =>
  (area === 'E' ? html`${ute.map(user)} ${grp.map(group)}` : ute_ato ? user(ute_ato) : group(grp_ato));

/** The history of a case, with a heading where another part of the workflow begins. A note is changed by its id on the server, and a mail can be read. */
export function historyTimeline(entries: readonly StepHistoryEntry[], change: (note: number) => unknown): TemplateResult {
  const latest = entries.find(({ area }) => !area || area === 'PR');
  return html`
    <div class="timeline" id="passiPraticaList">
      ${entries.map((one) => {
        const { area, desc, name, ute_ante, id_pas } = one;
        if (area === 'DIV') return html`<h3 class="section">${[one.titolo, one.desc_wfl].filter(Boolean).join(' → ')}</h3>`;
        const isStep = !area || area === 'PR' || area === 'CH';
        return entry({
          mark: area === 'CH' ? icon(checkmarkDoneOutline) : isStep ? one.progre ?? '' : icon(icons[area]),
          time: one.dt_ini, who: people(one), isCurrent: one === latest, isPublic: one.pub === 'S', end: one.ore ? `${one.ore} h` : nothing,
          what: isStep ? html`<h3 class="row-title">${desc}</h3>` : html`<p style="white-space: pre-line">${name ?? desc}</p>`,
          lines: [name && desc, isStep && ute_ante ? `${text('mob.Pra_AssegnataDa')} : ${ute_ante}` : ute_ante],
          open: area === 'N' && id_pas ? () => change(id_pas) : area === 'M' && one.mail_a ? () => open('mailDetailPanel', one) : undefined,
        });
      })}
    </div>`;
}
