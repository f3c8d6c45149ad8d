// The office corrects work, too, while the user has it open or no connection. Only what he has changed replaces something there.
import { stored } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { WorkRecord } from '../tree/record.ts';
import { columnsOf, combined, entriesOf, type Entries, type WorkWithSerials } from './rules/entries.ts';
import { storeSerials } from './serials.ts';

/** What the server had last of the rows that the user has changed, by their ids on the device. It has nothing of new rows. */
const begun = stored<Readonly<Record<number, Entries>>>('begun_pratiche_art', {});

/** A row, given by its id on the device, as the server has it. */
export type Version = readonly [row: number, entries: Entries];

/** Notes what the server has. Only what the user changes from now on is newer. */
export const noteBegun = (rows: readonly Version[]): void => { begun.value = { ...begun.value, ...Object.fromEntries(rows) }; };

/** Notes that the server has taken these rows. Those that don't wait any more are forgotten. */
export async function noteTaken(db: Sql, rows: readonly WorkWithSerials[]): Promise<void> {
  noteBegun(rows.map((row) => [row.id_pratica_art_app, entriesOf(row)]));
  const waiting = await db.select<{ key: number }>(sql`SELECT id_pratica_art_app AS key FROM pratiche_art WHERE sn_modificato = 'S'`);
  begun.value = Object.fromEntries(waiting.flatMap(({ key }) => (begun.value[key] ? [[key, begun.value[key]]] : [])));
}

interface Found {
  /** The row as the office has left it. */
  readonly record: WorkRecord;
  /** What was sent without an answer. */
  readonly sent: Entries | undefined;
  /** What the server has, unless it is the record. */
  readonly there?: Entries;
}

/** Takes over what the office has changed in a row. If the user has changed something else, it still has to be sent. The result is to be noted once this is committed. */
export async function takeCorrections(db: Sql, row: WorkWithSerials, { record, sent, there }: Found): Promise<Version> {
  const { id_pratica_art_app: key, matricole } = row;
  const now = entriesOf({ ...record, matricole: JSON.stringify(record.matricole ?? []) });
  const mine = entriesOf(row);
  const entries = combined(mine, now, [sent, begun.value[key]]);
  const isSame = (one: Entries, other: Entries): boolean => JSON.stringify(one) === JSON.stringify(other);
  const whenlog = isSame(entries, mine) ? row.whenlog : Math.max(row.whenlog ?? 0, record.whenlog ?? 0); // a download takes the row for as new as what is in it
  await update(db, 'pratiche_art', { ...columnsOf(entries), whenlog, sn_modificato: isSame(entries, there ?? now) ? 'N' : 'S' }, sql`id_pratica_art_app = ${key}`);
  if (entries.matricole !== matricole) await storeSerials(db, key, JSON.parse(entries.matricole) as string[]);
  return [key, there ?? now];
}
