import { storeCases } from '#cases/download/cases.ts';
import type { CaseRecord } from '#cases/download/record.ts';
import type { Sql } from '#database/database.ts';
import type { Who } from '../backoffice/call.ts';
import { casesOf } from '../backoffice/cases/demo.ts';
import { took } from './measure.ts';

const large: Who = { uuid: 'bench', company: 1, size: 'large' };
const BLOCK = 20;

/** Measures how long it takes to store the cases of the large company, in the blocks in which they are downloaded. */
export async function measureCases(db: Sql): Promise<Record<string, number>> {
  const records = casesOf(large).map(({ id, fields, steps }) => ({ ...fields, idPraT: id, righe: steps.slice(-1) } as unknown as CaseRecord));
  return {
    'storing 3,000 cases': await took(async () => {
      for (let at = 0; at < records.length; at += BLOCK) await storeCases(db, { company: 1, records: records.slice(at, at + BLOCK), before: new Map() });
    }),
  };
}
