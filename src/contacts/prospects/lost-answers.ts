// Prospects that were sent without an answer. The server may have taken them all the same. It knows a new one by its number on the device, too.
import type { Failure } from '#base/failure.ts';
import { concernsOnlyThis, refusalOf } from '#core/server/refusal.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { editedPeople } from '../correct.ts';
import { askForRecords } from '../fetch/server-records.ts';
import type { Person } from '../person.ts';
import { personRecord, rowOf, type PersonRecord } from '../record.ts';
import { takeIdentity } from './identity.ts';
import { editsOf, entryOf, type Field } from './rules/entry.ts';

export const triedProspects = triedRows<SentRow>('anasog');

/** Asks the server for its copy of a prospect. */
const copyOf = async (db: Sql, { id_az_mrv, id_qel }: AnasogRow): Promise<PersonRecord | undefined> =>
  (await askForRecords(db, 'RUBR 4', { aziende: String(id_az_mrv), tipo: 'P', blocco: `'${id_qel}'`, puntuale: 'S' }, personRecord))?.[0];

/**
 * Whether a change has arrived: the server has an entry of the user, or nothing is there as it was before. The office may have changed some of the same fields, but
 * hardly all of them.
 */
function hasArrived(row: AnasogRow, copy: PersonRecord): boolean {
  const had = { ...row, ...editedPeople.before(row) };
  const [before, here, there] = [entryOf(had as Person), entryOf(row as Person), entryOf({ ...had, ...rowOf(copy, 0) } as Person)]; // the server never sends the second mail address
  const fields = Object.keys(editsOf(before, here)) as Field[];
  return fields.some((field) => there[field] === here[field]) || (fields.length > 0 && fields.every((field) => there[field] !== before[field]));
}

/** Asks the server for its copy of a prospect that is about to be sent. There is none of a new one, and some servers don't tell. */
export const copyBefore = async (db: Sql, row: AnasogRow): Promise<PersonRecord | undefined> =>
  (row.id_qel! < 0 ? undefined : copyOf(db, row).catch((error) => {
    if (!concernsOnlyThis(error)) throw error;
    return undefined;
  }));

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
  if (row.id_qel! < 0 || (attempt?.sent === row.whenlog && hasArrived(row, copy))) await takeIdentity(db, row, { now: { tipo: 'P', id }, copy, sent: attempt?.sent });
  triedProspects.forget([row.id]);
}
