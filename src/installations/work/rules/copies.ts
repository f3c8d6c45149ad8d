import { dayOf, noonOf } from '#base/dates.ts';
import { names, type Entries } from './entries.ts';

/** What was done where, and by whom. */
const subject = ['id_articolo', 'id_pratica_imp_r', 'id_utente'] as const;

/**
 * Finds the row that the server has a copy of among those that were sent without an answer, and returns its key. The office may have corrected the copy since, but it has
 * the moment of the row. Of a server that keeps only the day it is the same work on that day. Of several such rows the one that is most like the copy counts, unless
 * another one is as much like it.
 */
export function originalOf(copy: Entries, sent: ReadonlyMap<number, Entries>): number | undefined {
  const time = copy.data_operazione ?? 0;
  const isSame = (row: Entries) => (name: keyof Entries): boolean => row[name] === copy[name];
  const mayBe = ([, row]: readonly [number, Entries]): boolean =>
    (time === noonOf(time) ? dayOf(row.data_operazione ?? 0) === dayOf(time) && subject.every(isSame(row)) : row.data_operazione === time);
  const [best, next] = [...sent].filter(mayBe).map(([key, row]) => ({ key, likeness: names.filter(isSame(row)).length })).toSorted((a, b) => b.likeness - a.likeness);
  return best && best.likeness !== next?.likeness ? best.key : undefined;
}
