import { beforeEach, expect, test } from 'vitest';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { article, articleIds } from '../../../backoffice/articles/demo.ts';
import { changeStock } from '../../../backoffice/articles/stock.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { storeArticles } from '../download/store.ts';
import { idSyncMagaArt } from './download.ts';
import { idSMaga_insDatiMagazzino, stockRows } from './rows.ts';

let db: Database;
beforeEach(async () => {
  db = await newDevice();
  for (const company of [1, 2]) {
    const who = onServer(company);
    await storeArticles(db, company, [...articleIds(who).keys()].map((id) => article(who, id)!), true);
  }
});

const text = async (query: Query): Promise<string[]> => (await db.select<object>(query)).map((row) => Object.values(row).join(' ')).sort();

const stockOf = (company: number): Promise<string[]> => text(sql`
  SELECT id_articolo, id_colore, id_taglia, cod_dep, cod_cont, tpum, um, valore, dt_inizio FROM magazzino WHERE id_az_mrv = ${company}`);
const deliveries = async (): Promise<string[]> => (await Promise.all([
  text(sql`SELECT 'date', cod_ditta, cod_tab_consegne, d_consegna, stato FROM ord_decadi`),
  text(sql`SELECT 'table', cod_ditta, cod_decade, cod_campo_cont, cod_tab_cons_alt FROM tab_decadi`),
  text(sql`SELECT 'document', cod_ditta, cod_doc, cod_tab_consegne FROM ord_tp_dec`),
  text(sql`SELECT 'article', id_articolo, cod_tab_consegne FROM art_tp_dec`),
  text(sql`SELECT 'colour', id_articolo, id_colore, cod_tab_consegne FROM art_tp_dec_col`),
])).flat();

const content = async (): Promise<string[]> => [...await stockOf(1), ...await deliveries()];

test('each company gets its own stock, also of articles that both have', async () => {
  await idSyncMagaArt(db, 1);
  const first = await content();
  expect(first.filter((row) => row.includes(' K1 V '))).not.toEqual([]); // an account that only the delivery tables name, which have just come
  await idSyncMagaArt(db, 2);
  expect(await content()).toEqual(first);
  expect((await stockOf(2)).length).toBeGreaterThan(100);
});

test.each(['first', 'later'])('wherever a %s download breaks off, no article loses its stock, and the next one completes it', async (which) => {
  if (which === 'later') await idSyncMagaArt(db, 1);
  const since = which === 'later' ? Date.now() - 1 : undefined;
  changeStock(onServer(1), '1001', { quantity: 7 });
  changeStock(onServer(1), '1002', { quantity: 0 });
  changeStock(onServer(1), '1005', { table: 'D1' });
  await expectToSurvive(db, () => idSyncMagaArt(db, 1, since), content);
  expect(await content()).toEqual(expect.arrayContaining(['1001   01 ESI V PZ 7 ', 'article 1005 D1']));
  expect(await text(sql`SELECT cod_tab_consegne FROM art_tp_dec WHERE id_articolo = '1005'`)).toEqual(['D1']);
});

test('a list of changes that the server leaves out deletes nothing, but one that is always whole is empty then; without the stock itself the download fails', async () => {
  await idSyncMagaArt(db, 1);
  const before = await content();
  for (const missing of ['depositi', 'orddeca', 'art_tp_dec', 'tab_decadi', 'ord_tp_decadi']) {
    address.value = serverAddress([`without=${missing}`]);
    await idSyncMagaArt(db, 1, Date.now());
  }
  address.value = serverAddress(['without=righe']);
  await expect(idSyncMagaArt(db, 1)).rejects.toThrow('SyncMag 1');
  expect(await content()).toEqual(before);
  address.value = serverAddress(['without=art_tp_dec_col']);
  await idSyncMagaArt(db, 1, Date.now());
  expect(await content()).toEqual(before.filter((row) => !row.startsWith('colour')));
});

test('a company that begins to deliver in periods gets all its delivery tables', async () => {
  await idSyncMagaArt(db, 1);
  const complete = await content();
  for (const table of ['ord_decadi', 'tab_decadi', 'ord_tp_dec', 'art_tp_dec', 'art_tp_dec_col']) await db.run({ text: `DELETE FROM ${table}`, params: [] });
  await idSyncMagaArt(db, 1, Date.now());
  expect(await content()).toEqual(complete);
});

test('an article that two companies deliver in periods keeps its delivery table when only one of them is downloaded', async () => {
  await replaceSettings(db, { GEDEC: ' S' }, 2);
  await db.run(sql`INSERT INTO articoli (id_articolo, id_az_mrv) VALUES ('9', 1), ('1002', 3)`);
  await db.run(sql`INSERT INTO art_tp_dec (id_articolo, cod_tab_consegne) VALUES ('9', 'OLD'), ('1002', 'D7'), ('1004', 'E'), ('1004', 'D1')`);
  await db.run(sql`INSERT INTO ord_decadi (cod_tab_consegne, cod_ditta) VALUES ('E', 'other')`);
  changeStock(onServer(1), '1004', { table: 'D2' });
  const tableOf = (id: string) => text(sql`SELECT cod_tab_consegne FROM art_tp_dec WHERE id_articolo = ${id}`);
  await idSyncMagaArt(db, 1);
  expect([await tableOf('9'), await tableOf('1002'), await tableOf('1004')]).toEqual([[], ['D7'], ['D2', 'E']]);
});

test.each([
  ['471|31| |||V|PZ|12.5|', [{ id_colore: '31', id_taglia: null, cod_dep: '*', cod_cont: null, tpum: 'V', um: 'PZ', valore: 12.5, dt_inizio: null }]],
  ['471|0|0|01|ESI|V|PZ|3|', [{ id_colore: null, id_taglia: null, valore: 3 }]],
  ['471|||01|ESI|I|PZ|3|1766448000000', [{ id_colore: null, cod_dep: '01', cod_cont: 'ESI', valore: 3, dt_inizio: 1766448000000 }]],
  ['471|32||01|ESI|V|PZ|3|', []],
])('the row "%s" is stored if its colour is known', async (row, stored) => {
  await idSMaga_insDatiMagazzino(db, 1, { rows: stockRows(`;${row};`, expect.fail)!, colours: new Set(['31']), old: sql`TRUE` });
  expect(await db.select(sql`SELECT * FROM magazzino`)).toMatchObject(stored);
});
