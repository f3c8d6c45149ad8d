import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { listedClasses } from '#core/configuration/stored.ts';
import { idOrd_updateDataSync } from '#core/last-sync.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { forzaSyncCodAlt } from '#database/flags.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { answer } from '../../../backoffice/answer.ts';
import { changeArticle } from '../../../backoffice/articles/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { syncItemPrices } from '../prices/item-prices.ts';
import { idArt_estraiTaglia } from '../variants.ts';
import { idArt_syncArticoli } from './articles.ts';
import { removeArticles } from './store.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
  await idS_getDitteUtente(db, 'art');
});

const server = (url: string, init?: RequestInit): Promise<Response> => answer(new Request(url, init));

/** Everything that a company has of its articles, in an order that does not depend on the download. */
async function content(company: number): Promise<string[]> {
  const ofCompany = ['articoli', 'art_colori', 'colori', 'art_alt', 'attributi', 'listini_art'].map((table) => [table, `id_az_mrv = ${company}`]);
  const ofItsCode = ['art_conv_um', 'confezioni'].map((table) => [table, `cod_ditta = '00${company}'`]);
  const rows = await Promise.all([...ofCompany, ...ofItsCode].map(async ([table, condition]) => {
    const all = await db.select<object>({ text: `SELECT * FROM ${table} WHERE ${condition}`, params: [] });
    return all.map((row) => JSON.stringify({ table, ...row, id: 0, dt_sync: 0 }));
  }));
  return rows.flat().sort();
}

/** Downloads the articles and prices of a company, as its first synchronisation does. */
async function fill(company: number): Promise<void> {
  await idArt_syncArticoli(db, company);
  await syncItemPrices(db, company);
  await idOrd_updateDataSync(db, company, '_LIST', Date.now());
}

test.each([
  ['first', 2], ['second full', 1], ['later', 1],
])('wherever a %s download breaks off, nothing is lost, and the next one completes it', async (which, company) => {
  if (which !== 'first') await fill(company);
  const since = which === 'later' ? Date.now() - 1 : undefined;
  changeArticle(onServer(company), '1001', { fields: { dar: 'Cambiato' } });
  changeArticle(onServer(company), '1005', { gone: true });
  await removeArticles(db, company, ['1007']); // the user could not see this one until now
  await expectToSurvive(db, () => idArt_syncArticoli(db, company, since), () => content(company));
  const names = await db.select(sql`SELECT id_articolo AS id, descr_art = 'Cambiato' AS changed FROM articoli WHERE id_articolo IN ('1001', '1005', '1007') ORDER BY 1`);
  expect(names).toEqual([{ id: '1001', changed: 1 }, { id: '1007', changed: 0 }]);
});

test('an older server sends the same, and the articles that the user may see only now are asked for by their ids', async () => {
  await fill(1);
  const complete = await content(1);
  address.value = serverAddress(['missing=syncArticoli']);
  await idArt_syncArticoli(db, 1);
  expect(await content(1)).toEqual(complete);
  await removeArticles(db, 1, ['1005', '1007']);
  changeArticle(onServer(), '1001', { fields: { dar: 'Cambiato' } });
  changeArticle(onServer(), '1002', { gone: true });
  await idArt_syncArticoli(db, 1, Date.now() - 1000);
  const now = await content(1);
  expect(complete.filter((row) => !now.includes(row)).every((row) => /"100[12]"/.test(row))).toBe(true);
  expect(now.filter((row) => row.includes('"1002"'))).toEqual([]);
  expect(now.filter((row) => !complete.includes(row))).toEqual([expect.stringContaining('Cambiato')]);
});

test.each([{}, { articoli: [] }, { articoli: {} }, { articoli: { arti: [] } }])('when %j comes instead of the visible ids, the run fails and no article is deleted', async (reply) => {
  await idArt_syncArticoli(db, 2);
  const before = await content(2);
  vi.stubGlobal('fetch', async () => Response.json(reply));
  await expect(idArt_syncArticoli(db, 2)).rejects.toThrow(`ARTN 0 - ${text('mob.G_ErroreSconosciuto')}`);
  expect(await content(2)).toEqual(before);
});

test('an older server may send an article without a name: it is not stored, but its sizes are', async () => {
  const size = { idt: '1', ctg: 'Unica', pos: '1' };
  changeArticle(onServer(2), '9999', { fields: { ctpg: 'UNI', tag: [size] } });
  address.value = serverAddress(['missing=syncArticoli']);
  await idArt_syncArticoli(db, 2);
  expect(await idArt_estraiTaglia(2, 'UNI', { idt: '1' })).toEqual(size);
  expect((await content(2)).filter((row) => /"articoli".*"9999"/.test(row))).toEqual([]);
});

test('an article whose id has an apostrophe comes like the others', async () => {
  changeArticle(onServer(2), "O'9", { fields: { dar: 'Nuovo' } });
  await idArt_syncArticoli(db, 2);
  expect((await content(2)).filter((row) => /"articoli".*"O'9".*"Nuovo"/.test(row))).toHaveLength(1);
});

test('an article that comes without colours and seasons keeps those that it had until the next full download', async () => {
  const colours = async (): Promise<number> => (await db.select(sql`SELECT id FROM art_colori WHERE id_articolo = '1005'`)).length;
  await idArt_syncArticoli(db, 2);
  const all = await colours();
  changeArticle(onServer(2), '1005', { fields: { car: undefined! } });
  await idArt_syncArticoli(db, 2, Date.now() - 1000);
  expect([all > 0, await colours()]).toEqual([true, all]);
  await idArt_syncArticoli(db, 2);
  expect(await colours()).toBe(0);
});

test('what an article does not have is 0 or left out, and means the same', async () => {
  await fill(1);
  const before = await content(1);
  address.value = serverAddress(['bare']);
  await fill(1);
  expect(await content(1)).toEqual(before);
});

/** Doubles every element of every list, at all depths. */
const doubled = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.flatMap((element) => [doubled(element), doubled(element)]);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([member, value]) => [member, doubled(value)]));
};

test('a record that comes twice is stored once', async () => {
  await fill(1);
  const before = await content(1);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => Response.json(doubled(await (await server(url, init)).json())));
  await idArt_syncArticoli(db, 1);
  expect(await content(1)).toEqual(before);
});

test('an article that the user may no longer see leaves with all that belongs to it, but stays in the other company', async () => {
  await fill(1);
  await fill(2);
  const other = await content(2);
  await insert(db, 'art_tp_dec', [{ id_articolo: '1002', cod_tab_consegne: 'A' }]);
  await insert(db, 'catalogo', [[5, 1], [6, 1], [6, 2]].map(([id_padre, id_az_mrv]) => ({ id_padre: id_padre!, id_az_mrv: id_az_mrv! }))); // both have the second one
  await insert(db, 'catalogo_art', [5, 6].map((id_padre) => ({ id_padre, id_catalogo: 1, id_articolo: '1002' })));
  for (const company of [1, 2]) for (const code of ['VT1', 'TR1']) await dataFolder.write(`Articoli/ImgArticoli/${company}/${code}/${code}`, '');
  const pictures = async (company: number): Promise<string[]> => (await dataFolder.list(`Articoli/ImgArticoli/${company}`)).map(({ name }) => name);
  const links = (): Promise<object[]> => db.select(sql`SELECT cod_tab_consegne AS link FROM art_tp_dec UNION ALL SELECT id_padre FROM catalogo_art`);
  changeArticle(onServer(1), '1002', { gone: true });
  await idArt_syncArticoli(db, 1, Date.now() - 1000);
  expect((await content(1)).filter((row) => row.includes('"1002"'))).toEqual([]);
  expect([await content(2), await links()]).toEqual([other, [{ link: 'A' }, { link: 6 }]]);
  expect([await pictures(1), await pictures(2)]).toEqual([['TR1'], ['VT1', 'TR1']]);
  changeArticle(onServer(2), '1002', { gone: true });
  await idArt_syncArticoli(db, 2, Date.now() - 1000);
  expect(await links()).toEqual([]);
});

test('an interrupted download leaves no barcode of an article that was withdrawn afterwards: another one may have it now', async () => {
  await idArt_syncArticoli(db, 2);
  const before = await content(2);
  changeArticle(onServer(2), '9999', { fields: { dar: 'Nuovo' } });
  address.value = serverAddress(['refused-again=syncArticoli']);
  await expect(idArt_syncArticoli(db, 2, Date.now() - 1000)).rejects.toThrow('ARTN 5');
  address.value = serverAddress();
  changeArticle(onServer(2), '9999', { gone: true });
  await idArt_syncArticoli(db, 2, Date.now() - 1000);
  expect(await content(2)).toEqual(before);
});

test('a changed article gets its prices again, if it has any, but no pictures if the company wants them only when they are shown', async () => {
  await fill(2);
  const before = await content(2);
  await idOrd_updateDataSync(db, 2, '_IMAG', Date.now());
  await replaceSettings(db, { IMONL: 'S' }, 2);
  changeArticle(onServer(2), '1001', {});
  address.value = serverAddress(['without=uni']);
  const asked: string[] = [];
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    asked.push(init.body as string);
    return server(url, init);
  });
  await idArt_syncArticoli(db, 2, Date.now() - 1000);
  expect(asked.filter((body) => /"area":"img"|"artadd"/.test(body))).toEqual([]);
  expect(await content(2)).toEqual(before);
});

test('a new class is downloaded for all articles, and after an upgrade all their barcodes are', async () => {
  const codes = listedClasses('art', 'all', 1);
  codes.value = 'C1,C2';
  await idArt_syncArticoli(db, 1);
  const complete = await content(1);
  await db.run(sql`DELETE FROM art_alt`);
  forzaSyncCodAlt.value = ['1', '2'];
  codes.value = 'C2,C3';
  await idArt_syncArticoli(db, 1, Date.now());
  const counts = await db.select<{ cod_cls: string; n: number }>(sql`SELECT cod_cls, count(*) AS n FROM attributi GROUP BY 1`);
  expect(counts.map(({ cod_cls, n }) => [cod_cls, n > 300])).toEqual([['C2', true], ['C3', true]]);
  const ofCodes = (rows: readonly string[]): string[] => rows.filter((row) => row.includes('"art_alt"'));
  expect([ofCodes(await content(1)), forzaSyncCodAlt.value]).toEqual([ofCodes(complete), ['2']]);
});

test('articles that an earlier version hid are shown again, unless the server hides them, and those that it stored twice are there once', async () => {
  await idArt_syncArticoli(db, 2);
  const before = await content(2);
  const articles = await db.select<ArticoliRow>(sql`SELECT * FROM articoli`);
  await insert(db, 'articoli', articles.map((article) => ({ ...article, id: null })));
  await db.run(sql`UPDATE articoli SET visibile_sn = 'N' WHERE id_articolo > '1070'`);
  await idArt_syncArticoli(db, 2, Date.now());
  expect(await content(2)).toEqual(before);
});
