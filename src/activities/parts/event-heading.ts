import { html, type TemplateResult } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { colourOf } from '#base/colour.ts';
import { dayOf, lastDayOf, minutesOf, shortDate, timeText } from '#base/dates.ts';
import { listRow, type Content } from '#ui/pieces.ts';
import '../activities.css';
import type { ActivityEvent } from '../records.ts';
import { weekdayName } from './period.ts';

/** martedì 22/12/26 */
const dayName = (time: number): string => `${weekdayName(time)} ${shortDate(time)}`;

/** A day and a time of day: martedì 22/12/26 10:00 */
export const momentName = (time: number): string => `${dayName(time)} ${timeText(minutesOf(time))}`;

/** When an event is: on one line, or on two if it ends on another day. */
function eventTime({ desOra, dtIni, dtFin }: ActivityEvent): Content {
  if (desOra) return `${[...new Set([dtIni, lastDayOf(dtIni, dtFin)].map(dayName))].join(' - ')} ${desOra}`;
  if (!dtFin) return momentName(dtIni);
  return dayOf(dtIni) === dayOf(dtFin) ? `${momentName(dtIni)} - ${timeText(minutesOf(dtFin))}` : html`${momentName(dtIni)} -<br />${momentName(dtFin)}`;
}

/** Stands above what belongs to an event: its time, title and state. */
export const eventHeading = (event: ActivityEvent, lines: readonly Content[] = []): TemplateResult => html`
  <div class="event read" style=${styleMap({ '--colour': colourOf(event.colore) })}>
    ${listRow({ code: eventTime(event), title: html`<b>${event.titolo}</b>`, lines, end: event.pianif ? html`<span class="badge">${event.pianif}</span>` : '' })}
  </div>`;
