// The numbers of documents. They are counted for each device, numbering code and season, in the database, because other stores can lose their last write.
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { deviceNumber } from './server/tokens.ts';

export interface Counter {
  readonly company: number;
  /** The numbering code. */
  readonly code: string;
  /** The id of the season, or the year. */
  readonly season: string | number;
  /** The lowest number that may be given, if it is not 1. */
  readonly first?: number;
}

const keyOf = ({ company, code, season }: Counter): string => [company, deviceNumber.value, code, season].join('/');

/** The last number that was used, or the one before the lowest. */
async function lastNumber(db: Sql, counter: Counter): Promise<number> {
  const [row] = await db.select<{ valore: string }>(sql`SELECT valore FROM cfg_prop WHERE codice = ${keyOf(counter)} AND id_az_mrv IS NULL`);
  return Math.max(Number(row?.valore ?? -1), (counter.first ?? 1) - 1);
}

const write = (db: Sql, counter: Counter, number: number): Promise<void> => db.transaction(async (db) => {
  const key = keyOf(counter);
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = ${key} AND id_az_mrv IS NULL`);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, ambiente, whenlog) VALUES (${key}, ${String(number)}, 'P', ${Date.now()})`);
});

/** The number that the next document will probably get. */
export const idO_getNextNumeroDoc = async (db: Sql, counter: Counter): Promise<number> => await lastNumber(db, counter) + 1;

/** Takes the number that was shown to the user or, if it is used by now, the next one. The transaction that takes it must also store the document. */
export async function takeNumber(db: Sql, counter: Counter, shown = 0): Promise<number> {
  const number = Math.max(shown, await idO_getNextNumeroDoc(db, counter));
  await write(db, counter, number);
  return number;
}

/** Gives back the number of a document that is deleted, if it is the last one. */
export const returnNumber = (db: Sql, counter: Counter, number: number): Promise<void> => db.transaction(async (db) => {
  if (await lastNumber(db, counter) === number) await write(db, counter, number - 1);
});

/** Raises a counter to a number that the server knows. It is never lowered. */
export const raiseCounter = (db: Sql, counter: Counter, number: number): Promise<void> => db.transaction(async (db) => {
  if (number > await lastNumber(db, counter)) await write(db, counter, number);
});
