import { signal } from '@preact/signals-core';
import { beforeEach, expect, test, vi } from 'vitest';
import { company, settaAziendaDefault } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { pageOf } from '#ui/source.ts';
import { answer } from '../../../backoffice/answer.ts';
import { article, articleIds } from '../../../backoffice/articles/demo.ts';
import { changeStock } from '../../../backoffice/articles/stock.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { headerWith } from '../../../test/order.ts';
import { storeArticles } from '../download/store.ts';
import { noFilter } from '../list/filter.ts';
import { allArticles } from '../list/sources.ts';
import type { PricedArticle } from '../priced-article.ts';
import { idArt_estrazioneArticoli } from '../query/list.ts';
import { idSyncMagaArt } from './download.ts';
import { idSMaga_aggiornaDispOnline, idSMaga_getDispOnline, withNewestStock } from './online.ts';

const document = headerWith({ depositi: [{ cod: '01', desc: '' }] });

let db: Database;
/** The articles that each request asked for. */
let asked: string[];
/** The articles whose pictures each request asked for. */
const pictures: string[][] = [];
beforeEach(async () => {
  db = await newDevice();
  await settaAziendaDefault(db, 1);
  await storeArticles(db, 1, [...articleIds(onServer()).keys()].slice(0, 30).map((id) => article(onServer(), id)!), true);
  await idSyncMagaArt(db, 1);
  asked = [];
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    if (url.endsWith('getImmagini')) pictures.push([...(init.body as string).matchAll(/"id_art":"(.*?)"/g)].map(([, id]) => id!));
    if (url.endsWith('getMagDisp')) asked.push(/"artadd":"(.*?)"/.exec(init.body as string)![1]!);
    return answer(new Request(url, init));
  });
});

const MINUTE = 60_000;
const age = (minutes: number) => db.run(sql`UPDATE magazzino SET whenlog = ${Date.now() - minutes * MINUTE}`);
const page = (offset = 0, limit = 30, onlyAvailable = false) => idArt_estrazioneArticoli(db, { document, offset, limit, onlyAvailable });
const stockOf = (articles: readonly PricedArticle[], id: string) => articles.find(({ id_articolo }) => id_articolo === id)?.disp;
const otherRows = () => db.select(sql`SELECT * FROM magazzino WHERE id_articolo = '1001' AND cod_dep <> '01' ORDER BY id`);

test('old stock is refreshed in the warehouses of the document, and stays the same when the list is read again', async () => {
  await age(9);
  await idSMaga_aggiornaDispOnline(db, (await page()).filter(({ depositi }) => depositi), document);
  expect(asked).toEqual([]);
  await age(11);
  changeStock(onServer(), '1001', { quantity: 7 });
  changeStock(onServer(), '1002', { quantity: 0 });
  const others = await otherRows();
  const refreshed = await idSMaga_aggiornaDispOnline(db, await page(), document);
  expect([stockOf(refreshed, '1001'), stockOf(refreshed, '1002')]).toEqual([7, 0]);
  const again = await idSMaga_aggiornaDispOnline(db, await page(), document);
  expect(again).toEqual(await page());
  expect(again.map(({ disp }) => disp)).toEqual(refreshed.map(({ disp }) => disp));
  expect(await otherRows()).toEqual(others);
  expect(asked).toHaveLength(1); // not again for those that the warehouse doesn't have
  company.value = { ...company.value, settings: { ...company.value.settings, TVDIS: '0' } }; // stock is old at once
  await new Promise((later) => { setTimeout(later, 2); });
  await idSMaga_aggiornaDispOnline(db, await page(), document);
  expect(asked).toHaveLength(2);
});

test('an article that is sold out has no stock also if it is looked up alone, but other warehouses and accounts keep theirs', async () => {
  await db.run(sql`
    INSERT INTO magazzino (id_articolo, id_az_mrv, cod_dep, cod_cont, tpum, um, valore)
    VALUES ('1001', 1, '01', 'ESI', 'V', 'PZ', 5), ('1001', 1, '01', 'OTHER', 'V', 'PZ', 5), ('1001', 2, '01', 'ESI', 'V', 'PZ', 5)`);
  await age(11);
  const others = await db.select(sql`SELECT * FROM magazzino WHERE NOT (id_articolo = '1001' AND id_az_mrv = 1 AND cod_dep = '01' AND cod_cont <> 'OTHER') ORDER BY id`);
  const article = (await page()).filter(({ id_articolo }) => id_articolo === '1001');
  expect(article[0]!.disp).toBe(5);
  changeStock(onServer(), '1001', { quantity: 0 });
  expect(await idSMaga_aggiornaDispOnline(db, article, document)).toMatchObject([{ disp: 0 }]);
  expect(await db.select(sql`SELECT * FROM magazzino ORDER BY id`)).toEqual(others);
  await idSMaga_aggiornaDispOnline(db, article, headerWith({ depositi: [{ cod: '01', desc: '' }, { cod: '02', desc: '' }] }));
  expect(await db.select(sql`SELECT id_az_mrv, cod_dep, cod_cont FROM magazzino WHERE id_articolo = '1001' ORDER BY 1`)) // not even the total of all warehouses
    .toEqual([{ id_az_mrv: 1, cod_dep: '01', cod_cont: 'OTHER' }, { id_az_mrv: 2, cod_dep: '01', cod_cont: 'ESI' }]);
  await db.run(sql`UPDATE magazzino SET cod_dep = '*', cod_cont = 'ESI' WHERE id_articolo = '1001'`);
  await idSMaga_getDispOnline(db, ['1001'], ['01']);
  expect(await db.select(sql`SELECT 1 FROM magazzino WHERE id_articolo = '1001'`)).toHaveLength(2); // unless it is all that is known
});

test('a list doesn\'t wait for the server: the articles whose stock has changed get the new one later', async () => {
  await age(11);
  const source = withNewestStock(db, { tables: ['articoli', 'magazzino'], page }, document, false);
  const { disp } = (await page())[0]!;
  changeStock(onServer(), '1001', { quantity: 7 });
  const shown = await source.page(0, 30) as PricedArticle[];
  expect([asked, shown[0]!.disp]).toEqual([[], disp]);
  await expect.poll(async () => (await source.details!.changed(shown)).map(({ id_articolo, disp }) => [id_articolo, disp])).toEqual([['1001', 7]]);
});

test('a list of available articles goes on until a page is full, and shows each article once', async () => {
  await age(11);
  for (const id of articleIds(onServer()).keys()) if (Number(id) % 4) changeStock(onServer(), id, { quantity: 0 });
  const source = withNewestStock(db, { tables: ['articoli', 'magazzino'], page }, document, true);
  const listed: string[] = [];
  for (let last = false; !last;) {
    const next = await source.page(listed.length, 3) as { records: PricedArticle[]; last: boolean };
    listed.push(...next.records.map(({ id_articolo }) => id_articolo));
    last = next.last;
  }
  expect(listed).toEqual((await page(0, 30, true)).map(({ id_articolo }) => id_articolo));
  expect(listed.length).toBeGreaterThan(4);
  expect(asked.join().split(',').toSorted()).toEqual([...new Set(asked.join().split(','))].toSorted());
});

test('pictures that are loaded when they are shown are asked for once, and only for the articles that are listed', async () => {
  await replaceSettings(db, { IMONL: 'S' }, 1);
  await settaAziendaDefault(db, 1);
  for (const id of articleIds(onServer()).keys()) if (id !== '1004') changeStock(onServer(), id, { quantity: 0 });
  await db.run(sql`DELETE FROM magazzino WHERE id_articolo <> '1004'`);
  const source = allArticles(db, document, { filter: signal({ ...noFilter, onlyAvailable: 'S' }), typed: signal('') });
  pictures.length = 0;
  for (let i = 0; i < 2; i++) expect((await pageOf(source, 0, 5)).records.map(({ id_articolo }) => id_articolo)).toEqual(['1004']);
  expect(pictures).toEqual([['1004']]);
});

test('what the server refuses or leaves out changes nothing', async () => {
  await age(11);
  const before = await page();
  for (const failing of ['refused=getMagDisp', 'without=righe'] as const) {
    address.value = serverAddress([failing]);
    expect(await idSMaga_aggiornaDispOnline(db, before, document)).toEqual(before);
  }
  expect(await page()).toEqual(before);
});
