// Prospects that were sent without an answer. The server may have taken them all the same. It knows a new one by its number on the device, too.
import type { Failure } from '#base/failure.ts';
import { concernsOnlyThis, refusalOf } from '#core/server/refusal.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { askForRecords } from '../fetch/server-records.ts';
import type { Person } from '../person.ts';
import { personRecord, rowOf, type PersonRecord } from '../record.ts';
import { takeIdentity } from './identity.ts';
import { editsOf, entryOf, type Field, type ProspectEntry } from './rules/entry.ts';

interface Attempt extends SentRow {
  /** What the server had in the fields that the user has changed, if it knows the prospect. */
  readonly before?: Partial<ProspectEntry>;
}

export const triedProspects = triedRows<Attempt>('anasog');

/** Asks the server for its copy of a prospect. */
const copyOf = async (db: Sql, { id_az_mrv, id_qel }: AnasogRow): Promise<PersonRecord | undefined> =>
  (await askForRecords(db, 'RUBR 4', { aziende: String(id_az_mrv), tipo: 'P', blocco: `'${id_qel}'`, puntuale: 'S' }, personRecord))?.[0];

/** The server's entries. It never sends the second mail address. */
const entriesIn = (copy: PersonRecord, { email2 }: AnasogRow): ProspectEntry => entryOf({ ...rowOf(copy, 0), email2 } as Person);

/**
 * Whether a change has arrived: the server has an entry of the user, or nothing is there as it was before. The office may have changed some of the same fields, but
 * hardly all of them.
 */
function hasArrived({ sent, before = {} }: Attempt, row: AnasogRow, copy: PersonRecord): boolean {
  const fields = Object.keys(before) as Field[];
  if (sent !== row.whenlog || fields.length === 0) return false; // the user has changed it again since, or there is nothing to compare
  const [there, here] = [entriesIn(copy, row), entryOf(row as Person)];
  return fields.some((field) => there[field] === here[field]) || fields.every((field) => there[field] !== before[field]);
}

/** Asks the server for its copy of a prospect that is about to be sent. There is none of a new one, and some servers don't tell. */
export const copyBefore = async (db: Sql, row: AnasogRow): Promise<PersonRecord | undefined> =>
  (row.id_qel! < 0 ? undefined : copyOf(db, row).catch((error) => {
    if (!concernsOnlyThis(error)) throw error;
    return undefined;
  }));

/** What is noted of a prospect that is about to be sent. If the server does not tell what it has of one that it knows, nobody can recognise the answer later. */
export function attemptFor(row: AnasogRow, copy?: PersonRecord): Attempt {
  if (!copy) return { sent: row.id_qel! < 0 ? row.whenlog : null };
  return { sent: row.whenlog, before: editsOf(entryOf(row as Person), entriesIn(copy, row)) };
}

/** Asks the server for the prospects of a company that were sent without an answer. One that it refuses to tell of does not stop a synchronisation. */
export async function recogniseProspects(db: Sql, company: number, which: Query = sql`TRUE`): Promise<void> {
  const rows = await db.select<AnasogRow>(sql`
    SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id IN ${oneOf(triedProspects.keys())} AND ${which}`);
  for (const row of rows) await recognise(db, row).catch((error: Failure) => { if (refusalOf(error) === undefined) throw error; });
}

/** Asks the server for one of them. The server's copy replaces the prospect, unless the user has changed it since. Once the server has told what it has, the attempt doesn't matter any more. */
async function recognise(db: Sql, row: AnasogRow): Promise<void> {
  const [copy, attempt] = [await copyOf(db, row), triedProspects.attempt(row.id)];
  const id = copy?.idc ?? 0;
  if (!copy || id <= 0) return;
  if (row.id_qel! < 0 || (attempt && hasArrived(attempt, row, copy))) await takeIdentity(db, row, { now: { tipo: 'P', id }, copy, sent: attempt?.sent });
  triedProspects.forget([row.id]);
}
