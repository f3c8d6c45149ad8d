// Synchronises the address book of a company, also with older servers.
import { idO_inserisciListini, priceList } from '#articles/price-lists.ts';
import { step } from '#base/failure.ts';
import { among, asId, asNumber, asText, listOf, needed, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { syncContacts } from '#contacts/download/contacts.ts';
import { idRubr_syncInfoCom } from '#contacts/fetch/terms.ts';
import type { Kind } from '#contacts/person.ts';
import { keyOf, personWith, type PersonRecord } from '#contacts/record.ts';
import { removeUnlisted, tellKept } from '#contacts/remove.ts';
import { knownPeople, storePeople } from '#contacts/store.ts';
import { syncClasses } from '#core/classes/download.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { listFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { forzaSyncRubr, syncInfoComArray } from '#database/flags.ts';

/** The companies whose address book came from an older server. It leaves out mail addresses and more, so a newer server must send everything again. */
const incomplete = stored<readonly number[]>('contactsOfOlderServer', []);

/** Downloads what has changed in the address book since a time, or everything. After an upgrade of the app everything may be needed once more. */
export async function idS_eseguiRubr(db: Sql, company: number, since?: number): Promise<void> {
  const needsAll = [...forzaSyncRubr.value, ...syncInfoComArray.value].some((id) => Number(id) === company);
  const from = needsAll ? undefined : since;
  const others = incomplete.value.filter((id) => id !== company);
  try {
    await syncContacts(db, company, incomplete.value.includes(company) ? undefined : from);
    incomplete.value = others;
  } catch (error) {
    if ((error as ServerError).status !== 404) throw error;
    await idExtSyncSogg(db, company, from);
    incomplete.value = [...others, company];
  }
  forzaSyncRubr.value = forzaSyncRubr.value.filter((id) => Number(id) !== company);
  syncInfoComArray.value = syncInfoComArray.value.filter((id) => Number(id) !== company);
}

/** A person as older servers send it. */
const olderRecord = personWith({
  /** What happened to the person: I added, M changed, C deleted, L only its price lists have changed. */
  tpm: among('I', 'M', 'C', 'L'),
  in: asText,
  /** These servers can't be asked for it, so 0 takes it away. */
  id_iva_pra_man: asNumber,
  lis: listOf(recordOf({ pr: asNumber, id: needed(asId), ls: priceList }), 'id'),
});

/** Does the same with an older server, which sends the whole address book in one reply. */
async function idExtSyncSogg(db: Sql, company: number, since?: number): Promise<void> {
  const aziende = since ? `${company}|${since}_` : `${company}_`;
  const records = await step('syncSog 1', listFromServer(db, 'GetContactsSync', { aziende }, 'sync', listOf(olderRecord)));
  if (!since && records.length === 0) return;
  const latest = new Map(records.filter(({ tpm }) => !since || tpm !== 'L').map((record) => [`${record.ti}${keyOf(record)}`, record]));
  const people = [...latest.values()].filter(({ tpm }) => tpm !== 'C')
    .map(({ in: ind, lis = [], ...person }): PersonRecord => ({
      ...person, ind, lis: since && lis.length === 0 ? undefined : lis.map(({ pr, id }) => ({ prg: pr, idl: id })), // a change without price lists leaves them
    }));
  const idsOf = (kind: Kind): string[] => people.filter(({ ti }) => ti === kind).map(keyOf);

  const everyone = since ? [...(await knownPeople(db, company, 'S')).keys()] : [];
  const prospects = await knownPeople(db, company, 'P');
  await idRubr_syncInfoCom(db, { company, customers: idsOf('S'), prospects: idsOf('P').filter((id) => prospects.get(id) !== 'unsent'), full: !since, older: true });
  await syncClasses(db, { area: 'sog', company, objects: idsOf('S'), everyone });
  await idO_inserisciListini(db, company, records.flatMap(({ lis = [] }) => lis.flatMap(({ ls }) => ls ?? [])));
  const kept: string[] = [];
  for (const kind of ['S', 'P', 'U', 'C'] as const) {
    await inBlocks({
      label: 'mob.Load_LoadingRubr', items: people.filter(({ ti }) => ti === kind), size: 500,
      ask: async (people) => people,
      async store(people) { await step('syncSog 2', storePeople(db, people, company)); },
    });
    const listed = new Set(idsOf(kind));
    const gone = [...(await knownPeople(db, company, kind)).keys()].filter((id) => (since ? latest.get(`${kind}${id}`)?.tpm === 'C' : !listed.has(id)));
    kept.push(...await removeUnlisted(db, company, kind, gone));
  }
  tellKept(kept);
}
