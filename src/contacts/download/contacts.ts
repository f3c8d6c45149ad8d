// Downloads the address book of a company.
import { idO_inserisciListini, priceList } from '#articles/price-lists.ts';
import { step, type Failure } from '#base/failure.ts';
import { mapOf, recordOf, type Read, type Reader } from '#base/reading.ts';
import type { TextKey } from '#base/texts.ts';
import { syncClasses } from '#core/classes/download.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { companySince } from '#core/server/calls.ts';
import { unanswered, type ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { follow, namedProspects } from '../belongings.ts';
import { askAddressBook, askForRecords, customersFrom } from '../fetch/server-records.ts';
import { idRubr_syncInfoCom } from '../fetch/terms.ts';
import type { Kind } from '../person.ts';
import { recogniseProspects } from '../prospects/lost-answers.ts';
import { personRecord } from '../record.ts';
import { removeUnlisted, tellKept } from '../remove.ts';
import { knownPeople, storePeople, type Stored } from '../store.ts';

/** The ids of people as JSON. The value is true for those that have changed. Null stands for nobody; when the member is missing, the server says nothing. */
const asIds: Reader<ReadonlyMap<string, boolean>> = (sent, odd) =>
  (sent === undefined ? undefined : new Map(Object.entries(mapOf<boolean>(Boolean)(JSON.parse(sent as string || '{}'), odd) ?? {})));

/** The people that the user may see. */
const visiblePeople = recordOf({ sog: asIds, pro: asIds, ute: asIds, con: asIds });
type Visible = Read<typeof visiblePeople>;

const kinds = [['S', 'sog'], ['P', 'pro'], ['U', 'ute'], ['C', 'con']] as const;

const labels: Readonly<Record<Kind | 'L', TextKey>> = {
  S: 'mob.Load_SincronizzoSoggetti', P: 'mob.Load_SincronizzoProspect', U: 'mob.Load_SincronizzoUtenti', C: 'mob.Load_SincronizzoContatti',
  L: 'mob.Load_SincronizzoListini',
};

interface Plan { readonly listed: readonly string[]; readonly wanted: readonly string[]; readonly gone: readonly string[] }

/**
 * Downloads what has changed in the address book of a company since a time, or everything.
 * An older server does not know this call. It fails with a ServerError of status 404 then, and nothing has changed.
 */
export async function syncContacts(db: Sql, company: number, since?: number): Promise<void> {
  const before = await step('RUBR 6', whoIsThere(db, company));
  const visible = await askWhoIsVisible(db, company, since);
  await recogniseProspects(db, company);
  const plans = plan(visible, { before, now: await step('RUBR 6', whoIsThere(db, company)) }, since);
  const [customers, prospects] = [plans.S.wanted, plans.P.wanted];
  await idRubr_syncInfoCom(db, { company, customers, prospects, full: !since });
  await syncClasses(db, { area: 'sog', company, objects: customers, everyone: since ? plans.S.listed : [] });
  const [lists, kept] = [new Set<string>(), [] as string[]];
  for (const [kind] of kinds) { // the people come last: after an interruption the stored ones are complete, and the others are asked for again
    await download(db, company, {
      tipo: kind, ids: plans[kind].wanted, record: personRecord,
      async store(people) {
        await storePeople(db, people, company);
        for (const { idl } of people.flatMap(({ lis = [] }) => lis)) lists.add(idl);
      },
    });
  }
  await downloadPriceLists(db, company, lists);
  await followCustomers(db, company, plans.P);
  for (const [kind] of kinds) kept.push(...await step('RUBR 3', removeUnlisted(db, company, kind, plans[kind].gone)));
  tellKept(kept);
}

async function askWhoIsVisible(db: Sql, company: number, since?: number): Promise<Visible> {
  const visible = await step('RUBR 3', askAddressBook(db, { aziende: companySince(company, since), prop: 'S' }, visiblePeople))
    .catch((error: Failure) => { throw (error.cause as ServerError | undefined)?.status === 404 ? error.cause : error; });
  if (Object.keys(visible).length === 0) throw unanswered();
  return visible;
}

/** The stored people of each kind by their ids. */
type There = Readonly<Record<Kind, ReadonlyMap<string, Stored>>>;

const whoIsThere = async (db: Sql, company: number): Promise<There> =>
  Object.fromEntries(await Promise.all(kinds.map(async ([kind]) => [kind, await knownPeople(db, company, kind)]))) as There;

/**
 * Compares the server's list with the people who are here now, and with those who were here before it was requested: only these can be gone. A person with unsent
 * changes is not downloaded. One that is incomplete is, even if the server reports no change.
 */
function plan(visible: Visible, { before, now }: { readonly before: There; readonly now: There }, since?: number): Record<Kind, Plan> {
  const plans = kinds.map(([kind, member]) => {
    const [listed, there] = [visible[member], now[kind]];
    if (!listed) return [kind, { listed: [], wanted: [], gone: [] }] as const;
    const wanted = [...listed].filter(([id, changed]) => there.get(id) !== 'unsent' && (!since || changed || there.get(id) !== 'complete')).map(([id]) => id);
    return [kind, { listed: [...listed.keys()], wanted, gone: [...before[kind].keys()].filter((id) => !listed.has(id)) }] as const;
  });
  if (plans.every(([, { listed }]) => listed.length === 0) && plans.some(([, { gone }]) => gone.length > 0)) throw unanswered(); // an empty list must be a mistake: it would delete the whole address book
  return Object.fromEntries<Plan>(plans) as Record<Kind, Plan>;
}

interface Download<T> {
  /** The kind of people, or L for price lists. */
  readonly tipo: Kind | 'L';
  readonly ids: readonly string[];
  readonly record: Reader<T>;
  store(records: readonly T[]): Promise<void>;
}

/** Downloads people or price lists by their ids. */
const download = <T>(db: Sql, company: number, { tipo, ids, record, store }: Download<T>): Promise<void> => inBlocks({
  label: labels[tipo], items: ids, size: tipo === 'L' ? 101 : 500,
  ask: (ids) => askForRecords(db, 'RUBR 4', { aziende: String(company), tipo, blocco: ids.map((id) => `'${id}'`).join() }, record),
  store: (records) => step('RUBR 7', store(records)),
});

/** The price lists of the people just received, and those that an interrupted download left without a name. */
async function downloadPriceLists(db: Sql, company: number, ids: ReadonlySet<string>): Promise<void> {
  const nameless = await db.select<{ id: string }>(sql`
    SELECT DISTINCT id_listino AS id FROM sog_listini WHERE id_az_mrv = ${company} AND id_listino NOT IN (SELECT id_listino FROM listini WHERE id_ditta = ${company})`);
  await download(db, company, {
    tipo: 'L', ids: [...new Set([...ids, ...nameless.map(({ id }) => id)])], record: priceList, store: (lists) => idO_inserisciListini(db, company, lists),
  });
}

/** When the back office has made a prospect a customer, everything of the prospect now belongs to the customer, also its place among those opened last. */
async function followCustomers(db: Sql, company: number, { listed, gone }: Plan): Promise<void> {
  const named = await step('RUBR 12', namedProspects(db, company));
  const unknown = [...new Set([...named, ...gone.map(Number)])].filter((id) => id > 0 && !listed.includes(String(id))); // only this device knows those below 0
  if (unknown.length === 0) return;
  const customers = await customersFrom(db, company, unknown);
  await step('RUBR 15', db.transaction(async (db) => {
    for (const { p, s } of customers) await follow(db, company, p, { tipo: 'S', id: s });
  }));
}
