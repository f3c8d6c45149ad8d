import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { correctPerson } from '#contacts/correct.ts';
import { entryOf, trimmed, type ProspectEntry } from '#contacts/prospects/rules/entry.ts';
import type { Sql } from '#database/database.ts';
import { idOf, partyIn, storedProvince, withCorrected, type Role } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';
import { saveDraft } from './save.ts';

/** What the user can correct. */
const fields = ['indirizzo', 'localita', 'nazione', 'piva', 'cod_fisc', 'email', 'email2', 'tel', 'tel2', 'cell', 'cap', 'iban'] as const;

/** Stores the corrected data of a party in the address book, and takes them into the contract. */
export async function saveParty(db: Sql, role: Role, entry: ProspectEntry, dban: string): Promise<void> {
  const person = partyIn(draft.value, role)!;
  const corrected = {
    ...Object.fromEntries(fields.map((field) => [field, entry[field]])), cod_fisc: entry.cod_fisc.toUpperCase(),
    provincia: storedProvince(person.tipo, entry.provincia), dban,
  };
  // A download may have changed the rest. An IBAN that the office has written in groups is the same without blanks.
  const before: Readonly<Record<string, string | null>> = { ...trimmed(entryOf(person)), nazione: person.nazione, dban: person.dban?.trim() ?? null };
  const changed = Object.entries(corrected).filter(([column, value]) => (value || null) !== (before[column] || null));
  await correctPerson(db, person.id!, Object.fromEntries(changed)).catch(worded((reason) => `${text('mob.Cohv_SalvataggioAnagraficaFallito')} (${reason})`));
  draft.value = withCorrected(draft.value, role, await partyOf(db, person.tipo, idOf(person)) ?? { ...person, ...corrected });
  await saveDraft(db);
}
