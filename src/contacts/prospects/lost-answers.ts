// Prospects that were sent without an answer. The server may have taken them all the same. It knows a new one by its number on the device, too.
import { passOver } from '#core/server/refusal.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { askForPerson } from '../fetch/server-records.ts';
import { personRecord, type PersonRecord } from '../record.ts';
import { takeIdentity } from './identity.ts';
import { hasArrived, peopleAsSent, triedProspects, type SentPerson } from './versions.ts';

/** Asks the server for its copy of a prospect. */
const copyOf = (db: Sql, company: number, id: string | number): Promise<PersonRecord | undefined> =>
  askForPerson(db, { company, kind: 'P', id: String(id) }, personRecord);

/** Asks the server for its copy of a prospect that is about to be sent. There is none of a new one. */
export const copyBefore = async (db: Sql, company: number, id: string | number): Promise<PersonRecord | undefined> =>
  (Number(id) < 0 ? undefined : copyOf(db, company, id).catch(passOver));

/** Asks the server for the prospects of a company that were sent without an answer. */
export async function recogniseProspects(db: Sql, company: number): Promise<void> {
  for (const row of await peopleAsSent(db, sql`tipo = 'P' AND id_az_mrv = ${company} AND id IN ${oneOf(triedProspects.keys())}`)) {
    await recognise(db, row).catch(passOver);
  }
}

/** Asks the server for one of them. The server's copy replaces the prospect, unless the user has changed it since. Once the server has told what it has, the attempt doesn't matter any more. */
async function recognise(db: Sql, row: SentPerson): Promise<void> {
  const [copy, attempt] = [await copyOf(db, row.id_az_mrv!, row.id_qel!), triedProspects.attempt(row.id)];
  const id = copy?.idc ?? 0;
  if (copy && id > 0 && attempt && (row.id_qel! < 0 || hasArrived(attempt, copy))) await takeIdentity(db, row, { now: { tipo: 'P', id }, copy, attempt });
  triedProspects.forget([row.id]);
}
