// Downloads the prices of articles.
import { step } from '#base/failure.ts';
import { among, asAmount, asCode, asId, asNumber, listOf, needed, recordOf, unlessZero, type Read } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { asksForFewPrices } from '#core/company/modules.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince, listFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import { safelyBefore, serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { getAppVersion } from '#device/identity.ts';
import { notePricesChange } from './missing.ts';

type Id = string | number;

/** A price as the server sends it. */
const itemPrice = recordOf({
  /** The id of this price. */
  uni: needed(asCode),
  /** The ids of its price list, article and colour. The colour 0 stands for all colours. */
  idl: asId,
  ida: asId,
  idc: asId,
  val: asAmount,
  sc1: asAmount,
  sc2: asAmount,
  sc3: asAmount,
  ids: asId,
  /** The customer, if the price is for one alone. */
  idsg: asId,
  dtin: asNumber,
  dtfi: asNumber,
  cdum: asCode,
  val2: asAmount,
  cdum2: asCode,
  id_divisione: unlessZero,
  /** What happened to the price: I added, M changed, C deleted. */
  tpm: among('I', 'M', 'C'),
});
const prices = listOf(itemPrice, 'uni');
type ItemPrice = Read<typeof itemPrice>;

type Ask = (payload: { readonly idprope: 'S' | 'N'; readonly artadd: string }) => Promise<readonly ItemPrice[]>;

/** Asks for the prices of a company. After the first call that an older server does not know, the older way is used. */
function asking(db: Sql, company: number, since?: number): Ask {
  const common = { aziende: companySince(company, since), appve: getAppVersion() }; // other calls have the version as text
  let isOlder = false;
  return async (payload) => {
    if (!isOlder) {
      try {
        return (await callServer(db, 'res/mobile/RestMobile/getItemPricesPOST', { ...common, ...payload }, 'response', recordOf({ addart: prices }))).addart ?? [];
      } catch (error) {
        if ((error as ServerError).status !== 404) throw error;
        isOlder = true;
      }
    }
    return listFromServer(db, 'res/mobile/RestMobile/getItemPrices', { ...common, ...payload }, 'addart', prices);
  };
}

/** Downloads prices by their ids, in requests of this size. */
export const downloadItemPrices = (db: Sql, company: number, ids: readonly Id[], size: number): Promise<void> =>
  download(db, { company, ids, size, ask: asking(db, company) });

/** Downloads the prices of a company that are not here, however old they are. */
export async function downloadMissingPrices(db: Sql, company: number): Promise<void> {
  const [ids, there] = [await idsFrom(asking(db, company)), await storedIds(db, sql`id_az_mrv = ${company}`)];
  await downloadItemPrices(db, company, ids.filter((id) => !there.has(id)), 500);
}

/** When the download of all prices of a company began, if it is not complete yet. Its prices have this time. */
export const unfinished = (company: number) => stored(`unfinishedPrices_${company}`, 0);

/** Downloads the prices of a company that have changed since a time, or all. This may take thousands of requests, so the next download continues it. */
export async function syncItemPrices(db: Sql, company: number, since?: number): Promise<void> {
  const ask = asking(db, company, since);
  const size = asksForFewPrices() ? 50 : 250;
  const ids = await idsFrom(ask);
  if (since || ids.length === 0) return download(db, { company, ids, size, ask, replaces: true });

  // An interrupted download continues here. The prices that it has brought are not asked for again, unless they have changed since it began.
  const begun = unfinished(company);
  const changed = begun.value ? await idsFrom(asking(db, company, safelyBefore(begun.value))) : [];
  const time = begun.value ||= serverTime();
  const own = sql`id_az_mrv = ${company}`;
  await step('ordini', db.run(sql`UPDATE listini_art SET dt_sync = NULL WHERE ${own} AND id_listino_app IN ${oneOf(changed)}`));
  const there = await storedIds(db, sql`${own} AND dt_sync = ${time}`);
  await download(db, { company, ids: ids.filter((id) => !there.has(id)), size, ask, time, full: true, replaces: true });
  await step('ordini', db.run(sql`DELETE FROM listini_art WHERE ${own} AND dt_sync IS NOT ${time}`)); // the server no longer lists them
}

const storedIds = async (db: Sql, condition: Query): Promise<ReadonlySet<string>> =>
  new Set((await step('ordini', db.select<{ id: string }>(sql`SELECT id_listino_app AS id FROM listini_art WHERE ${condition}`))).map(({ id }) => id));

const idsFrom = async (ask: Ask): Promise<string[]> => (await step('Prezzi - P1', ask({ idprope: 'S', artadd: '' }))).map(({ uni }) => uni);

interface Download extends Storing {
  readonly company: number;
  readonly ids: readonly Id[];
  readonly size: number;
  readonly ask: Ask;
  /** Whether prices change. An old one can go with the first block, and the new one come with the last. */
  readonly replaces?: boolean;
}

const download = (db: Sql, { company, ids, size, ask, replaces, ...storing }: Download): Promise<void> => inBlocks({
  label: 'mob.Load_ScaricoPrezzi', items: ids, size, atOnce: 6,
  ask: (ids) => step('PRZ 1', ask({ idprope: 'N', artadd: ids.map((id) => `|${id}`).join('') })),
  store(prices) {
    if (replaces) notePricesChange(company);
    return step('ordini - prz 2', storeItemPrices(db, company, prices, storing));
  },
});

interface Storing {
  /** The time of the download. All its prices have the same. */
  readonly time?: number;
  /** Whether all prices are downloaded. Then each is stored, whatever has happened to it before. */
  readonly full?: boolean;
}

/** Replaces prices by those that the server has sent. */
export const storeItemPrices = (db: Sql, company: number, prices: readonly ItemPrice[], { time = Date.now(), full = false }: Storing): Promise<void> => db.transaction(async (db) => {
  await db.run(sql`DELETE FROM listini_art WHERE id_az_mrv = ${company} AND id_listino_app IN ${oneOf(prices.map(({ uni }) => uni))}`);
  await insert(db, 'listini_art', prices.filter(({ tpm }) => full || tpm === 'I' || tpm === 'M').map((price) => ({
    id_listino_app: price.uni, id_az_mrv: company, id_listino: price.idl, id_articolo: price.ida, id_colore: price.idc,
    prezzo: price.val, sco1: price.sc1 || null, sco2: price.sc2 || null, sco3: price.sc3 || null, id_sconto: price.ids, id_soggetto: price.idsg,
    dt_inizio: price.dtin, dt_fine: price.dtfi, dt_sync: time, cod_um: price.cdum, valore_2: price.val2, cod_um_2: price.cdum2, id_divisione: price.id_divisione,
  })));
});
