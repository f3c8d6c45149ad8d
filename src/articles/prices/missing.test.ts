import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { syncCompanyArea } from '#core/area.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { forgetSync, idO_updateDataPuntuale, idOrd_updateDataSync } from '#core/last-sync.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { articleCategories, discounts } from '../../../backoffice/articles/discounts.ts';
import { priceId, prices } from '../../../backoffice/articles/prices.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { headerWith } from '../../../test/order.ts';
import { idArt_syncArticoli } from '../download/articles.ts';
import { syncPriceLists } from './download.ts';
import { acceptsMissingPrices, pricedLists } from './missing.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  await idS_getDitteUtente(db, 'art');
  await settaAziendaDefault(db, 1);
  await giveList('104', '1');
});

const giveList = (customer: string, list: string, place = 1): Promise<number> =>
  db.run(sql`INSERT INTO sog_listini (id_soggetto, id_az_mrv, progressivo, id_listino) VALUES (${customer}, 1, ${place}, ${list})`);

const sync = (): Promise<void> => syncCompanyArea(db, { code: '_LIST', run: syncPriceLists }, 1);

/** What the user is told before he writes an order for a customer. */
async function told(customer = '104', AHUPV = 'L'): Promise<string[]> {
  const alerts = answerAlerts().mockClear();
  await acceptsMissingPrices(db, headerWith({ AHUPV }, { customer }));
  return (['mob.Doc_MissingPrices', 'mob.Doc_MissingSales'] as const).filter((key) => JSON.stringify(alerts.mock.calls).includes(text(key)));
}

const pricesOf = async (list: string): Promise<number> => (await db.select(sql`SELECT id FROM listini_art WHERE id_az_mrv = 1 AND id_listino = ${list}`)).length;

/** All that an article can cost. */
const costs = async (): Promise<string> => JSON.stringify([
  await db.select(sql`SELECT id_listino_app, prezzo FROM listini_art ORDER BY id_listino_app`),
  await db.select(sql`SELECT id_tab_scm, id_cat_art_t, sco1 FROM tab_scm ORDER BY id_tab_scm`),
  await db.select(sql`SELECT id_cat_art_t, cod_tpcls, id_classif FROM cat_art_r ORDER BY id_cat_art_t, id_classif`),
]);

test('wherever a download of prices breaks off, the user is told as soon as something has changed, and until the next one is complete', async () => {
  await sync();
  expect(await told()).toEqual([]);
  const [before, old] = [await db.export(), await costs()];
  for (let article = 1001; article <= 1130; article++) for (const kind of [0, 1]) prices.change(onServer(1), priceId(String(article), kind), { fields: { val: 7.35 } });
  discounts.change(onServer(1), '1', { fields: { sco1: 30 } });
  articleCategories.change(onServer(1), '1', { fields: { rules: [['C1', 'C11']] } });
  const outcomes: string[] = [];
  for (let broken = 1, isComplete = false; !isComplete; broken++) {
    await db.import(before);
    let requests = 0;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (++requests === broken) throw new TypeError('Failed to fetch');
      return answer(new Request(url, init));
    });
    isComplete = await sync().then(() => true, () => false);
    const hasChanged = await costs() !== old;
    outcomes.push(`${isComplete ? 'complete' : hasChanged ? 'changed' : 'old'}: ${(await told()).join()}`);
    vi.stubGlobal('fetch', (url: string, init: RequestInit) => answer(new Request(url, init)));
    await sync();
    expect(await told()).toEqual([]);
  }
  expect(new Set(outcomes)).toEqual(new Set(['old: ', 'changed: mob.Doc_MissingPrices', 'complete: ']));
});

test('a price list that is new to the device has all its prices after the next download, and only its customers are asked until then', async () => {
  await sync();
  const all = await pricesOf('3');
  await db.run(sql`DELETE FROM listini_art WHERE id_listino = '3' AND id_articolo <> '1001'`); // the price of an article that came later is there already
  pricedLists(1).value = pricedLists(1).value.filter((id) => id !== '3');
  await giveList('105', '3', 2);
  expect([await told('104'), await told('105')]).toEqual([[], ['mob.Doc_MissingPrices']]);
  await sync();
  expect([await told('105'), await pricesOf('3')]).toEqual([[], all]);
});

test('nobody is asked for a list whose prices are there, for one that has none, once a download has looked for them, nor for one that is not used for prices', async () => {
  await sync();
  await giveList('105', '2'); // a new customer with a list that came with the first download
  await giveList('105', '98', 0);
  expect(await told('105')).toEqual([]);
  await giveList('105', '99');
  expect(await told('105')).toEqual(['mob.Doc_MissingPrices']);
  await sync();
  await db.run(sql`DELETE FROM sog_listini`);
  await sync();
  await giveList('106', '99');
  expect(await told('106')).toEqual([]);
});

test('a list whose prices the server has withdrawn is new again when a customer comes with it', async () => {
  await sync();
  for (const { id } of await db.select<{ id: string }>(sql`SELECT id_listino_app AS id FROM listini_art WHERE id_listino = '3'`)) prices.change(onServer(1), id, { gone: true });
  await forgetSync(db, 1, '_LIST');
  await sync();
  await giveList('105', '3');
  expect([await pricesOf('3'), await told('104'), await told('105')]).toEqual([0, [], ['mob.Doc_MissingPrices']]);
});

test('the user is told if the first synchronisation has ended among the articles, or before their prices, also in a company that was here before', async () => {
  pricedLists(1).value = ['1'];
  expect(await told()).toEqual([]); // there is nothing to order yet
  let blocks = 0;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.endsWith('syncArticoli') && ++blocks === 3) throw new TypeError('Failed to fetch'); // the first one is the list
    return answer(new Request(url, init));
  });
  await syncCompanyArea(db, { code: '_ARTI', run: idArt_syncArticoli }, 1).catch(() => {});
  expect(await db.select(sql`SELECT count(*) AS articles FROM articoli`)).toEqual([{ articles: 500 }]);
  expect(await told()).toEqual(['mob.Doc_MissingPrices']);
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => answer(new Request(url, init)));
  await syncCompanyArea(db, { code: '_ARTI', run: idArt_syncArticoli }, 1);
  expect(await told()).toEqual(['mob.Doc_MissingPrices']);
  await sync();
  expect(await told()).toEqual([]);
});

test('if the last sales count, the user is told until the documents of the customer or of the company were downloaded', async () => {
  expect([await told('104', 'S'), await told('104', 'LC'), await told('104', 'L'), await told('104', 'N')]).toEqual([['mob.Doc_MissingSales'], ['mob.Doc_MissingSales'], [], []]);
  await idO_updateDataPuntuale(db, { area: '_DOCU', tp_object: 'SOG_S', id_object: '104', id_ditta: 1, whenlog: Date.now() });
  expect([await told('104', 'S'), await told('105', 'S')]).toEqual([[], ['mob.Doc_MissingSales']]);
  await idOrd_updateDataSync(db, 1, '_DOCU', Date.now());
  expect(await told('105', 'S')).toEqual([]);
});
