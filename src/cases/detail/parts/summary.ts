import {
  alertCircleOutline, barcodeOutline, calendarOutline, checkmarkDoneOutline, cloudUploadOutline, createOutline, eyeOutline, flagOutline, layersOutline, locationOutline,
  peopleOutline, personOutline, pricetagOutline, storefrontOutline, timeOutline,
} from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { date2Language, momentText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { Settings } from '#core/setting-codes.ts';
import { badge, fold, icon, iconButton, value, type Content } from '#ui/pieces.ts';
import { namesIn, type CaseListRow } from '../../case.ts';
import { classLabel } from '../../edit/rules/draft.ts';
import { caseDate, caseTown, isLate } from '../../list/rules/row.ts';
import { priorityBadge, unreadBadge } from '../../parts/case-states.ts';
import type { Attributes } from '../online.ts';

interface Around {
  /** The settings of the case's company. */
  readonly settings: Settings;
  readonly attributes: readonly Attributes[];
  readonly edit?: (() => void) | undefined;
}

/** The head of a case: its state, what it is about, and whom it concerns. With `edit` it can be changed. */
export function caseSummary(head: CaseListRow, { settings, attributes, edit }: Around): TemplateResult {
  const { numero, titolo_wf_r, titolo, descrizione, stato, esito, last_update, id_pratica_t, modifiche, letta } = head;
  const [date, late] = [caseDate(head, settings.PRDTS ?? ''), isLate(head, settings.PRDTS ?? '')];
  const updated = last_update ?? Date.now();
  return html`
    <div class="states">
      ${priorityBadge(head.priorita)} ${letta === 0 ? unreadBadge() : nothing}
      <span>${date2Language(updated)} (${momentText(updated)})</span>
      ${id_pratica_t < 0 ? badge('wait', timeOutline, text('mob.Pra_PraticaNonSync')) : modifiche ? badge('wait', cloudUploadOutline, text('mob.Pra_ModificheNonSync')) : nothing}
      ${stato === 'C' ? badge('plain', checkmarkDoneOutline, [text('mob.Pra_Chiusa'), esito].filter(Boolean).join(' ')) : nothing}
    </div>
    <header class="subject">
      <h2>
        <small>${id_pratica_t < 0 ? nothing : numero} <b>${titolo_wf_r}</b> <span class=${late ? 'late' : ''}>${late ? icon(alertCircleOutline) : nothing} ${date}</span></small>
        ${titolo}
      </h2>
      ${edit ? iconButton(createOutline, text('mob.Pra_ModificaPratica'), edit, '') : nothing}
    </header>
    ${descrizione && settings.DEPRA === 'S' ? html`<p class="story">${descrizione}</p>` : nothing}
    <div class="columns">
      <section><dl class="values card marked">${values(head, settings)}</dl></section>
      <section><div class="card">
        ${attributes.filter(({ groups }) => groups.length > 0).map(({ heading, groups }) =>
          fold(text(heading), html`<dl class="values">${groups.map(({ title, values }) => value(title, lines(values)))}</dl>`, true))}
      </div></section>
    </div>`;
}

const people = (svg: string, column: string | null): Content[] => namesIn(column).map((name) => html`${icon(svg)} ${name}`);
const lines = (texts: readonly Content[]): Content => html`${texts.map((line, i) => html`${i > 0 ? html`<br />` : nothing}${line}`)}`;

function values(head: CaseListRow, settings: Settings): (TemplateResult | typeof nothing)[] {
  const { dt_nome, cls1, cls2, rag_soc, riferimento, id_prospect, indirizzo, matricola, priorita } = head;
  const calm = { 1: text('mob.Pra_PrioritaBassa'), 2: text('mob.Pra_PrioritaMedia') }[priorita ?? ''];
  return ([
    [calendarOutline, text('mob.Pra_Apertura'), [dt_nome]],
    [pricetagOutline, classLabel(1, settings), [cls1]],
    [pricetagOutline, classLabel(2, settings), [cls2]],
    [storefrontOutline, text(id_prospect ? 'mob.Pra_Prospect' : 'mob.Pra_Soggetto'), [rag_soc && html`<b>${rag_soc}</b>`, riferimento === rag_soc ? null : riferimento]],
    [locationOutline, text('mob.Pra_Indirizzo'), [indirizzo, caseTown(head)]],
    [barcodeOutline, text('mob.Pra_MatricolaSigla'), [matricola && `${text('mob.Pra_MatricolaSigla')} : ${matricola}`]],
    [flagOutline, text('mob.Pra_Priorita'), [calm]],
    [personOutline, text('mob.Pra_Contatti'), namesIn(head.des_contatti)],
    [eyeOutline, text('mob.Pra_Visibilita'), [...people(personOutline, head.des_utenti), ...people(peopleOutline, head.des_gruppi)]],
    [layersOutline, text('mob.Pra_Divisione'), [head.des_divisione]],
  ] as const).map(([svg, label, content]) => {
    const given = content.filter((line): line is Content => Boolean(line));
    return given.length === 0 ? nothing : html`<div class="value"><dt>${icon(svg)}${label}</dt><dd>${lines(given)}</dd></div>`;
  });
}
