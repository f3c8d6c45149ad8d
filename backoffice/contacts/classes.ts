// The classes of the first company's customers.
import type { Calls } from '../call.ts';
import { DAY } from '../days.ts';
import { Random } from '../random.ts';

/** Each class is a list of values, a text, a number, a date or a code. */
export const subjectClasses = [
  { cclssog: 'S1', tipossog: 'V', dessog: 'Zona' }, { cclssog: 'S2', tipossog: 'T', dessog: 'Settore' }, { cclssog: 'S3', tipossog: 'N', dessog: 'Addetti' },
  { cclssog: 'S4', tipossog: 'D', dessog: 'Cliente dal' }, { cclssog: 'S5', tipossog: 'C', dessog: 'Referente interno' },
] as const;

const values = {
  S1: ['Nord', 'Centro', 'Sud'], S2: ['Edilizia', 'Impianti', 'Industria'], S3: [], S4: [], S5: ['Anna Rossi', 'Luca Neri'],
};

/** The ids of a customer's values: one for each class that the customer has. */
const valueIds = (customer: string, codes: readonly string[]): string[] =>
  codes.filter((code) => new Random('class', customer, code).below(5) > 0).map((code) => `${customer}-${code}`);

/** The values that belong to such an id. A customer can be in several zones. */
function valuesOf(id: string): object[] {
  const [customer = '', code] = id.split('-');
  const { tipossog: tipo, dessog: descls } = subjectClasses.find(({ cclssog }) => cclssog === code)!;
  const random = new Random('value', id);
  const value = { idcls: id, codcls: code, descls, tipo, ido: customer, cla: '', clap: '', codice: '', descrizione: '', desn: 0, desd: 0 };
  if (tipo === 'N') return [{ ...value, desn: random.below(200) + 1 }];
  if (tipo === 'D') return [{ ...value, desd: Date.UTC(2010, 0, 1) + random.below(5000) * DAY }];
  const all = values[code as keyof typeof values];
  const at = random.below(all.length);
  const some = tipo === 'V' && random.below(4) === 0 ? [at, (at + 1) % all.length] : [at];
  return some.map((n) => ({ ...value, cla: `${code}${n}`, clap: code, codice: tipo === 'C' ? all[n] : String(n + 1), descrizione: all[n] }));
}

const list = (ids: string): string[] => ids.split(',').filter(Boolean);

interface Asked { area: string; listcls: string; idsog: string }

/** The ids of the values that some customers have for some classes. */
const idsFor = ({ area, listcls, idsog }: Asked): object =>
  ({ [area]: list(idsog).flatMap((id) => valueIds(id, list(listcls))).map((idcls) => ({ idcls })) });

const getArts = 'res/mobile/RestMobile/getArts?area=';

export const classes: Calls = {
  [`${getArts}clssog`]: { root: 'resarts', post: idsFor },
  [`${getArts}sogvar`]: { root: 'resarts', post: idsFor },
  [`${getArts}classog`]: { root: 'resarts', post: ({ idartcls }: { idartcls: string }) => ({ classog: list(idartcls).flatMap(valuesOf) }) },
};
