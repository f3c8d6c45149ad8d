import { chevronBackOutline, chevronDownOutline, chevronForwardOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { dateText, daysAfter, weekdayNames } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import '#ui/fields/date-field.ts';
import { icon, iconButton, type Content } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';
import '../activities.css';

/** The name of a day of the week. */
export const weekdayName = (time: number): string => weekdayNames('long')[(new Date(time).getDay() + 6) % 7]!;

/** What is shown, with buttons that go back and on. */
export const period = (shown: Content, [before, after]: readonly [string, string], turn: (by: -1 | 1) => void): TemplateResult => html`
  <div class="tools period">
    ${iconButton(chevronBackOutline, before, () => turn(-1), '')}
    ${shown}
    ${iconButton(chevronForwardOutline, after, () => turn(1), '')}
  </div>`;

/** The shown day. A tap on it opens a calendar. */
export function dayPeriod(day: number, show: (day: number) => void): TemplateResult {
  const pick = async ({ currentTarget }: Event): Promise<void> => {
    const chosen = await open('datePicker', { anchor: currentTarget as Element, label: text('mob.Att_Data'), value: day });
    if (chosen) show(chosen);
  };
  return period(html`<button type="button" @click=${pick}>${weekdayName(day)} ${dateText(day)} ${icon(chevronDownOutline)}</button>`,
    [text('mob.G_PreviousDay'), text('mob.G_NextDay')], (by) => show(daysAfter(day, by)));
}
