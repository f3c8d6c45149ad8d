// The people in the list of the address book: the results of a search, or others that were put there.
import { batch } from '@preact/signals-core';
import { shared } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { Source } from '#ui/source.ts';
import { subjectOpen } from './opened.ts';
import type { Person, Visit } from './person.ts';
import { customersFound, searchText } from './search.ts';

export type ListedPerson = Person & Partial<Visit>;

export interface Listing extends Source<ListedPerson> {
  readonly kind: 'none' | 'search' | 'recent' | 'round' | 'given';
  page(offset: number, limit: number): Promise<ListedPerson[]>;
}

export const nobody: Listing = { kind: 'none', tables: [], page: async () => [] };

/** What the list shows. To change it, use `list`. */
export const listing = shared(nobody);

/** Shows other people in the list. The search text stays only for its own results. */
export const list = (next: Listing): void => batch(() => {
  listing.value = next;
  if (next.kind !== 'search') searchText.value = '';
  subjectOpen.value = false;
});

/** Lists the given people, in their order. */
export function idRubr_caricaInStoreContactList(db: Sql, people: readonly Person[]): void {
  const ids = people.map(({ id }) => id);
  list({ kind: 'given', tables: ['anasog'], page: async (offset, limit) => (await peopleById(db, ids)).slice(offset, offset + limit) });
}

/** Reads people by the ids of their rows, in that order. Deleted ones are left out. */
async function peopleById(db: Sql, ids: readonly number[]): Promise<Person[]> {
  const people = await db.select<Person>(sql`SELECT * FROM vsg_anasog WHERE id IN ${oneOf(ids)}`);
  return ids.flatMap((id) => people.find((person) => person.id === id) ?? []);
}

/** The ids of all customers in the list, also of those that are not loaded yet. */
export async function customersListed(db: Sql): Promise<string[]> {
  if (listing.value.kind === 'search') return customersFound(db, searchText.value);
  const people = await listing.value.page(0, Number.MAX_SAFE_INTEGER);
  return people.flatMap(({ tipo, id_sogg }) => (tipo === 'S' && id_sogg ? id_sogg : []));
}
