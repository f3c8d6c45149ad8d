import {
  attachOutline, calendarOutline, checkmarkDoneOutline, cogOutline, earthOutline, mailOutline, peopleOutline, personOutline, readerOutline, timeOutline,
} from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { all_apriAllegato } from '#attachments/open.ts';
import { longMoment } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import type { PraticheNoteRow } from '#database/rows.ts';
import { act } from '#ui/act.ts';
import { badge, empty, icon, type Content } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import { isStep, type StepHistoryEntry } from '../../history.ts';

interface Entry {
  /** The number of a step, or an icon. */
  readonly mark: Content;
  readonly when: string;
  readonly who?: Content;
  readonly what: Content;
  readonly lines?: readonly (Content | undefined)[];
  readonly isPublic?: boolean;
  readonly end?: Content;
  readonly isCurrent?: boolean;
  readonly isUnsent?: boolean;
  /** Without this the entry is only read. */
  readonly open?: (() => unknown) | undefined;
  /** What opens, for screen readers. */
  readonly name?: string | null | undefined;
}

const moment = (time?: number | null): string => (time ? longMoment(time) : '');
const exactMoment = (time?: number | null): string => (time ? `${longMoment(time)}:${String(new Date(time).getSeconds()).padStart(2, '0')}` : '');

/** Something that happened in a case. */
const entry = ({ mark, when, who, what, lines = [], isPublic, end, isCurrent, isUnsent, open, name }: Entry): TemplateResult => html`
  <div class="row ${isCurrent ? 'now' : ''}">
    ${open ? html`<button type="button" class="row-open" aria-label=${name ?? ''} @click=${open}></button>` : nothing}
    <span class="row-kind">${mark}</span>
    <div class="row-text">
      <p class="row-line">${when} ${who && who !== nothing ? html`· ${who}` : nothing}</p>
      ${what}
      ${lines.map((line) => (line ? html`<p class="row-line">${line}</p>` : nothing))}
      ${isPublic ? badge('good', earthOutline, text('mob.Pra_NotaPubblica')) : nothing}
      ${isUnsent ? badge('wait', timeOutline, text('mob.Doc_Da_Inviare')) : nothing}
    </div>
    ${end ? html`<span class="row-line">${end}</span>` : nothing}
  </div>`;

const user = (name?: string | null): Content => (name ? html`${icon(personOutline)}${name}` : nothing);
const group = (name?: string | null): Content => (name ? html`${icon(peopleOutline)}${name}` : nothing);

type ChangeNote = (note: PraticheNoteRow) => unknown;

const noteEntry = (one: PraticheNoteRow, change: ChangeNote): TemplateResult => entry({
  mark: icon(readerOutline), when: exactMoment(one.data_ini), who: user(one.rag_soc_utente), what: html`<p style="white-space: pre-line">${one.note}</p>`, isPublic: one.pubblica === 'S',
  isUnsent: Boolean(one.tp_mod), open: () => change(one), name: one.note,
});

/** The notes of a step. */
export const noteTimeline = (notes: readonly PraticheNoteRow[], change: ChangeNote): TemplateResult => (notes.length === 0 ? empty(readerOutline, text('mob.G_NoData')) : html`
  <div class="timeline" id="idListaNotePra">${notes.map((one) => noteEntry(one, change))}</div>`);

const icons = { E: calendarOutline, F: attachOutline, M: mailOutline, A: cogOutline, N: readerOutline } as const;

/** The people of an entry: those of an event, or who has done a step. */
const people = ({ area, ute = [], grp = [], ute_ato, grp_ato }: StepHistoryEntry): Content =>
  (area === 'E' ? html`${ute.map(user)} ${grp.map(group)}` : ute_ato ? user(ute_ato) : group(grp_ato));

/** What a tap on an entry does. Without it the entry is only read. */
function opening(one: StepHistoryEntry, changeNote: (entry: StepHistoryEntry) => unknown): (() => unknown) | undefined {
  const { area, url, name = '', mime_type = '', mail_a } = one;
  if (area === 'N') return () => changeNote(one);
  if (area === 'M' && mail_a) return () => open('mailDetailPanel', one);
  if (area === 'F' && url) return () => act(() => all_apriAllegato(address.value + url, name, mime_type));
  return undefined;
}

export interface HistoryNotes {
  /** Those that the server doesn't have yet as they are. They come first, also in the place of older texts. */
  readonly unsent: readonly PraticheNoteRow[];
  readonly change: ChangeNote;
  readonly changeSent: (entry: StepHistoryEntry) => unknown;
}

/** The history of a case, with a heading where another part of the workflow begins. */
export function historyTimeline(entries: readonly StepHistoryEntry[], { unsent, change, changeSent }: HistoryNotes): TemplateResult {
  if (entries.length + unsent.length === 0) return empty(readerOutline, text('mob.G_NoData'));
  const latest = entries.find(({ area }) => !area || area === 'PR');
  const isOlder = ({ area, id_pas }: StepHistoryEntry): boolean => area === 'N' && unsent.some(({ id_pratica_note }) => id_pratica_note === id_pas);
  return html`
    <div class="timeline" id="passiPraticaList">
      ${unsent.map((one) => noteEntry(one, change))}
      ${entries.filter((one) => !isOlder(one)).map((one) => {
        const { area, desc, name, ute_ante } = one;
        if (area === 'DIV') return html`<h3 class="section">${[one.titolo, one.desc_wfl].filter(Boolean).join(' → ')}</h3>`;
        const step = isStep(area);
        return entry({
          mark: area === 'CH' ? icon(checkmarkDoneOutline) : step ? one.progre ?? '' : icon(icons[area]),
          when: moment(one.dt_ini), who: people(one), isCurrent: one === latest, isPublic: one.pub === 'S', end: one.ore ? `${one.ore} h` : nothing,
          what: step ? html`<h3 class="row-title">${desc}</h3>` : html`<p style="white-space: pre-line">${name ?? desc}</p>`,
          lines: [name && desc, step && ute_ante ? `${text('mob.Pra_AssegnataDa')} : ${ute_ante}` : ute_ante],
          open: opening(one, changeSent), name: name ?? desc,
        });
      })}
    </div>`;
}
