import { noonOf } from '#base/dates.ts';
import { isSame, names, type Entries } from './entries.ts';

/** What was done where. */
const subject = ['id_articolo', 'id_pratica_imp_r'] as const;

/**
 * Finds the row whose copy the server has, among those that were sent without an answer, and returns its key. The office may have corrected the copy since, but it still
 * has the user and the moment of its row: a colleague on the same case may have reported his work in the same minute. If the server keeps only the day, it is the same
 * work on that day. Of several rows the one that is most like the copy counts, unless another one is as much like it. Of equal rows any will do.
 */
export function originalOf(copy: Entries, sent: ReadonlyMap<number, Entries>): number | undefined {
  const [best, next] = [...sent]
    .map(([key, row]) => ({ key, row, same: names.filter((name) => row[name] === copy[name]) }))
    .filter(({ row, same }) => same.includes('id_utente') && (
      same.includes('data_operazione') || noonOf(row.data_operazione ?? 0) === copy.data_operazione && subject.every((name) => same.includes(name))))
    .toSorted((a, b) => b.same.length - a.same.length);
  return best && (best.same.length !== next?.same.length || isSame(best.row, next.row)) ? best.key : undefined;
}
