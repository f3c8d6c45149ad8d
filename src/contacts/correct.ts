import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';

/** Stores data of a person that were corrected on this device. A prospect will be sent again; a customer stays like this until the server reports a change. */
export async function correctPerson(db: Sql, id: number, data: Readonly<Partial<AnasogRow>>): Promise<void> {
  const row = { ...data, modificato: 1, whenlog: Date.now() };
  await db.run({ text: `UPDATE anasog SET ${Object.keys(row).map((column) => `${column} = ?`).join()} WHERE id = ?`, params: [...Object.values(row), id] });
}
