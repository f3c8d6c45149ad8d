// Downloads the terms of customers and prospects, and their agents.
import { restoreOwnPrices } from '#articles/prices/own-prices.ts';
import { step } from '#base/failure.ts';
import { listOf, recordOf, type Read } from '#base/reading.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { listFromServer, recordFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { consigneeRecord, device_inserisciSogAddInfo, removeTerms, termsRecord, type Agent, type CommercialInfo } from '../terms.ts';

const entries = listOf(recordOf({ idsgg: termsRecord, iddest: recordOf({ iddest: listOf(consigneeRecord, 'idd') }) }));
type Entries = Read<typeof entries>;

interface Wanted {
  readonly company: number;
  /** The `id_sogg` of the customers. */
  readonly customers?: readonly string[];
  /** The `id_qel` of the prospects. */
  readonly prospects?: readonly string[];
  /** These are all customers and prospects of the company, so agents that none of them has are deleted. */
  readonly full?: boolean;
  /** The server is an older one, which does not send agents. */
  readonly older?: boolean;
}

/** Downloads the terms of customers and prospects, and deletes what the server no longer has of them. */
export async function idRubr_syncInfoCom(db: Sql, { company, customers = [], prospects = [], full = false, older = false }: Wanted): Promise<void> {
  await restoreOwnPrices(db, company, customers);
  const agents = new Map<string, readonly Agent[]>();
  const answered: Record<'S' | 'P', string[]> = { S: [], P: [] };
  for (const [kind, items] of [['S', customers], ['P', prospects]] as const) {
    await inBlocks({
      label: 'mob.Load_ScaricoInfo', items, size: older ? 100 : 400,
      ask: (ids) => step('RUBR 9', ask(db, company, ids.map((id) => `${id}_${kind}`).join('|') + (older ? '|' : ''), older)),
      async store(entries, ids) {
        if (!entries) return;
        for (const { idsgg: { idsgg, idProsp, agerif } = {} } of entries) if (agerif?.length) agents.set(`${idProsp ?? idsgg}_${kind}`, agerif);
        await store(db, company, entries, kind, ids);
        answered[kind].push(...ids);
      },
    });
  }
  if ((full || older) && agents.size === 0) return; // such a company keeps its agents elsewhere
  await step('RUBR 16', storeAgents(db, { company, customers: answered.S, prospects: answered.P, full }, agents));
}

/**
 * Returns undefined when the reply has no list; then all terms stay. Newer servers leave out customers without terms. From older ones an empty list
 * means nothing either, and some of them know the call only by its other method.
 */
async function ask(db: Sql, company: number, sogadd: string, older: boolean): Promise<Entries | undefined> {
  const payload = { aziende: `${company}_`, sogadd };
  const filled = (entries: Entries = []): Entries | undefined => (entries.length > 0 ? entries : undefined);
  try {
    const reply = await recordFromServer(
      db, 'res/mobile/RestMobile/getAddInfoPost', older ? payload : { ...payload, skipEmpty: 'S' }, 'addinfo', recordOf({ fineInfo: entries }),
    );
    return older ? filled(reply?.fineInfo) : reply?.fineInfo;
  } catch (error) {
    if (![0, 404].includes((error as ServerError).status)) throw error;
    return filled(await listFromServer(db, 'res/mobile/RestMobile/getAddInfo', payload, 'addinfo', entries));
  }
}

async function store(db: Sql, company: number, entries: Entries, kind: 'S' | 'P', ids: readonly string[]): Promise<void> {
  const terms = entries.map(({ idsgg = {} }) => idsgg);
  const consignees = new Map(entries.map(({ idsgg, iddest }) => [idsgg?.idsgg, iddest?.iddest]));
  const known = ids.filter((id) => !consignees.has(id) || consignees.get(id)); // a customer that comes without the list keeps its consignees
  await step('RUBR 19', db.transaction(async (db) => {
    await removeTerms(db, company, kind, ids);
    await device_inserisciSogAddInfo(db, company, terms.filter(hasContent),
      kind === 'S' ? known.map((idsgg) => ({ idsgg, iddest: consignees.get(idsgg) ?? [] })) : []);
  }));
}

/** Whether a record holds any terms. The ids alone are none, but a prospect may name the customer whose terms it has. */
function hasContent({ idsgg, idProsp, blocco, ...terms }: CommercialInfo): boolean {
  if (idProsp) return Boolean(idsgg);
  return (Boolean(blocco) && blocco !== 'N') || Object.entries(terms).some(([member, value]) =>
    member !== 'agerif' && (typeof value === 'string' ? value.trim() !== '' : value.length > 0));
}

/** Stores the agents of customers and prospects. A key of `received` is "104_S" for a customer or "71_P" for a prospect. */
export async function storeAgents(db: Sql, { company, customers = [], prospects = [], full }: Wanted, received: ReadonlyMap<string, readonly Agent[]>): Promise<void> {
  const names = new Map([...received.values()].flat().map(({ cod, rs1 }) => [cod, rs1]));
  const links = [...received].flatMap(([owner, agents]) => {
    const [id_anag, tp_anag] = owner.split('_') as [string, string];
    return agents.map(({ cod }) => ({ id_ditta: company, id_anag, tp_anag, cod_age: cod }));
  });
  await db.transaction(async (db) => {
    for (const [kind, ids] of [['S', customers], ['P', prospects]] as const) {
      await db.run(sql`DELETE FROM sog_age WHERE id_ditta = ${company} AND tp_anag = ${kind} AND id_anag IN ${oneOf(ids)}`);
    }
    await insert(db, 'sog_age', links);
    await db.run(sql`DELETE FROM agenti WHERE id_ditta = ${company} AND codice IN ${oneOf([...names.keys()])}`);
    if (full) await db.run(sql`DELETE FROM agenti WHERE id_ditta = ${company} AND codice NOT IN (SELECT cod_age FROM sog_age WHERE id_ditta = ${company})`);
    await insert(db, 'agenti', [...names].map(([codice, ragsoc]) => ({ id_ditta: company, codice, ragsoc })));
  });
}
