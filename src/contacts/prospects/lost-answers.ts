// New prospects that were sent without an answer. The server may have them all the same, under the number of the device and their id there.
import type { Failure } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { personRecord } from '../record.ts';
import { askForRecords } from '../server-records.ts';
import { takeIdentity } from './identity.ts';

/** When each prospect was last changed before it was sent. The key is company and id: "7|-12". */
const awaited = stored<Readonly<Record<string, number>>>('prospectsUnanswered', {});
const keyOf = ({ id_az_mrv, id_qel }: Pick<AnasogRow, 'id_az_mrv' | 'id_qel'>): string => `${id_az_mrv}|${id_qel}`;

/** Notes that a prospect is being sent. Only the first attempt without an answer counts: of a later one nobody knows whether it arrived. */
export function expectAnswer(row: AnasogRow): void {
  if (row.id_qel! < 0 && !isUnanswered(row)) awaited.value = { ...awaited.value, [keyOf(row)]: row.whenlog ?? 0 };
}

/** Notes that the answer has arrived and is stored. */
export function answered(row: Pick<AnasogRow, 'id_az_mrv' | 'id_qel'>): void {
  const { [keyOf(row)]: _, ...others } = awaited.value;
  awaited.value = others;
}

export const isUnanswered = (row: AnasogRow): boolean => keyOf(row) in awaited.value;

/** Reads a prospect by its company and `id_qel`. */
export async function prospectRow(db: Sql, company: number, prospect: number): Promise<AnasogRow | undefined> {
  const [row] = await db.select<AnasogRow>(sql`SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${prospect}`);
  return row;
}

/** Asks the server for all prospects of a company that were sent without an answer. One that it refuses to tell of does not stop a synchronisation. */
export async function recogniseProspects(db: Sql, company: number): Promise<void> {
  for (const key of Object.keys(awaited.value)) {
    const [id_az_mrv, id_qel] = key.split('|').map(Number) as [number, number];
    if (id_az_mrv !== company) continue;
    const row = await prospectRow(db, company, id_qel);
    if (row) await recognise(db, row).catch((error: Failure) => { if (!(error.cause as ServerError | undefined)?.refused) throw error; });
    else answered({ id_az_mrv, id_qel }); // it was deleted
  }
}

/** Asks the server for one of them, and returns its id there. The server's copy replaces the prospect, unless the user has changed it since. */
export async function recognise(db: Sql, row: AnasogRow): Promise<number | undefined> {
  const company = row.id_az_mrv!;
  const [record] = await askForRecords(db, 'RUBR 4', { aziende: String(company), tipo: 'P', blocco: `'${row.id_qel}'`, puntuale: 'S' }, personRecord) ?? [];
  const id = record?.idc ?? 0;
  if (!record || id <= 0) return undefined;
  await takeIdentity(db, row, { now: { tipo: 'P', id }, copy: record, changed: row.whenlog !== awaited.value[keyOf(row)] });
  answered(row);
  return id;
}
