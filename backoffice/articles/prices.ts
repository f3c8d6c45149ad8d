// The prices of the articles.
import type { Caller, Calls, Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { priceLists } from '../contacts/address-book.ts';
import { DAY } from '../days.ts';
import { Random } from '../random.ts';
import { article, articleIds, favoured, lineOf, numberOf } from './demo.ts';

interface Price {
  readonly val: number;
  /** The price list; empty if a customer has this price alone. */
  readonly idl: string;
  readonly idsg: string;
  readonly idc: string;
  readonly sc1: number;
  readonly dtin: number;
  readonly dtfi: number;
}

/** `prices.change(who, priceId('1001', 0), { fields: { val: 5 } })` */
export const prices = changeable<Price>();

/** The id of a price. Both companies have the same ones. */
export const priceId = (article: string, kind: number): string => `${article}${kind.toString(36)}`;

const YEAR = 365 * DAY;
const newYear = Date.UTC(new Date().getFullYear() + 1, 0, 1);

/** What makes one price of an article different from the others. `part` is its part of the full price. */
type Terms = Partial<Price> & { readonly idl: string; readonly part: number };

/** What some articles have besides their prices in the first four lists. */
const specials: readonly ((colour?: string) => Terms)[] = [
  () => ({ idl: '', idsg: favoured, part: 0.8 }),
  () => ({ idl: '5', part: 0.7 }),
  () => ({ idl: '1', part: 1.05, dtin: newYear }),
  (idc = '0') => ({ idl: '1', part: 1.2, idc }),
];

/** The kind of the special price. Those before it are the prices in the first four lists, and those after it the prices of the last years. */
const SPECIAL = 4;

/** From this kind on they are the prices of the colours, in the list that all customers have. */
const COLOURS = 10;

/** These kinds are the prices in the catalogue for other countries, in dollars, and in that of goods that are sold by their second unit. */
const [ABROAD, SECOND_UNIT] = [30, 31] as const;

/** The second company has an article without a price. */
const isUnpriced = ({ company }: Who, id: string): boolean => company === 2 && id === '1097';

const coloursOf = (who: Who, id: string): string[] => article(who, id)?.car?.map(({ idc }) => idc) ?? [];

/**
 * The prices of an article: the first four, a special one, those of its colours, and in a large company those of the last years. With colours it costs the
 * same in all lists, because a catalogue shows the price of the article, and an order contains those of the colours.
 */
function termsOf(who: Who, id: string, kind: number): Terms {
  if (kind === SPECIAL) return specials[numberOf(id) % specials.length]!(coloursOf(who, id)[0]);
  if (kind === ABROAD) return { idl: '6', part: 1.1 };
  if (kind === SECOND_UNIT) return { idl: '7', part: 1 };
  if (kind > COLOURS) return { idl: '5', idc: String(kind - COLOURS), part: 1 };
  const list = kind % 5;
  return { idl: String(list + 1), part: coloursOf(who, id).length > 0 ? 1 : 1 - list * 0.05, ...(kind > SPECIAL && { dtfi: newYear - 2 * YEAR }) };
}

function make(who: Who, id: string, kind: number): Price {
  const { part, ...own } = termsOf(who, id, kind);
  const cents = new Random('price', who.company, id).below(12_000) + 35;
  const isDiscounted = own.idl && priceLists[Number(own.idl) - 1]!.fl_scon === 'S';
  return { val: Math.round(cents * part) / 100, idsg: '0', idc: '0', sc1: isDiscounted ? 10 : 0, dtin: Date.UTC(2020, 0, 1), dtfi: Date.UTC(2099, 11, 31), ...own };
}

/** In the small companies one price more than a whole number of blocks. */
const specialsOf = ({ company }: Who): number => (company === 1 ? 95 : 23);

const idsOf = (who: Who, id: string): string[] => {
  if (isUnpriced(who, id)) return [];
  const isLarge = who.size === 'large' && who.company === 1;
  const colours = new Set(coloursOf(who, id).map((idc) => COLOURS + Number(idc)));
  const years = isLarge && colours.size === 0 ? 5 : 0;
  const kinds = Array.from({ length: (isLarge || numberOf(id) < specialsOf(who) ? 5 : 4) + years }, (_, kind) => kind);
  const abroad = !isLarge && who.company === 1 && lineOf(numberOf(id)) === 'Elettroutensili' ? [ABROAD] : [];
  const second = who.company === 2 && article(who, id)?.uv2 ? [SECOND_UNIT] : [];
  return [...kinds, ...colours, ...abroad, ...second].map((kind) => priceId(id, kind));
};

/** The price with this id. If it was removed, only that is known. */
function record(who: Caller, uni: string): object[] {
  const [ida, kind] = [uni.slice(0, -1), parseInt(uni.slice(-1), 36)];
  const sold = article(who, ida);
  const price = sold && prices.now(who, uni, make(who, ida, kind));
  if (!price) return who.since ? [{ uni, tpm: 'C' }] : [];
  const second = sold.uv2 ? { val2: price.val * 2, cdum2: sold.uv2 } : undefined;
  return [{ uni, ida, ...price, sc2: 0, sc3: 0, ids: '', cdum: sold.uve, ...second, id_divisione: 0, tpm: who.since ? 'M' : 'I' }];
}

const list = (ids: string): string[] => ids.split(/[|,]/).filter(Boolean);

interface Asked { readonly idprope: 'S' | 'N'; readonly artadd: string }

function getItemPrices({ idprope, artadd }: Asked, who: Caller): object[] {
  if (idprope === 'N') return list(artadd).flatMap((uni) => record(who, uni));
  const changed = [...prices.times(who)].filter(([, time]) => time > who.since).map(([uni]) => uni);
  const all = who.since ? changed : [...articleIds(who).keys()].flatMap((id) => idsOf(who, id)).filter((uni) => !prices.isGone(who, uni));
  return all.map((uni) => ({ uni }));
}

const listsWith = (idl: string): object[] => priceLists.filter((one) => list(idl).includes(one.idl));

export const priceCalls: Calls = {
  'res/mobile/RestMobile/getItemPricesPOST': { root: 'response', post: (asked: Asked, who) => ({ addart: getItemPrices(asked, who) }) },
  'res/mobile/RestMobile/getItemPrices': { root: 'addart', get: getItemPrices },
  'res/mobile/RestMobile/getArts?area=lis': {
    root: 'resarts', post: ({ idarts }: { idarts: string }, who) => ({ lis: list(idarts).map((id) => ({ uni: idsOf(who, id) })) }),
  },
  'res/mobile/RestMobile/getListini': { root: 'listini', post: ({ idl }: { idl: string }) => ({ listini: listsWith(idl) }) },
  GetListini: { root: 'listini', get: ({ idl }: { idl: string }) => listsWith(idl) },
};
