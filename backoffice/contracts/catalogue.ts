// The quotas of two hotels: suites in a week of the year. Each has an owner, or is for sale.
import type { Size } from '../call.ts';
import { person } from '../contacts/people.ts';
import { DAY } from '../days.ts';
import { Random } from '../random.ts';

const suites = { small: 160, large: 40_000 };

/** The number of suites in a room: one for each week of the year. */
const WEEKS = 52;

/** A few suites have their second period twice, as if two people had entered it. The first one of them is for sale. */
const isListedTwice = (number: number): boolean => number % 100 === 14;

const buildings = [['S1', 'Torre', 0.5], ['S2', 'Corte', 0.57], ['S3', 'Lago', 0.6]] as const;
const types = [['T1', 'Monolocale', 2], ['T2', 'Bilocale', 4], ['T3', 'Trilocale', 6]] as const;
const hotels = [['H1', 'Alfa'], ['H2', 'Beta']] as const;

/** What can be done with a quota, and how often each kind occurs. */
const kinds = [
  ...Array.from({ length: 5 }, () => 'new'), 'resold', 'deeded', ...Array.from({ length: 4 }, () => 'owned'), 'cancelled',
] as const;

/** The customers that own quotas. */
const owners = Array.from({ length: 30 }, (_, i) => 101 + i);

/** The id of the first suite. Each suite in a week of the year is an article. */
const FIRST = 9001;

/** What a suite is: its code and name, its classes and its beds. */
function describe(number: number) {
  const random = new Random('suite', number);
  const [hotel, building, type] = [hotels[number % 2]!, random.of(buildings), random.of(types)];
  const room = 10 + Math.floor(number / WEEKS);
  const week = number % 26 * 2 + Math.floor(number / 26) % 2;
  return {
    week, beds: type[2], code: `${hotel[0]}.${room}.${String.fromCharCode(65 + Math.floor(week / 2))}${1 + week % 2}`, name: `Suite ${room} ${building[1]}`,
    classes: { PROD: building, TIPO: type, HOTEL: hotel },
  };
}

/** The suites as ordinary articles. */
export const suiteIds = (size: Size): string[] => Array.from({ length: suites[size] }, (_, number) => String(FIRST + number));
export const suiteWith = (id: string): ReturnType<typeof describe> => describe(Number(id) - FIRST);
/** The classes of suites. The other companies have none with these codes. */
export const suiteClasses = ['PROD', 'TIPO', 'HOTEL'] as const;

/** A suite in a week, in this year and in the next one. */
function suite(number: number): object[] {
  const random = new Random('quota', number);
  const { week, beds, code, name, classes } = describe(number);
  const kind = random.of(kinds);
  const price = 6000 + random.below(160) * 50;
  const owned = kind === 'new' ? { it: 0, sf: 0, pp: 0, suf: 0, dts: 0, cst: 0 } : {
    it: random.of(owners), sf: random.of(owners), pp: random.of(owners), suf: `C-${number}`, dts: Date.UTC(2019, random.below(12), 1 + random.below(28)),
    m: price * 0.9, ict: price * 0.9, impct: price, impctn: price * 0.95, ctpag: 'S', cst: 'ATT',
  };
  const offered = kind === 'new' ? { di: 1 } : kind === 'resold' ? { di: 1, rn: 1, pr: price - 500 } : kind === 'deeded' ? { di: 1, rr: 1, r: 1, pr: price - 300 } : { di: 0 };
  const quota = {
    ir: String(FIRST + number), ...owned, ...offered, pi: price, pa: 250 + beds * 25, mi: 12.5, no: `XX${random.of(['24', '12', '36'])}`, im: price * 0.8,
    ann: kind === 'cancelled' ? 'S' : 'N', ntl: random.below(3) ? '' : 'vista mare',
  };
  const first = { cdd: 'HV3', ca: `${code};${name}`, cs: suiteClasses.map((ct) => ({ c: classes[ct][0], d: classes[ct][1], ct })), ml: beds, ua: 'PL' };
  const year = new Date().getFullYear();
  return [year, year + 1, ...(isListedTwice(number) ? [year + 1] : [])].map((year, i) => {
    const from = new Date(year, 0, 1 + week * 7).getTime();
    return { ...quota, ...(i === 0 ? first : {}), ip: `${from};${from + 7 * DAY}` };
  });
}

const terms = [['R3', [30, 30, 40]], ['CONT', [100]]].flatMap(([cp, weights]) => (weights as number[]).map((pis, i) => ({
  cp, pr: i + 1, ctp: 'BN', tds: 0, gm: 0, sas: 'N', sab: 'N', svi: 'N', cca: '', cct: '', ngs: cp === 'CONT' ? 0 : 30, pis, dtp: 'Bonifico',
})));

/** The catalogues: the whole one, one that says that it contains changes only, and one without the first room of each hotel. */
export const catalogue = (size: Size, kind: 'holval' | 'changes' | 'smaller' = 'holval'): object => ({
  conthv: [
    { cchlv: kind !== 'changes', paga_scad: terms, pesi: buildings.map(([cs, , pm]) => ({ cs, pm })) },
    ...Array.from({ length: suites[size] }, (_, number) => suite(number)).slice(kind === 'smaller' ? WEEKS : 0).flat(),
  ],
});

export const names = (): object => ({
  conthv: owners.map((i) => {
    const { fn, ln } = person({ uuid: '', company: 3, size: 'small' }, 'S', String(i))!;
    return { i: String(i), r: [fn, ln].join(' ').trim().toUpperCase() };
  }),
});
