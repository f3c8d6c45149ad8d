// New prospects that were sent without an answer. The server may have them all the same, under the number of the device and their id there.
import type { Failure } from '#base/failure.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { triedRows } from '#core/server/tried-rows.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { personRecord } from '../record.ts';
import { askForRecords } from '../server-records.ts';
import { takeIdentity } from './identity.ts';

/** They are kept with the `whenlog` that was sent. */
export const triedProspects = triedRows<number | null>('anasog');

/** Asks the server for the prospects of a company that were sent without an answer. One that it refuses to tell of does not stop a synchronisation. */
export async function recogniseProspects(db: Sql, company: number, which: Query = sql`TRUE`): Promise<void> {
  const rows = await db.select<AnasogRow>(sql`
    SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id_qel < 0 AND id IN ${oneOf(triedProspects.keys())} AND ${which}`);
  for (const row of rows) await recognise(db, row).catch((error: Failure) => { if (refusalOf(error) === undefined) throw error; });
}

/** Asks the server for one of them. The server's copy replaces the prospect, unless the user has changed it since. */
async function recognise(db: Sql, row: AnasogRow): Promise<void> {
  const [record] = await askForRecords(db, 'RUBR 4', { aziende: String(row.id_az_mrv), tipo: 'P', blocco: `'${row.id_qel}'`, puntuale: 'S' }, personRecord) ?? [];
  const id = record?.idc ?? 0;
  if (!record || id <= 0) return;
  await takeIdentity(db, row, { now: { tipo: 'P', id }, copy: record, sent: triedProspects.attempt(row.id) });
  triedProspects.forget([row.id]);
}
