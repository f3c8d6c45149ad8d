import { beforeEach, expect, test, vi } from 'vitest';
import { newArticles } from '#articles/download/new-articles.ts';
import { storeArticles } from '#articles/download/store.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idExt_readFileJson } from '#device/json-files.ts';
import { answer } from '../../backoffice/answer.ts';
import { catalogues } from '../../backoffice/articles/catalogues.ts';
import { article, articleIds, kinds } from '../../backoffice/articles/demo.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { expectToSurvive } from '../../test/broken-off.ts';
import { logIn, onServer } from '../../test/log-in.ts';
import { idS_GetCatalogs } from './download.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
});

/** All catalogues with their price lists, articles and files, in an order that does not depend on the download. */
async function content(): Promise<string[]> {
  const rows = await Promise.all(['catalogo', 'catalogo_listini', 'catalogo_art'].map(async (table) =>
    (await db.select<object>({ text: `SELECT * FROM ${table}`, params: [] })).map((row) => JSON.stringify({ table, ...row, id: 0, dt_syncro: 0 }))));
  const files = await Promise.all(['Cataloghi', 'Cataloghi/img-11', 'Cataloghi/img-12'].map(async (folder) =>
    (await dataFolder.list(folder)).map(({ name }) => `${folder}/${name}`)));
  return [...rows, ...files].flat().sort();
}

test('wherever a download breaks off, nothing is lost, and the next one completes it', async () => {
  await idS_GetCatalogs(db, 1);
  const since = Date.now() - 1;
  catalogues.change(onServer(1), '11', { fields: { descr: 'Cambiato', idl: '3', lines: ['Vernici', 'Sigillanti'] } });
  catalogues.change(onServer(1), '12', { gone: true });
  await expectToSurvive(db, () => idS_GetCatalogs(db, 1, since), content);
  expect(await db.select(sql`SELECT id_padre, descr FROM catalogo ORDER BY 1`)).toEqual([{ id_padre: 11, descr: 'Cambiato' }, { id_padre: 13, descr: 'Export' }]);
});

test('a catalogue has a tree, pictures, price lists and articles; an article can be in several nodes', async () => {
  await idS_GetCatalogs(db, 1);
  const { items, flt } = await idExt_readFileJson<{ items: { text: string }[]; flt: unknown[] }>('Cataloghi/12.json');
  expect([items.map(({ text }) => text), flt.length]).toEqual([['Abbigliamento', 'Ferramenta', 'Viteria'], 12]);
  expect((await dataFolder.list('Cataloghi/img-12')).map(({ name }) => name).sort()).toEqual(['1202', '1205', '1206']);
  expect(await db.select(sql`SELECT id_padre AS catalogue, group_concat(id_listino) AS lists FROM catalogo_listini GROUP BY id_padre`))
    .toEqual([{ catalogue: 11, lists: '1,2' }, { catalogue: 12, lists: '5,1' }, { catalogue: 13, lists: '6' }]);
  expect(await db.select(sql`SELECT id_catalogo FROM catalogo_art WHERE id_articolo = '1001' AND id_padre = 11`)).toHaveLength(3);
});

test('only changed catalogues are downloaded again, or all of them after articles have come', async () => {
  const asked = vi.fn<(url: string, init?: RequestInit) => Promise<Response>>((url, init) => answer(new Request(url, init)));
  vi.stubGlobal('fetch', asked);
  const articlesAsked = async (since?: number): Promise<number> => {
    asked.mockClear();
    await idS_GetCatalogs(db, 1, since);
    return asked.mock.calls.filter(([url]) => url.includes('getCataArt')).length;
  };
  expect(await articlesAsked()).toBe(3);
  catalogues.change(onServer(1), '12', { fields: { descr: 'Cambiato' } });
  expect(await articlesAsked(Date.now() - 1000)).toBe(1);
  newArticles(1).value = true;
  expect([await articlesAsked(Date.now()), await articlesAsked(Date.now())]).toEqual([3, 0]);
});

test('a catalogue that the user may see again is downloaded although it has not changed', async () => {
  await idS_GetCatalogs(db, 1);
  const before = await content();
  catalogues.change(onServer(1), '12', { gone: true });
  await idS_GetCatalogs(db, 1, Date.now() - 1000);
  expect(await db.select(sql`SELECT id FROM catalogo_art WHERE id_padre = 12`)).toEqual([]);
  catalogues.change(onServer(1), '12', {});
  await idS_GetCatalogs(db, 1, Date.now() + 1);
  expect(await content()).toEqual(before);
});

test('a catalogue that two companies have is complete for both, and stays as it is when one of them loses it', async () => {
  for (const company of [1, 2]) {
    const who = onServer(company);
    await storeArticles(db, company, [...articleIds(who).keys()].map((id) => article(who, id)!), true);
  }
  for (const company of [1, 2]) await idS_GetCatalogs(db, company);
  const before = await content();
  catalogues.change(onServer(2), '11', { fields: { descr: 'Catalogo generale', idl: '1', lines: [...new Set(kinds.map(({ line }) => line))] } });
  await idS_GetCatalogs(db, 2);
  catalogues.change(onServer(2), '11', { gone: true });
  await idS_GetCatalogs(db, 2);
  expect(await content()).toEqual(before);
});

test('what comes twice is downloaded once, and a broken record ends nothing', async () => {
  await idS_GetCatalogs(db, 1);
  const before = await content();
  address.value = serverAddress(['talkative']);
  const write = vi.spyOn(dataFolder, 'write');
  await idS_GetCatalogs(db, 1);
  expect(await content()).toEqual(before);
  const paths = write.mock.calls.map(([path]) => path);
  expect(paths).toEqual([...new Set(paths)]); // a browser can't write a file twice at once
});
