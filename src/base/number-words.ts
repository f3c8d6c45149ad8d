// Amounts in Italian words, as contracts print them.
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
