// What the user has changed of prospects that the server knows. The rest is up to the office.
import { stored } from '#base/shared.ts';
import type { AnasogRow } from '#database/rows.ts';

type Changed = Pick<AnasogRow, 'id' | 'modificato' | 'whenlog'>;

/** The changed columns of each prospect, with the time of the last change. */
const noted = stored<Readonly<Record<number, { readonly whenlog: number; readonly columns: readonly string[] }>>>('edited_anasog', {});

/** The columns that the user has changed since the prospect was last sent. Undefined stands for all: the prospect was never sent, or an older app has changed it. */
export function editedColumns({ id, modificato, whenlog }: Changed): readonly string[] | undefined {
  if (!modificato) return [];
  const edits = noted.value[id];
  return edits?.whenlog === whenlog ? edits.columns : undefined;
}

/** Notes that a new prospect is being sent for the first time. If the answer gets lost, only what the user changes from now on is newer than what the server has. */
export function noteSending({ id, whenlog }: Changed): void {
  noted.value = { ...noted.value, [id]: { whenlog: whenlog!, columns: [] } };
}

/** Notes which columns of a prospect the user changes now, given the prospect as it was before. */
export function noteEdits(before: Changed, whenlog: number, columns: readonly string[]): void {
  const earlier = editedColumns(before);
  if (earlier) noted.value = { ...noted.value, [before.id]: { whenlog, columns: [...new Set([...earlier, ...columns])] } };
}

/** Forgets what was changed up to a time, because the server has it now. */
export function forgetEdits({ id }: Changed, until: number | null): void {
  const { [id]: edits, ...others } = noted.value;
  if (edits?.whenlog === until) noted.value = others;
}
