// What the user has changed of rows that the office changes, too.
//
// A row that waits to be sent is not newer than the server's as a whole: only the columns that the user has changed are. So each change goes this way:
//
// 1. Whoever changes a row for the user notes what the server had in these columns until then. `{ ...row, ...before }` is the row as the server had it.
//    What the user sets back is no change any more.
// 2. When the server tells what it has now, these columns stay, and the row takes over the others. This happens here:
//    - customers and prospects: contacts/correct.ts, contacts/prospects/send.ts
//    - orders: documents/storage/merge.ts
//    - work on cases: installations/work/late-changes.ts
//    - notes of cases: cases/upload/notes.ts
//    - heads of cases, of which only the changed columns are sent: cases/upload/head-edits.ts
// 3. When the server has taken the row, the note is forgotten. If the user has changed it meanwhile, what was sent is what the server has.
//
// If nothing is noted of a row that waits, all of it counts as changed: it is new, or an older version of the app has changed it.
import { differing } from '#base/changes.ts';
import { stored } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';

interface Row { readonly whenlog: number | null }

/** `stateOf` tells the key of a row, and whether it waits to be sent. The columns of a group change as a whole. */
export function editedRows<R extends Row>(table: string, stateOf: (row: R) => readonly [key: number, isWaiting: boolean], groups: readonly (readonly (keyof R)[])[] = []) {
  /** A note counts only for the row with this `whenlog`. */
  const noted = stored<Readonly<Record<number, { readonly whenlog: number | null; readonly before?: Partial<R> } | undefined>>>(`edited_${table}`, {});

  /** What the server had in the columns that the user has changed, if that is known. */
  const before = (row: R): Partial<R> | undefined => {
    const [key, isWaiting] = stateOf(row);
    if (!isWaiting) return {};
    return noted.value[key]?.whenlog === row.whenlog ? noted.value[key]?.before : undefined;
  };
  /** Notes what the server has in those of these columns in which the row differs. Nothing stands for a row of which all counts as changed. */
  const set = (db: Sql, row: R, before?: Partial<R>): Promise<void> => db.afterCommit(async () => {
    noted.value = { ...noted.value, [stateOf(row)[0]]: before && { whenlog: row.whenlog, before: differing<Partial<R>>(before, row, groups) } };
  });
  return {
    before, set,
    /** Notes a change that the user makes. */
    note: (db: Sql, row: R, changes: Partial<R> & Row): Promise<void> => db.afterCommit(async (db) => {
      const earlier = before(row);
      const until = Object.fromEntries(Object.keys(changes).map((column) => [column, row[column as keyof R] ?? null])) as Partial<R>;
      if (earlier) await set(db, { ...row, ...changes }, { ...until, ...earlier });
    }),
  };
}
