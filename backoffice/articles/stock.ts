// What is in stock in each warehouse, and the tables of delivery dates.
import { Refusal, type Caller, type Calls, type Who } from '../call.ts';
import { changeable } from '../changes.ts';
import { DAY, today } from '../days.ts';
import { Random } from '../random.ts';
import { article, articleIds, numberOf } from './demo.ts';

const warehouses = ['01', '02'];
/** The accounts of the stock on hand, of what will be available, and of what is kept for deliveries in ten-day periods. */
const [onHand, future, forPeriods] = ['ESI', 'FUT', 'K1'] as const;

/** What each company sets for its stock. */
export const stockSettings = [
  { esist: onHand, ccfda: future, gedec: 'S', cconl: 'S' },
  { esist: onHand, ccfda: future, geadi: 'S' },
] as const;
const sellsByArrival = ({ company }: Who): boolean => company === 2;

interface Change {
  /** What each warehouse has of each colour and size. */
  readonly quantity?: number;
  /** The code of its table of delivery dates. */
  readonly table?: string;
}

const changes = changeable<Change>();

/** Changes the stock of an article or the dates when it is delivered: `changeStock(who, '1012', { quantity: 7 })`. */
export const changeStock = (who: Who, id: string, fields: Change): void => changes.change(who, id, { fields });

/** The rows of an article in some warehouses. "*" stands for all of them together. */
function rowsOf(who: Who, id: string, asked: readonly string[], accounts: readonly string[]): string[] {
  const { uve = '', car = [], tag = [] } = article(who, id) ?? {};
  if (who.size === 'large' && new Random('stocked', id).below(10) > 0) return []; // a large company has some 300,000 rows
  const colours = new Set(car.map(({ idc }) => idc));
  const rows: string[] = [];
  for (const colour of colours.size > 0 ? colours : ['']) {
    for (const size of tag.length > 0 ? tag.map(({ idt }) => idt) : ['']) {
      for (const account of accounts) {
        const arrival = sellsByArrival(who) && account === future ? today() + 30 * DAY : '';
        const quantity = (warehouse: string): number =>
          changes.now(who, id)?.quantity ?? Math.max(0, new Random('stock', who.company, id, colour, size, account, warehouse).below(50) - 10);
        for (const warehouse of asked) {
          const sum = (warehouse === '*' ? warehouses : [warehouse]).reduce((sum, one) => sum + quantity(one), 0);
          if (sum === 0) continue;
          for (const kind of sellsByArrival(who) ? ['V', 'I'] : ['V']) rows.push([id, colour || 0, size || 0, warehouse, account, kind, uve, sum, arrival].join('|'));
        }
      }
    }
  }
  return rows;
}

/** Every company delivers on the 1st, 11th and 21st of a month; with the second table a month later. */
const tables = ['D1', 'D2'];
const periods = (table: string) => Array.from({ length: 18 }, (_, i) => {
  const now = new Date();
  const date = new Date(now.getFullYear(), now.getMonth() + Math.floor(i / 3) + tables.indexOf(table), 1 + (i % 3) * 10);
  return { ctc: table, dco: date.getTime(), des: `${i % 3 + 1}ª decade ${date.toLocaleDateString('it', { month: 'long', year: 'numeric' })}`, sta: i === 4 ? 'C' : 'A', whe: 1 };
});

/** One article in five has a table of its own, and so has its first colour. */
function deliveries(who: Caller): object {
  const ids = [...articleIds(who).keys()].filter((id) => numberOf(id) % 5 === 4 || changes.now(who, id)?.table);
  const times = changes.times(who);
  const links = ids.map((ida) => ({ ida, cta: changes.now(who, ida)?.table ?? 'D2', whe: times.get(ida) ?? 1 }));
  const changed = <T extends { whe: number }>(records: readonly T[]): T[] => records.filter(({ whe }) => whe > who.since);
  return {
    orddeca: changed(tables.flatMap(periods)),
    art_tp_dec: changed(links),
    art_tp_dec_col: ids.flatMap((ida) => (article(who, ida)?.car ?? []).slice(0, 1).map(({ idc }) => ({ ida, idc, cta: 'D1', whe: 1 }))),
    tab_decadi: changed([{ ctc: 'D1', ccc: forPeriods, ctca: 'D2', whe: 1 }, { ctc: 'D2', ccc: '', ctca: '', whe: 1 }]),
    ord_tp_decadi: changed([{ ctc: 'OC', ctco: 'D1', tpp: 'V', ccn: forPeriods, ctca: 'D2', whe: 1 }]),
  };
}

const list = (text: string): string[] => text.split(',').filter(Boolean);

interface Asked {
  readonly aziende: unknown;
  readonly idprope?: 'S';
  readonly gedec: string | boolean;
  readonly artadd?: string;
  readonly depositi?: string;
  readonly ccntArray?: readonly string[];
  readonly ccntDec?: string;
}

function getMagDisp({ aziende, idprope, gedec, artadd = '', depositi = '', ccntArray = [], ccntDec = '' }: Asked, who: Caller): object {
  if (typeof aziende !== 'string') throw new Refusal('Ditta non valida');
  if (idprope === 'S') return { depositi: warehouses.join(), ...(gedec === 'true' && deliveries(who)) };
  const named = list(depositi);
  const asked = warehouses.every((code) => named.includes(code)) ? [...warehouses, '*'] : named;
  const accounts = [...new Set([...ccntArray, ...list(ccntDec)])];
  return { righe: list(artadd).flatMap((id) => rowsOf(who, id, asked, accounts)).join(';') };
}

export const stock: Calls = { 'res/mobile/RestMobile/getMagDisp': { root: 'magdisp', post: getMagDisp } };
