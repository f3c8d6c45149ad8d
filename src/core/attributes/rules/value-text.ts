import { dateText, dayFromServer, minutesOf, timeText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { AttributeValue } from '../attribute.ts';

/** A value as the user reads it: its description or, without one, its code. The code of a day or a time is in milliseconds. */
export function valueText(kind: string, { codice, descrizione }: AttributeValue): string {
  if (descrizione) return descrizione;
  if ((codice ?? '') === '') return '';
  switch (kind) {
    case 'D': return dateText(dayFromServer(Number(codice)), '-');
    case 'H': return timeText(minutesOf(Number(codice)));
    case 'B': return text(codice === 'S' ? 'mob.G_Yes' : 'mob.G_No');
    case 'N': case 'M': case 'I': return String(codice).replace('.', ',');
    default: return String(codice);
  }
}
