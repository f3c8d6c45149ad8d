// The open payments of the customers, as of today. One customer in five has paid everything. Customer 105 and every tenth after it pay in dollars, too.
import { perDevice, type Caller, type Calls } from '../call.ts';
import { DAY } from '../days.ts';
import { payments } from '../documents/configuration.ts';
import { Random } from '../random.ts';
import { oddCustomers } from './odd.ts';

const paid = perDevice(() => new Map<string, number>());

/** Lets a customer pay everything. */
export const payAll = (uuid: string, customer: string): unknown => paid(uuid).set(customer, Date.now());

const amount = (cents: number): string => (cents / 100).toLocaleString('it', { minimumFractionDigits: 2, useGrouping: 'always' });
const dayText = (fromToday: number): string => new Date(Date.now() + fromToday * DAY).toLocaleDateString('en-GB');

function itemsOf(random: Random, customer: string, div: string) {
  const { payments: kinds = ['open'] } = oddCustomers[customer] ?? {};
  return Array.from({ length: kinds.length + random.below(8) }, (_, i) => {
    const [days, owed, [codp, desp]] = [random.below(120) - 50, 1000 + random.below(400_000), random.of(payments)];
    const kind = kinds[i % kinds.length]!;
    const total = kind === 'credit' ? -owed : owed;
    const left = kind === 'paid' ? 0 : random.below(4) ? total : Math.round(total / 3);
    const number = 100 + random.below(900);
    return {
      days, total, left,
      record: {
        ids: `${customer}${div && 9}${i}`, dts: dayText(days), gr: days < 0 && left ? '1' : '',
        cau: kind === 'credit' ? 'NC' : 'FT', ndoc: String(number), dtd: dayText(days - 30), iddoc: String(number), pag: codp, codp, desp,
        iss: amount(total), imr: amount(left), imp: '', soll: days < -30 && left ? '2' : '0', msg: 'a', div, rib: codp.startsWith('RB') && left ? 'S' : 'N', tt: 'N',
      },
    };
  }).sort((a, b) => a.days - b.days);
}

/** The deadlines of a customer in one currency, and their sums. Bank receipts are not part of the balance. */
function inCurrency(random: Random, customer: string, div: string): object[] {
  const items = itemsOf(random, customer, div);
  const sum = (some: typeof items, of: 'total' | 'left'): string => amount(some.reduce((sum, item) => sum + item[of], 0));
  const record = { ids: `${customer}${div && 9}00`, msg: 'a', div, rib: 'N' };
  return [
    { ...record, tt: 'SZ', iss: sum(items, 'total'), imr: sum(items.filter(({ record }) => record.rib === 'N'), 'left') },
    { ...record, tt: 'ST', iss: '', imr: sum(items.filter(({ days }) => days < 0), 'left') },
    { ...record, tt: 'DS', iss: '', imr: sum(items.filter(({ days }) => days >= 0), 'left') },
    ...items.map(({ record }) => record),
  ];
}

function deadlinesOf(company: number, customer: string): object[] {
  const random = new Random('deadlines', company, customer);
  const inDollars = Number(customer) % 10 === 5;
  if (!inDollars && random.below(5) === 0 && !oddCustomers[customer]?.payments) return [];
  return ['', ...(inDollars ? ['USD'] : [])].flatMap((currency) => inCurrency(random, customer, currency));
}

function getScadenze({ id_sog }: { id_sog: readonly string[] }, { uuid, company, since }: Caller): object {
  const changed = id_sog.filter((id) => !since || (paid(uuid).get(id) ?? 0) > since);
  return { risultato: Object.fromEntries(changed.map((id) => [id, paid(uuid).has(id) ? [] : deadlinesOf(company, id)])) };
}

export const deadlines: Calls = { 'res/mobile/RestMobile/getScadenze': { root: 'resscadenze', post: getScadenze } };
