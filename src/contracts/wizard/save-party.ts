import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { correctPerson } from '#contacts/correct.ts';
import { editsOf, type ProspectEntry } from '#contacts/prospects/rules/entry.ts';
import type { Sql } from '#database/database.ts';
import { idOf, partyIn, withCorrected, type Role } from '../rules/parties.ts';
import { partyOf } from '../saved/load.ts';
import { draft } from './draft.ts';
import { saveDraft } from './save.ts';

/** Stores the corrected data of a party in the address book, and takes them into the contract. A download may have changed the rest. */
export async function saveParty(db: Sql, role: Role, entry: ProspectEntry): Promise<void> {
  const person = partyIn(draft.value, role)!;
  const corrected = editsOf(person, entry);
  await correctPerson(db, person.id!, corrected).catch(worded((reason) => `${text('mob.Cohv_SalvataggioAnagraficaFallito')} (${reason})`));
  draft.value = withCorrected(draft.value, role, await partyOf(db, person.tipo, idOf(person)) ?? { ...person, ...corrected });
  await saveDraft(db);
}
