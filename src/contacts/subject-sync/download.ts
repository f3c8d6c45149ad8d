// Synchronises a single person without the rest of the address book.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import { follow, removeBelongings } from '../belongings.ts';
import { noteSuccessor } from '../current-key.ts';
import { fetchPerson, type WantedPerson } from '../fetch/person.ts';
import { customersFrom } from '../fetch/server-records.ts';
import { refreshSubject } from '../opened.ts';
import { recogniseProspects } from '../prospects/lost-answers.ts';
import { removePeople, tellKept } from '../remove.ts';

/** Downloads a person. One that the server no longer has is deleted, unless some of its data is unsent. */
export async function idSO_syncSingolaAnagrafica(db: Sql, wanted: WantedPerson): Promise<void> {
  const { company, kind, id } = wanted;
  if (!id.trim()) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')}<br>(SYNCANAG 0 : NO_ID)`);
  if (kind === 'P' && id.startsWith('-')) return recogniseProspects(db, company); // the server knows it only if an answer was lost
  if (!await fetchPerson(db, wanted)) await remove(db, wanted, { tipo: kind, id } as SubjectKey);
  await refreshSubject(db, company, { tipo: kind, id });
}

/** Deletes a customer or prospect that the server no longer has. What belongs to a prospect follows it if it has become a customer. */
async function remove(db: Sql, wanted: WantedPerson, subject: SubjectKey): Promise<void> {
  const { company, kind, id } = wanted;
  const customer = kind === 'P' ? await customerFrom(db, wanted) : undefined;
  tellKept(await step('DelAnag 1', db.transaction(async (db) => {
    if (customer) await follow(db, company, Number(id), customer);
    const kept = await removePeople(db, company, kind, [id]);
    if (kept.length > 0) return kept;
    if (customer) noteSuccessor(company, Number(id), customer);
    else await removeBelongings(db, company, subject);
    return [];
  })));
}

/** Finds and downloads the customer that the back office has made of a prospect. */
async function customerFrom(db: Sql, wanted: WantedPerson): Promise<SubjectKey | undefined> {
  const [found] = await customersFrom(db, wanted.company, [wanted.id]);
  if (!found) return undefined;
  await idSO_syncSingolaAnagrafica(db, { ...wanted, kind: 'S', id: found.s, since: 0 });
  return { tipo: 'S', id: found.s };
}
