// The numbers of documents. Types with the same numbering code share theirs.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Counter } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { typesOf } from './configuration.ts';
import type { DocumentHeader } from './header.ts';

/** The condition for the documents of a company that share their numbers. */
export async function numberedBy(company: number, code: string): Promise<Query> {
  const types = (await typesOf(company)).filter(({ cod_num }) => cod_num === code);
  return sql`(id_ditta = ${company} AND cod_doc IN ${oneOf(types.map(({ cod }) => cod))})`;
}

/** The counter for a new document in a season. It goes on after the documents of this device, because older versions of the app counted elsewhere. */
export async function counterFor(db: Sql, { id_ditta: company, cod_num: code }: DocumentHeader, season: string): Promise<Counter> {
  if (!deviceNumber.value) throw new Failure(`${text('mob.Doc_impCalcNumDoc')} ${text('mob.G_NoDeviceNumber')}`); // the server knows a new document by its number
  if (!code) throw new Failure(text('mob.Doc_impCalcNumDoc'));
  const [own] = await db.select<{ highest: number | null }>(sql`
    SELECT max(nr_doc_web) AS highest FROM documenti
    WHERE ${await numberedBy(company, code)} AND id_ese_stag = ${season} AND id_mob_crea = ${Number(deviceNumber.value)}`);
  return { company, code, season, first: (own!.highest ?? 0) + 1 };
}
