// The people of the demo companies: customers and suppliers (S), prospects (P), users (U) and contact persons (C).
import { perDevice, type Who } from '../call.ts';
import { Random } from '../random.ts';
import { oddCustomers } from './odd.ts';

export type Kind = 'S' | 'P' | 'U' | 'C';

type Fields = Readonly<Record<string, unknown>>;

/** The changes to a person since the demo began. */
interface Change {
  readonly fields?: Fields;
  readonly terms?: Fields;
  readonly gone?: true;
  /** The customer that a prospect has become. */
  readonly customer?: string;
}

const changes = perDevice(() => new Map<string, Change & { readonly time: number }>());
const keyOf = ({ company }: Who, kind: Kind, id: string): string => `${company}/${kind}/${id}`;

/** Changes or adds a person: `change(who, 'S', '104', { terms: { blocco: 'S' } })`. Other devices don't see the change. */
export function change(who: Who, kind: Kind, id: string, next: Change): void {
  const all = changes(who.uuid);
  const before = all.get(keyOf(who, kind, id));
  all.set(keyOf(who, kind, id), { ...before, ...next, fields: { ...before?.fields, ...next.fields }, time: Date.now() });
}

export const changeOf = (who: Who, kind: Kind, id: string) => changes(who.uuid).get(keyOf(who, kind, id));

/** All changes of one kind of people, by their ids. */
function changesOf(who: Who, kind: Kind) {
  const start = keyOf(who, kind, '');
  return [...changes(who.uuid)].filter(([key]) => key.startsWith(start)).map(([key, change]) => [key.slice(start.length), change] as const);
}

/** The first id of each kind. Both companies have the same customers and users. */
const first = { S: 101, P: 71, U: 1, C: 100_001 };
const firstId = (company: number, kind: Kind): number => first[kind] + (kind === 'P' || kind === 'C' ? (company - 1) * 1_000_000 : 0);

export const customers = { small: 600, large: 50_000 };

/** The second company is always small. */
function countOf({ company, size }: Who, kind: Kind): number {
  const count = company === 1 ? customers[size] : customers[size] / 20;
  return { S: count, P: Math.ceil(count / 20), U: 12, C: count * 3 }[kind];
}

/** The ids of all people that the user may see, each with the time of the last change. It is 0 if there was none since the demo began. */
export function idsOf(who: Who, kind: Kind): Map<string, number> {
  const from = firstId(who.company, kind);
  const ids = new Map(Array.from({ length: countOf(who, kind) }, (_, i) => [String(from + i), 0]));
  for (const [id, { gone, time }] of changesOf(who, kind)) {
    if (gone) ids.delete(id);
    else ids.set(id, time);
  }
  return ids;
}

/** The ids of the people that were removed since a time. */
export const goneSince = (who: Who, kind: Kind, since: number): string[] =>
  changesOf(who, kind).filter(([, { gone, time }]) => gone && time > since).map(([id]) => id);

/** A person with the short names that the app knows. */
export function person(who: Who, kind: Kind, id: string): Fields | undefined {
  const { gone, fields } = changeOf(who, kind, id) ?? {};
  const number = Number(id) - firstId(who.company, kind);
  const isFromStart = number >= 0 && number < countOf(who, kind);
  if (gone || !(fields || isFromStart)) return undefined;
  const found: Fields = { idd: who.company, ti: kind, ...(isFromStart && make[kind](who, id, number)), ...fields };
  return kind === 'P' ? { ...found, lis: person(who, 'S', String(found['idsrd']))?.lis } : found; // a prospect has the price lists of its reference customer
}

/** The contact persons of a customer or prospect. */
export function contactsOf(who: Who, kind: 'S' | 'P', id: string): Fields[] {
  const owner = Number(id) - firstId(who.company, kind);
  // make.C may have given them to this customer or prospect
  const fromStart = kind === 'S' ? [0, 1, 2].map((n) => owner * 3 + n) : [0, 1, 2, 3, 4, 5].map((n) => (owner + n * countOf(who, 'P')) * 10);
  const later = changesOf(who, 'C').map(([id]) => id);
  const ids = new Set([...fromStart.map((n) => String(firstId(who.company, 'C') + n)), ...later]);
  return [...ids].flatMap<Fields>((contact) => person(who, 'C', contact) ?? []).filter(({ mi, mis }) => String(kind === 'S' ? mis : mi) === id);
}

const trades = [
  'Ferramenta', 'Elettroforniture', 'Idraulica', 'Viteria', 'Termosanitari', 'Utensileria', 'Colorificio', 'Magazzini', 'Officina', 'Edilizia',
  'Società Agricola',
];
const surnames = [
  'Bonfiglioli', 'Carraro', 'Salvi', 'Marchetti', 'Orsini', 'Zanetti', 'Ruggeri', 'Ferrante', 'Cantù', 'Bellini', 'Fontana', 'Galli', 'Moretti', 'Pellegrini',
  'Rinaldi', 'Serra', 'Testa', 'Vitale', 'Grassi', 'Longo', 'Riva', 'Sala', 'Neri', 'Conti', 'Barbieri', 'Caruso', 'Ferri', 'Giordano', 'Lombardi', 'Mancini',
];
const firstNames = ['Anna', 'Luca', 'Marta', 'Paolo', 'Elena', 'Marco', 'Sara', 'Dario', 'Irene', 'Aldo', 'Giulia', 'Nicolò', 'Chiara', 'Pietro', 'Silvia', 'Andrea'];
const forms = ['Srl', 'Snc', 'SpA', '& Figli', 'Sas', ''];
const towns = [
  ['Milano', 'MI', '20121'], ['Bergamo', 'BG', '24121'], ['Torino', 'TO', '10121'], ['Padova', 'PD', '35121'], ['Verona', 'VR', '37121'], ['Bologna', 'BO', '40121'],
  ['Modena', 'MO', '41121'], ['Firenze', 'FI', '50121'], ['Pisa', 'PI', '56121'], ['Roma', 'RM', '00184'], ['Napoli', 'NA', '80121'], ['Bari', 'BA', '70121'],
] as const;
const streets = ['Via Roma', 'Via Garibaldi', 'Corso Italia', 'Via dei Mille', 'Piazza Dante', 'Viale Europa', 'Via Verdi'];
const jobs = [['Acquisti', 'Responsabile'], ['Magazzino', 'Addetto'], ['Amministrazione', 'Titolare'], ['Officina', 'Capo officina']] as const;

const mailName = (text: string): string => text.normalize('NFD').toLowerCase().replace(/[^a-z]/g, '');
const phone = (random: Random): string => `0${random.below(8) + 2} 555${String(random.below(10_000)).padStart(4, '0')}`;

/** A VAT number with a valid check digit. */
function vatNumber(id: string): string {
  const digits = Array.from(id.padStart(10, '0'), Number);
  const sum = digits.reduce((sum, digit, i) => sum + (i % 2 ? digit * 2 - (digit > 4 ? 9 : 0) : digit), 0);
  return `${digits.join('')}${(10 - (sum % 10)) % 10}`;
}

function business(random: Random) {
  const surname = random.of(surnames);
  const [ci, province, cap] = random.of(towns);
  const mail = `${mailName(surname)}.example`;
  return {
    fn: `${random.of(trades)} ${surname}`, ln: random.of(forms), ind: `${random.of(streets)} ${random.below(90) + 1}`, ci, cap, na: 'IT', province,
    op: phone(random), mail,
  };
}

/** The reference customer of a prospect. For the first prospect it is customer 104, which is blocked. */
const referenceOf = (number: number): string => String(first.S + 3 + number % 20);

const make: Record<Kind, (who: Who, id: string, number: number) => Fields> = {
  S(_, id) {
    const random = new Random('customer', id);
    const { province, mail, ...own } = business(random);
    const supplier = random.below(12) === 0;
    return {
      ...own, ids: id, idc: 0, cods: id.padStart(6, '0'), tps: supplier ? 'F' : 'C', ctps: supplier ? 'F' : 'C', attsn: random.below(25) ? 'S' : 'N', pr: province,
      iva: vatNumber(id), em: `info@${mail}`, ctsc: random.of(['A', 'B']), wl_mrv: 0,
      lstem: [['info', ''], ['ordini', 'Ordini']].map(([name, nota], i) => ({ email: `${name}@${mail}`, nota, prog: i + 1, codtp: 'E', destp: 'E-mail' })),
      lis: [{ prg: 1, idl: String(random.below(4) + 1) }, { prg: 2, idl: '5' }], ...oddCustomers[id]?.fields,
    };
  },
  P(who, id, number) {
    const { province, mail, ...own } = business(new Random('prospect', who.company, id));
    return {
      ...own, idc: id, pr: `IT${province}`, iva: number % 3 ? vatNumber(id) : '', em: `info@${mail}`, note: 'Conosciuto in fiera', idsrd: referenceOf(number),
    };
  },
  U(_, id) {
    const random = new Random('user', id);
    const [fn, ln] = id === '7' ? ['Anna', 'Rossi'] : [random.of(firstNames), random.of(surnames)]; // the one who logs in
    return { idc: id, fn, ln, attsn: 'S', em: `${mailName(fn)}.${mailName(ln)}@demo.example`, cp: `333 555${id.padStart(4, '0')}` };
  },
  C(who, id, number) {
    const random = new Random('contact', id);
    const [fn, ln, [mn, ma]] = [random.of(firstNames), random.of(surnames), random.of(jobs)];
    const owner = number % 10 // most of them work for a customer
      ? { mi: 0, mis: String(first.S + Math.floor(number / 3)) }
      : { mi: firstId(who.company, 'P') + (number / 10) % countOf(who, 'P'), mis: '0' };
    return {
      idc: id, fn, ln, mn, ma, ...owner, em: random.below(3) ? `${mailName(fn)}@${mailName(ln)}.example` : '',
      cp: `347 555${String(random.below(10_000)).padStart(4, '0')}`, tit: '',
    };
  },
};
