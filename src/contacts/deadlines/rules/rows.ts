// The open payments of a customer with their sums, as the server sends them and as they are stored.
import { big, formatted, rounded } from '#base/amount.ts';
import { lastOfEach } from '#base/last-of-each.ts';

/** The fields that the server sends for a deadline or a sum. All are texts, with amounts like "1.000,00". */
export const members = [
  'ids', 'dts', 'gr', 'cau', 'iddoc', 'ndoc', 'pag', 'iss', 'imp', 'imr', 'soll', 'msg', 'desp', 'codp', 'dtd', 'tt', 'div', 'rib',
] as const;

export type Deadline = Readonly<Partial<Record<(typeof members)[number], string | null>>>;

/** In the order of the list. */
export type DeadlineRow = Deadline & { readonly ord: number };

const orders: Readonly<Record<string, number>> = { TT: -1, SZ: 0, RB: 1, ST: 2, DS: 3 };
const orderOf = ({ tt }: Deadline): number => orders[tt ?? ''] ?? 4;

const read = (amount?: string | null) => big(amount?.replace(/[^\d,-]/g, '').replace(',', '.') ?? null);

/** The rows of a customer. The bank receipts of a currency are added to its balance; one more row has the total and another one the receipts. */
export function deadlineRows(records: readonly Deadline[]): DeadlineRow[] {
  const all = lastOfEach(records, (record) => (record.ids ? [record.ids, orderOf(record), record.div].join() : record));
  return all.flatMap((record) => {
    const row = { ...record, ord: orderOf(record) };
    if (record.tt !== 'SZ') return row;
    const receipts = all.filter(({ rib, div }) => rib === 'S' && (div || '') === (record.div || '')).reduce((sum, { iss }) => sum.plus(read(iss)), big(0));
    const total = { ...row, tt: 'TT', iss: 'totalescadenza', imr: record.iss, ord: orders.TT! };
    if (receipts.lte(0)) return [total, row];
    return [
      total,
      { ...row, imr: formatted(rounded(read(record.imr).plus(receipts))) },
      { ...row, tt: 'RB', iss: 'totaleriba', imr: formatted(rounded(receipts)), ord: orders.RB! },
    ];
  });
}
