import { businessOutline, carOutline, constructOutline, removeCircleOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { classMap } from 'lit/directives/class-map.js';
import { styleMap } from 'lit/directives/style-map.js';
import { colourOf } from '#base/colour.ts';
import { timeText } from '#base/dates.ts';
import { hold } from '#ui/hold.ts';
import { icon, listRow, type Content } from '#ui/pieces.ts';
import '../planning.css';
import type { PlanningEventItem } from '../records.ts';
import { whenOn } from '../rules/days.ts';

interface Look {
  /** Where the event is on the hour grid, as values of CSS. There the times of travel and work have no room. */
  readonly place?: Readonly<Record<string, string>>;
  readonly open?: (() => void) | undefined;
  readonly held?: (event: PointerEvent) => void;
}

/** An event of the calendar on a day. */
export function eventRow(event: PlanningEventItem, day: number, { place, open, held }: Look): TemplateResult {
  const { ecc, altraAz, descriz, des_cau, stato, viaggio, durata, colore } = event;
  const [isException, isOther] = [ecc === 'S', altraAz === 'S'];
  const effort = (svg: string, minutes?: number): Content => (minutes ? html`<span>${icon(svg)}${timeText(minutes)}</span>` : nothing);
  return html`
    <div class=${classMap({ event: true, absent: isException, other: !isException && isOther })} style=${styleMap({ '--colour': colourOf(colore), ...place })}
      @pointerdown=${held ? (touch: PointerEvent) => hold(touch, () => held(touch)) : nothing}>
      ${listRow({
        code: html`${isException ? icon(removeCircleOutline) : isOther ? icon(businessOutline) : nothing}${whenOn(event, day)}`,
        title: descriz ?? des_cau ?? '',
        name: descriz || des_cau || whenOn(event, day),
        lines: (viaggio || durata) && !place ? [html`<span class="effort">${effort(carOutline, viaggio)}${effort(constructOutline, durata)}</span>`] : [],
        end: stato ? html`<span class="badge">${stato}</span>` : nothing,
        ...(open && !isException && { open }),
      })}
    </div>`;
}
