// Prospects that were sent without an answer. The server may have taken them all the same. It knows a new one by its number on the device, too.
import type { Failure } from '#base/failure.ts';
import { concernsOnlyThis, refusalOf } from '#core/server/refusal.ts';
import { triedRows, type SentRow } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { editedPeople, type SentPerson } from '../correct.ts';
import { askForRecords } from '../fetch/server-records.ts';
import { personRecord, rowOf, type PersonRecord } from '../record.ts';
import { readTerms } from '../terms.ts';
import { takeIdentity } from './identity.ts';

/** What is sent of a prospect. */
export interface Version {
  readonly row: SentPerson;
  /** What the server had where the user has changed it, if the server has told. */
  readonly before?: Partial<SentPerson>;
}

/** Older versions of the app didn't note what was sent. */
type Attempt = SentRow & Partial<Version>;

export const triedProspects = triedRows<Attempt>('anasog');

/** Prospects of a company as they are sent. */
export async function prospectsToSend(db: Sql, company: number, which: Query): Promise<SentPerson[]> {
  const rows = await db.select<AnasogRow>(sql`SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND ${which}`);
  return Promise.all(rows.map(async (row) => ({ ...row, idsogrif: (await readTerms(db, company, 'P', row.id_qel)).idsgg })));
}

/** Asks the server for its copy of a prospect. */
const copyOf = async (db: Sql, { id_az_mrv, id_qel }: AnasogRow): Promise<PersonRecord | undefined> =>
  (await askForRecords(db, 'RUBR 4', { aziende: String(id_az_mrv), tipo: 'P', blocco: `'${id_qel}'`, puntuale: 'S' }, personRecord))?.[0];

/** Asks the server for its copy of a prospect that is about to be sent. There is none of a new one, and some servers don't tell. */
export const copyBefore = async (db: Sql, row: AnasogRow): Promise<PersonRecord | undefined> =>
  (row.id_qel! < 0 ? undefined : copyOf(db, row).catch((error) => {
    if (!concernsOnlyThis(error)) throw error;
    return undefined;
  }));

/** Asks the server for the prospects of a company that were sent without an answer. One that it refuses to tell of does not stop a synchronisation. */
export async function recogniseProspects(db: Sql, company: number, which: Query = sql`TRUE`): Promise<void> {
  for (const row of await prospectsToSend(db, company, sql`id IN ${oneOf(triedProspects.keys())} AND ${which}`)) {
    await recognise(db, row).catch((error: Failure) => { if (refusalOf(error) === undefined) throw error; });
  }
}

/** Asks the server for one of them. The server's copy replaces the prospect, unless the user has changed it since. Once the server has told what it has, the attempt doesn't matter any more. */
async function recognise(db: Sql, row: SentPerson): Promise<void> {
  const [copy, attempt] = [await copyOf(db, row), triedProspects.attempt(row.id)];
  const id = copy?.idc ?? 0;
  if (copy && id > 0 && (row.id_qel! < 0 || hasArrived(attempt, copy))) {
    await takeIdentity(db, row, { now: { tipo: 'P', id }, copy, sent: attempt?.sent });
    if (attempt?.row && attempt.sent !== row.whenlog) await editedPeople.set(db, row, changed(attempt.row, row)); // only this is newer than what the server has
  }
  triedProspects.forget([row.id]);
}

/** Whether a change has arrived: nothing that the user has changed is on the server as it was before. The office may have corrected some of it since. */
function hasArrived(attempt: Attempt | undefined, copy: PersonRecord): boolean {
  if (!attempt?.row || !attempt.before) return false;
  const [mine, there] = [attempt.row, rowOf(copy, attempt.row.id_az_mrv!)].map((now) => changed(attempt.before!, now));
  return Object.keys(mine!).length > 0 && Object.keys(mine!).every((column) => column in there!);
}

/** The columns that have changed, as they were before. An empty text is nothing. */
const changed = (before: Partial<SentPerson>, now: object): Partial<SentPerson> =>
  Object.fromEntries(Object.entries(before).filter(([column, value]) => (value || null) !== ((now as Record<string, unknown>)[column] || null)));
