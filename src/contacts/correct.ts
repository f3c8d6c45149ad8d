import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';

/** Stores data of a person that were corrected on this device. */
export async function correctPerson(db: Sql, id: number, data: Readonly<Partial<AnasogRow>>): Promise<void> {
  await db.runMany(`UPDATE anasog SET ${Object.keys(data).map((column) => `${column} = ?`).join()}, modificato = 1 WHERE id = ?`, [[...Object.values(data), id]]);
}
