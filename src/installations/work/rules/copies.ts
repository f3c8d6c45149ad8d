import { dayOf, noonOf } from '#base/dates.ts';
import { names, type Entries } from './entries.ts';

/** What was done where, and by whom. */
const subject = ['id_articolo', 'id_pratica_imp_r', 'id_utente'] as const;

/**
 * Finds the row that the server has a copy of among those that were sent without an answer, and returns its key. The office may have corrected the copy since. But it
 * still has the moment when the user has begun the row, which no other row has. If the server only keeps the day, the row that is most like the copy counts, unless
 * another one is as much like it.
 */
export function originalOf(copy: Entries, sent: ReadonlyMap<number, Entries>): number | undefined {
  const time = copy.data_operazione;
  if (time && time !== noonOf(time)) return [...sent].find(([, row]) => row.data_operazione === time)?.[0];
  const isSame = (row: Entries) => (name: keyof Entries): boolean => row[name] === copy[name];
  const [best, next] = [...sent].map(([key, row]) => ({ key, row, likeness: names.filter(isSame(row)).length })).toSorted((a, b) => b.likeness - a.likeness);
  const isFound = best && best.likeness !== next?.likeness && dayOf(best.row.data_operazione ?? 0) === dayOf(time ?? 0) && subject.every(isSame(best.row));
  return isFound ? best.key : undefined;
}
