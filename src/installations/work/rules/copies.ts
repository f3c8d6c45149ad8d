import { noonOf } from '#base/dates.ts';
import { names, type Entries } from './entries.ts';

/** What was done where, and by whom. */
const subject = ['id_articolo', 'id_pratica_imp_r', 'id_utente'] as const;

/**
 * Finds the row that the server has a copy of among those that were sent without an answer, and returns its key. The office may have corrected the copy since, but it still
 * has the moment of its row. If the server keeps only the day, it is the same work on that day. Of several rows that fit, the one that is most like the copy counts, unless
 * another one is as much like it.
 */
export function originalOf(copy: Entries, sent: ReadonlyMap<number, Entries>): number | undefined {
  const isSame = (row: Entries) => (name: keyof Entries): boolean => row[name] === copy[name];
  const fits = (row: Entries): boolean => isSame(row)('data_operazione') || noonOf(row.data_operazione ?? 0) === copy.data_operazione && subject.every(isSame(row));
  const [best, next] = [...sent].filter(([, row]) => fits(row)).map(([key, row]) => ({ key, likeness: names.filter(isSame(row)).length })).toSorted((a, b) => b.likeness - a.likeness);
  return best && best.likeness !== next?.likeness ? best.key : undefined;
}
