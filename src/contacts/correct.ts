// Corrections of a person's data on this device.
import { unsentOf } from '#contracts/of-person.ts';
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { AnasogRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';

type Correction = Readonly<Partial<AnasogRow>>;

/** What the user has changed of customers and prospects. `idsogrif` is the customer whose terms a prospect has. */
export const editedPeople = editedRows<AnasogRow & { readonly idsogrif?: string | null }>('anasog', ({ id, modificato }) => [id, modificato === 1]);

/** Stores data of a person that were corrected on this device. A prospect will be sent again; a customer stays like this until the server reports a change. */
export async function correctPerson(db: Sql, id: number, data: Correction): Promise<void> {
  const [before] = await db.select<AnasogRow>(sql`SELECT * FROM anasog WHERE id = ${id}`);
  if (!before) return;
  const changed = Object.entries(data).filter(([column, value]) => (before[column as keyof AnasogRow] ?? '') !== (value ?? ''));
  const changes = { ...Object.fromEntries(changed), modificato: 1, whenlog: Date.now() };
  await update(db, 'anasog', changes, sql`id = ${id}`);
  await editedPeople.note(db, before, changes);
}

/** What can be corrected in a contract. */
const fields = ['indirizzo', 'cap', 'localita', 'provincia', 'nazione', 'piva', 'cod_fisc', 'email', 'email2', 'tel', 'tel2', 'cell', 'iban', 'dban', 'modificato', 'whenlog'];

/**
 * The corrections that a download must not undo, by the ids of their customers. The back office gets them with the contract, so they stay until this is sent.
 * Of what an older app has corrected, nobody knows which fields it was.
 */
export async function unsentCorrections(db: Sql, company: number, customers: readonly string[]): Promise<ReadonlyMap<string, Correction>> {
  const corrected = await db.select<AnasogRow>(sql`
    SELECT * FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND modificato = 1 AND id_sogg IN ${oneOf(customers)}`);
  const unsent = await unsentOf(db, company, 'S', corrected.map(({ id_sogg }) => id_sogg!));
  return new Map(corrected.filter(({ id_sogg }) => unsent.includes(id_sogg!)).map((row) => {
    const edits = editedPeople.before(row);
    const kept = edits ? Object.keys(edits) : fields;
    return [row.id_sogg!, Object.fromEntries(Object.entries(row).filter(([column]) => kept.includes(column)))];
  }));
}
