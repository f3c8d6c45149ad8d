// Corrections of a person's data on this device.
import { differing } from '#base/changes.ts';
import { unsentOf } from '#contracts/of-person.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { address, entryOf } from './prospects/rules/entry.ts';
import { editedPeople, peopleAsSent, type SentPerson } from './prospects/versions.ts';

type Correction = Readonly<Partial<SentPerson>>;

/** Stores what the user has changed of a person. A prospect will be sent again; a customer stays like this until the server reports a change. */
export const correctPerson = (db: Sql, id: number, data: Correction): Promise<void> => db.transaction(async (db) => {
  const [before] = await peopleAsSent(db, sql`id = ${id}`);
  const edits = differing(data, before ?? data, [address]);
  if (!before || Object.keys(edits).length === 0) return;
  const changes = { ...edits, modificato: 1, whenlog: Date.now() };
  const { idsogrif: _, ...columns } = changes; // its terms have a table of their own
  await update(db, 'anasog', columns, sql`id = ${id}`);
  await editedPeople.note(db, before, changes);
});

/**
 * The corrections that a download must not undo, by the ids of their customers. The back office gets them with the contract, so they stay until this is sent.
 * Of what an older app has corrected, nobody knows which fields it was.
 */
export async function unsentCorrections(db: Sql, company: number, customers: readonly string[]): Promise<ReadonlyMap<string, Correction>> {
  const corrected = await db.select<AnasogRow>(sql`
    SELECT * FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND modificato = 1 AND id_sogg IN ${oneOf(customers)}`);
  const unsent = await unsentOf(db, company, 'S', corrected.map(({ id_sogg }) => id_sogg!));
  return new Map(corrected.filter(({ id_sogg }) => unsent.includes(id_sogg!)).map((row) => {
    const kept = [...Object.keys(editedPeople.before(row) ?? entryOf()), 'modificato', 'whenlog'];
    return [row.id_sogg!, Object.fromEntries(Object.entries(row).filter(([column]) => kept.includes(column)))];
  }));
}
