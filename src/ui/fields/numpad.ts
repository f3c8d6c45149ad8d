// Decides how a key of the numeric keypad changes the text.
import { big } from '#base/amount.ts';

/** The kind of keypad: for a plain number, a signed one, a time of day or a telephone number. */
export type Tipo = '' | 'SCO' | 'TIME' | 'TEL';

const isNumber = (text: string): boolean => !Number.isNaN(Number(text));

/** The text with the new key, before it is checked. */
function proposal(text: string, key: string, tipo: Tipo): string {
  switch (key) {
    case '-1': case '+1': return big(isNumber(text) ? text : 0).plus(Number(key)).toFixed();
    case '.': return text.includes('.') ? text : `${text || '0'}.`;
    case ' ': return text && `${text} `;
    case ':': return text === '' ? '00:' : text.includes(':') || text.length > 2 ? text : `${text}:`;
    case '+/-': return text && (text.startsWith('-') ? text.slice(1) : `-${text}`);
    case 'cancel': {
      const rest = text.slice(0, -1);
      return tipo === 'TIME' || tipo === 'TEL' || isNumber(rest) ? rest : '';
    }
    case 'clear': return '';
    default: return tipo === 'TIME' && text === '00:00' ? key : text + key;
  }
}

/** The text as the user sees it. A number has a comma, although its key is called ".". An amount may have one already: "1.234,50". */
export const shownText = (text: string, tipo: Tipo): string => ((tipo === '' || tipo === 'SCO') && !text.includes(',') ? text.replace('.', ',') : text);

/** The text after a key, or undefined if the key changes nothing. If a key makes it too long, the text stays as it is. */
export function pressed(text: string, key: string, tipo: Tipo): string | undefined {
  const next = proposal(text, key, tipo);
  if (next === text) return undefined;
  if (next.length >= 15 && next.length > text.length) return text;
  if (tipo !== 'TIME') return next;
  const full = next.includes(':') ? 5 : 4;
  return next.length > full ? text.slice(0, full) : next.length === full ? checkOra(next) : next;
}

/** A time in the form hh:mm. One that doesn't exist becomes 00:00. */
export function checkOra(text: string): string {
  const [hours = '', minutes = ''] = text.includes(':') ? text.split(':') : [text.slice(0, -2), text.slice(-2)];
  if (Number(hours) > 24 || Number(minutes) > 59 || (Number(hours) === 24 && Number(minutes) > 0)) return '00:00';
  return `${hours.padStart(2, '0')}:${minutes.padStart(2, '0')}`;
}
