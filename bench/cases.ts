import { storeCases } from '#cases/download/cases.ts';
import type { CaseRecord } from '#cases/download/record.ts';
import type { Sql } from '#database/database.ts';
import type { Who } from '../backoffice/call.ts';
import { casesOf } from '../backoffice/cases/demo.ts';

const large: Who = { uuid: 'bench', company: 1, size: 'large' };
const BLOCK = 20;

/** The cases of the large company as the server sends them. */
export const sentCases = (): CaseRecord[] => casesOf(large).map(({ id, fields, steps }) => ({ ...fields, idPraT: id, righe: steps.slice(-1) } as unknown as CaseRecord));

/** Stores them in the blocks in which they are downloaded. */
export async function fillCases(db: Sql, cases: readonly CaseRecord[]): Promise<void> {
  for (let at = 0; at < cases.length; at += BLOCK) await storeCases(db, { company: 1, records: cases.slice(at, at + BLOCK), before: new Map() });
}
