// The discount matrix of the first company: discounts for categories of customers and of articles.
import type { Caller, Calls } from '../call.ts';
import { changeable } from '../changes.ts';

interface Discount {
  /** The categories of customers and articles. */
  readonly idcats: string;
  readonly idcata: string;
  readonly ord: number;
  readonly sco1: number;
  readonly dtini?: number;
  readonly dtfin?: number;
  readonly id_listino_base?: number;
}

/** A category with its rules. A customer or article must fulfil one rule of each type. */
interface Category { readonly ord: number; readonly rules: readonly (readonly [type: string, value: string])[] }

/** `discounts.change(who, '1', { fields: { sco1: 30 } })` */
export const discounts = changeable<Discount>();
export const articleCategories = changeable<Category>();
export const customerCategories = changeable<Category>();

const [start, lastYear] = [Date.UTC(2020, 0, 1), Date.UTC(new Date().getFullYear(), 0, 0)];

const firstDiscounts: Readonly<Record<string, Discount>> = {
  1: { idcats: '1', idcata: '1', ord: 1, sco1: 20 },
  2: { idcats: '2', idcata: '1', ord: 2, sco1: 5, dtini: start, id_listino_base: 1 },
  3: { idcats: '3', idcata: '2', ord: 3, sco1: 15 },
  4: { idcats: '2', idcata: '2', ord: 1, sco1: 50, dtini: start, dtfin: lastYear },
  5: { idcats: '2', idcata: '2', ord: 2, sco1: -3 },
};
const firstCategories: Readonly<Record<'art' | 'sog', Readonly<Record<string, Category>>>> = {
  art: { 1: { ord: 1, rules: [['C1', 'C11'], ['C1', 'C12']] }, 2: { ord: 2, rules: [['C1', 'C10'], ['C1', 'C13'], ['C2', 'C20']] } },
  sog: { 1: { ord: 1, rules: [['LIS', '2']] }, 2: { ord: 2, rules: [['S1', 'S10']] }, 3: { ord: 3, rules: [['SOG', 'C000106']] } },
};

/** All ids. With a time, those that have not changed since then are empty. */
function listed<T extends object>(who: Caller, records: ReturnType<typeof changeable<T>>, first: Readonly<Record<string, T>>): object {
  const times = records.times(who);
  const ids = [...new Set([...Object.keys(first), ...times.keys()])].filter((id) => records.now(who, id, first[id]));
  return Object.fromEntries(ids.map((id) => [id, who.since === 0 ? 'I' : (times.get(id) ?? 0) > who.since ? 'M' : '']));
}

interface Asked { readonly prop: 'S' | 'N'; readonly tipo?: 'tab' | 'art' | 'sog'; readonly blocco?: string }

function syncScoMag({ prop, tipo, blocco = '' }: Asked, who: Caller): object {
  if (prop === 'S') {
    return {
      tabscm: listed(who, discounts, firstDiscounts), catart: listed(who, articleCategories, firstCategories.art),
      catsog: listed(who, customerCategories, firstCategories.sog),
    };
  }
  const [ids, ditta] = [blocco.split(',').map((id) => id.replaceAll("'", '')), who.company];
  if (tipo === 'tab') return { results: { tabscm: ids.map((id) => ({ idtab: id, ditta, ...discounts.now(who, id, firstDiscounts[id]) })) } };
  const categories = tipo === 'art' ? articleCategories : customerCategories;
  const found = ids.map((id) => ({ id, ...categories.now(who, id, firstCategories[tipo!][id])! }));
  return { results: {
    testecat: found.map(({ id, ord }) => ({ idtab: id, ditta, ord })),
    righecat: found.flatMap(({ id, rules }) => rules.map(([tpcls, idcls]) => ({ idtesta: id, ditta, tpcls, idcls }))),
  } };
}

export const discountCalls: Calls = { 'res/mobile/Listini/syncScoMag': { root: 'listini', post: syncScoMag } };
