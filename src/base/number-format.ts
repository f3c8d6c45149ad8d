// Amounts for contracts: with chosen separators, and in Italian words.
import { big, halvesUp } from './amount.ts';

/** An amount with at least these decimals. Further decimals stay unless `round` is set; then a text that is no number counts as 0, too. */
export function idControll_number_format(value: number | string, decimals = 2, point = ',', thousands = '.', round = false): string {
  const typed = String(value);
  const missing = decimals - (/\.(\d*)\D*$/.exec(typed)?.[1]!.length ?? 0);
  const padded = typed + (missing > 0 ? (typed.includes('.') ? '' : '.') + '0'.repeat(missing) : '');
  const text = padded.replace(/[^\d.-]/g, '');
  const amount = round ? halvesUp(big(Number.isFinite(Number(text)) ? text : 0), decimals) : text;
  const [whole, rest] = amount.split('.') as [string, string?];
  return [whole.replace(/\B(?=(\d{3})+$)/g, thousands), ...(rest === undefined ? [] : [rest])].join(point);
}

const ONES = ['', 'uno', 'due', 'tre', 'quattro', 'cinque', 'sei', 'sette', 'otto', 'nove', 'dieci', 'undici', 'dodici', 'tredici', 'quattordici',
  'quindici', 'sedici', 'diciassette', 'diciotto', 'diciannove'];
const TENS = ['', '', 'venti', 'trenta', 'quaranta', 'cinquanta', 'sessanta', 'settanta', 'ottanta', 'novanta'];

function upTo99(number: number): string {
  if (number < 20) return ONES[number]!;
  const [tens, ones] = [TENS[Math.floor(number / 10)]!, number % 10];
  return (ones === 1 || ones === 8 ? tens.slice(0, -1) : tens) + ONES[ones]!;
}

/** Puts into words how many times a unit fits into a number, followed by the rest: "duecento uno", "mille uno". */
function inUnits(number: number, unit: number, one: string, many: string, below: (number: number) => string): string {
  const count = Math.floor(number / unit);
  const words = count === 0 ? '' : count === 1 ? `${one} ` : `${below(count)}${many} `;
  return words + below(number % unit);
}
const upTo999 = (number: number): string => inUnits(number, 100, 'cento', 'cento', upTo99);
const upTo999999 = (number: number): string => inUnits(number, 1000, 'mille', 'mila', upTo999);

export const Number2Words = {
  /** An amount with two decimals in Italian words, with the cents in digits: 2021.50 is "duemila ventuno/50". */
  convert(amount: string): string {
    const whole = Number.parseInt(amount, 10) || 0;
    const cents = amount.indexOf('.') > 0 ? amount.slice(amount.indexOf('.') + 1) : '0';
    const words = whole === 100 ? 'cento' : inUnits(whole, 1_000_000, 'un milione', 'milioni', upTo999999);
    return `${words}/${cents.padStart(2, '0')}`;
  },
};
