// Which rows of a tree are shown. A row belongs to the last one before it with a lower level.
interface Leveled { readonly livello: number }

/** The rows that are wanted, and those that lead to them. */
export function leadingTo<T extends Leveled>(rows: readonly T[], isWanted: (row: T) => boolean): T[] {
  let below = -Infinity;
  return rows.toReversed().filter((row) => {
    if (!isWanted(row) && row.livello >= below) return false;
    below = row.livello;
    return true;
  }).reverse();
}

/** The rows that don't lie below a closed one. */
export function unfolded<T extends Leveled>(rows: readonly T[], isOpen: (row: T) => boolean): T[] {
  let closed = Infinity;
  return rows.filter((row) => {
    if (row.livello > closed) return false;
    closed = isOpen(row) ? Infinity : row.livello;
    return true;
  });
}

/** The rows that have others below them. */
export const parentsIn = <T extends Leveled>(rows: readonly T[]): ReadonlySet<T> => new Set(rows.filter(({ livello }, i) => (rows[i + 1]?.livello ?? -1) > livello));

/** The way down to a row, with the row itself. */
export const pathTo = <T extends Leveled>(rows: readonly T[], row: T): T[] => leadingTo(rows.slice(0, rows.indexOf(row) + 1), (other) => other === row);

/** A set with or without a member. */
export const turned = <T>(set: ReadonlySet<T>, member: T): ReadonlySet<T> => (set.has(member) ? new Set([...set].filter((other) => other !== member)) : new Set([...set, member]));
