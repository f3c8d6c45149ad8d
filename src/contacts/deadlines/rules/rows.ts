// The open payments of a customer with their sums, as the server sends them and as they are stored.
import { big, formatted, rounded, type Amount } from '#base/amount.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { asAmount, asCode, asFlag, asNumber, asText, orElse, recordOf, type Read, type Reader } from '#base/reading.ts';

/** "1.000,00": a point before three digits stands between thousands. */
const asItalian: Reader<Amount> = (sent, odd) => asAmount(typeof sent === 'string' ? sent.replaceAll(/\.(?=\d{3})/g, '').replace(',', '.') : sent, odd);

/** A deadline, or the sum of several. */
export const deadlineRecord = recordOf({
  ids: asNumber,
  /** N a single deadline, SZ the balance, ST what is late, DS what is not yet due. */
  tt: asCode,
  /** The day by which it must be paid. */
  dts: asText,
  iss: asItalian,
  /** What is still open of it. A deadline for which this can't be read must not look paid. */
  imr: orElse(asItalian, rounded(big(0))),
  imp: asItalian,
  /** Missing for euros. */
  div: asCode,
  /** "S" for a bank receipt. */
  rib: asFlag,
  /** "a" when the user may see it. */
  msg: asCode,
  /** The number of reminders. */
  soll: asCode,
  gr: asCode,
  /** The payment terms. */
  pag: asCode,
  codp: asCode,
  desp: asText,
  /** The invoice. */
  cau: asCode,
  ndoc: asCode,
  iddoc: asCode,
  dtd: asText,
});
export type Deadline = Read<typeof deadlineRecord>;

const orders: Readonly<Record<string, number>> = { TT: -1, SZ: 0, RB: 1, ST: 2, DS: 3 };
/** The place in the list. */
const orderOf = ({ tt = 'N' }: Deadline): number => orders[tt] ?? 4;

const textOf = (amount?: Amount): string | undefined => (amount === undefined ? undefined : formatted(amount));

function rowOf(record: Deadline) {
  const { tt = 'N', iss, imr, imp } = record;
  return { ...record, tt, iss: textOf(iss), imr: textOf(imr), imp: textOf(imp), ord: orderOf(record) };
}
export type DeadlineRow = ReturnType<typeof rowOf>;

/** The rows of a customer. The bank receipts of a currency are added to its balance; one more row has the total and another one the receipts. */
export function deadlineRows(records: readonly Deadline[]): DeadlineRow[] {
  const all = lastOfEach(records, (record) => (record.ids ? [record.ids, orderOf(record), record.div].join() : record));
  return all.flatMap((record) => {
    const row = rowOf(record);
    if (row.tt !== 'SZ') return row;
    const receipts = all.filter(({ rib, div }) => rib === 'S' && div === record.div).reduce((sum, { iss }) => sum.plus(big(iss ?? null)), big(0));
    const total = { ...row, tt: 'TT', iss: 'totalescadenza', imr: row.iss, ord: orders.TT! };
    if (receipts.lte(0)) return [total, row];
    return [
      total,
      { ...row, imr: formatted(rounded(big(record.imr ?? null).plus(receipts))) },
      { ...row, tt: 'RB', iss: 'totaleriba', imr: formatted(rounded(receipts)), ord: orders.RB! },
    ];
  });
}
