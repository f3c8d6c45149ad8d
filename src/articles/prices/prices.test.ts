import { beforeEach, expect, test, vi } from 'vitest';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { blockPerTabScm, syncListiniArtArray } from '#database/flags.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { articleCategories, customerCategories, discounts } from '../../../backoffice/articles/discounts.ts';
import { priceId, prices } from '../../../backoffice/articles/prices.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { syncPriceLists } from './download.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  await idS_getDitteUtente(db, 'art');
  await db.runMany("INSERT INTO sog_listini (id_soggetto, id_az_mrv, progressivo, id_listino) VALUES ('104', ?, 1, ?)", [[1, '1'], [1, '5'], [2, '1']]);
});

/** Everything about the prices of a company, in an order that does not depend on the download. */
async function content(company: number): Promise<string[]> {
  const tables = { listini: 'id_ditta', listini_art: 'id_az_mrv', tab_scm: 'ditta', cat_art_t: 'ditta', cat_art_r: 'ditta', cat_sog_t: 'ditta', cat_sog_r: 'ditta' };
  const rows = await Promise.all(Object.entries(tables).map(async ([table, of]) => {
    const all = await db.select<object>({ text: `SELECT * FROM ${table} WHERE ${of} = ?`, params: [company] });
    return all.map((row) => JSON.stringify({ table, ...row, id: 0, dt_sync: 0 }));
  }));
  return rows.flat().sort();
}

const priceOf = async (id: string, company = 1): Promise<unknown> =>
  (await db.select<{ prezzo: number }>(sql`SELECT prezzo FROM listini_art WHERE id_az_mrv = ${company} AND id_listino_app = ${id}`)).map(({ prezzo }) => prezzo);

test.each(['later', 'second full'])('wherever a %s download breaks off, nothing is lost, and the next one completes it', async (which) => {
  await syncPriceLists(db, 1);
  const since = which === 'later' ? Date.now() - 1 : undefined;
  const who = onServer(1);
  prices.change(who, priceId('1001', 0), { fields: { val: 7.35 } });
  prices.change(who, priceId('1002', 0), { gone: true });
  discounts.change(who, '1', { fields: { sco1: 30 } });
  discounts.change(who, '2', { gone: true });
  discounts.change(who, '6', { fields: { idcats: '4', idcata: '1', ord: 1, sco1: 12 } });
  articleCategories.change(who, '1', { fields: { rules: [['C1', 'C11']] } });
  customerCategories.change(who, '3', { gone: true });
  customerCategories.change(who, '4', { fields: { ord: 4, rules: [['LIS', '3']] } });
  await expectToSurvive(db, () => syncPriceLists(db, 1, since), () => content(1));
  expect([await priceOf('10010'), await priceOf('10020')]).toEqual([[7.35], []]);
});

test('a first download that was interrupted continues where it was, with what has changed since', async () => {
  address.value = serverAddress(['missing=syncScoMag']);
  await expect(syncPriceLists(db, 1)).rejects.toThrow('LISSCM 0'); // all prices have come, but not the discounts
  await db.run(sql`DELETE FROM listini_art WHERE id_articolo > '1400'`);
  prices.change(onServer(1), priceId('1001', 0), { fields: { val: 7.35 } });
  prices.change(onServer(1), priceId('1002', 0), { gone: true });
  address.value = serverAddress();
  const fetch = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>((url, init) => answer(new Request(url, init)));
  vi.stubGlobal('fetch', fetch);
  const blocks = async (): Promise<number> => {
    fetch.mockClear();
    await syncPriceLists(db, 1);
    return fetch.mock.calls.filter(([url, init]) => url.endsWith('getItemPricesPOST') && (init!.body as string).includes('"idprope":"N"')).length;
  };
  expect(await blocks()).toBe(2);
  const continued = await content(1);
  expect(await blocks()).toBe(10);
  expect(continued).toEqual(await content(1));
  expect([await priceOf('10010'), await priceOf('10020')]).toEqual([[7.35], []]);
});

test('both companies have the same ids, but never touch the prices of the other one', async () => {
  await syncPriceLists(db, 1);
  const first = await content(1);
  await syncPriceLists(db, 2);
  expect(await content(1)).toEqual(first);
  expect(await priceOf('10010', 1)).not.toEqual(await priceOf('10010', 2));
  prices.change(onServer(1), priceId('1001', 0), { gone: true });
  await syncPriceLists(db, 1, Date.now() - 1000);
  expect([await priceOf('10010', 1), await priceOf('10010', 2)]).toEqual([[], [expect.any(Number)]]);
});

test.each(['getItemPricesPOST', 'getListini'])('an older server, which does not know %s, is asked in the older way', async (call) => {
  await syncPriceLists(db, 1);
  const complete = await content(1);
  await db.run(sql`DELETE FROM listini_art`);
  await db.run(sql`DELETE FROM listini`);
  address.value = serverAddress([`missing=${call}`]);
  await syncPriceLists(db, 1);
  expect(await content(1)).toEqual(complete);
});

test('a reply without its discounts deletes none; without its list those from the price lists go, but not those from the configuration', async () => {
  await syncPriceLists(db, 1);
  const complete = await content(1);
  address.value = serverAddress(['without=results']);
  await syncPriceLists(db, 1);
  expect(await content(1)).toEqual(complete);
  address.value = serverAddress(['without=tabscm']);
  await syncPriceLists(db, 1);
  expect(await db.select(sql`SELECT id_tab_scm, id_cat_sog_t FROM tab_scm`)).toEqual([{ id_tab_scm: null, id_cat_sog_t: 'A' }]);
});

test('after an upgrade that needs all prices again, a later download is a full one', async () => {
  [syncListiniArtArray.value, blockPerTabScm.value] = [[1, 2], ['1', '2']];
  await syncPriceLists(db, 1, Date.now());
  expect(await priceOf('10010')).toHaveLength(1);
  expect([syncListiniArtArray.value, blockPerTabScm.value]).toEqual([[2], ['2']]);
});

test('a price that can\'t be read is missing, and the others are there', async () => {
  prices.change(onServer(1), priceId('1001', 0), { fields: { val: '12,50' as never } });
  await syncPriceLists(db, 1);
  expect([await priceOf('10010'), await priceOf('10011')]).toEqual([[null], [expect.any(Number)]]);
});
