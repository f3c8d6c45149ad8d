import { beforeEach, expect, test, vi } from 'vitest';
import { articleAreas } from '#articles/areas.ts';
import { stockArea } from '#articles/stock/area.ts';
import { text } from '#base/texts.ts';
import type { Area } from '#core/area.ts';
import type { Person } from '#contacts/person.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync } from '#core/last-sync.ts';
import { address, ServerError } from '#core/server/request.ts';
import { safelyBefore } from '#core/server/time.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import { getSyncRunning } from '#core/synchronising.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { connection } from '#device/network.ts';
import { idSO_syncDocPerSogg } from '#documents/exchange/area.ts';
import { answer } from '../../backoffice/answer.ts';
import { changeArticle } from '../../backoffice/articles/demo.ts';
import { change } from '../../backoffice/contacts/people.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { newDevice, onServer } from '../../test/log-in.ts';
import { areas } from './areas.ts';
import { forget } from './last-times.ts';
import { idS_eseguiAziendeSyncAll, syncAreas } from './run.ts';

let db: Database;
/** The calls that reached the server: their names, the companies they are about, and their times. */
let calls: { readonly name: string; readonly company: string; readonly time: number }[];
beforeEach(async () => {
  db = await newDevice();
  calls = [];
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => {
    const { pathname, searchParams } = new URL(url);
    const payload = searchParams.get('docIn') ?? init?.body as string | undefined; // a request for a picture has none
    const { docIn: [{ area = '', aziende = area }] } = JSON.parse(payload ?? '{"docIn":[{}]}');
    calls.push({ name: pathname.split('/').at(-1)!, company: String(aziende), time: Date.now() });
    return answer(new Request(url, init));
  });
});

const synchronised = (): string[] => Object.keys(getJsonLastSyncroDate());
/** What the areas asked first of each company. */
const asked = (name: string): string[] => [...new Set(calls.filter((call) => call.name === name).map(({ company }) => company))];

test('a run downloads the data of the chosen companies, and the next run what has changed since this one began', async () => {
  await idS_eseguiAziendeSyncAll(db, [2]);
  expect(synchronised()).toContain('2|_RUBR');
  expect(synchronised().filter((key) => !key.startsWith('2|'))).toEqual([]);
  await db.run(sql`UPDATE aziende SET syncro = 'N' WHERE id_az_mrv = 2`);
  await idS_eseguiAziendeSyncAll(db, [1, 2]);
  expect(synchronised()).toContain('1|_RUBR');
  expect(asked('getDitteUtente').slice(0, 3)).toEqual(['appver', 'az', 'sog']);
  const inFull = asked('syncRubrica').filter((company) => !company.includes('|')); // other areas ask for single subjects
  expect(inFull).toEqual(['2', '1']); // the second is switched off by now

  const first = calls.find(({ name, company }) => name === 'syncRubrica' && company === '1')!.time;
  const since = getJsonLastSyncroDate()['1|_RUBR'];
  expect(Number(since)).toBeLessThanOrEqual(first);
  calls = [];
  await idS_eseguiAziendeSyncAll(db, [1]);
  expect(asked('syncRubrica')[0]).toBe(`1|${safelyBefore(Number(since))}`);
});

test('the documents of one customer can be downloaded anew, although they were only downloaded with their company', async () => {
  const customer = { tipo: 'S', id_sogg: '104', id_az_mrv: 1 } as Person;
  await idOrd_updateDataSync(db, 1, '_DOCU', Date.now());
  await forget(db, customer, '_DOCU');
  await idSO_syncDocPerSogg(db, 1, { tipo: 'S', id: '104' });
  expect(asked('getDocs')[0]).toBe('1|0');
});

test('a customer that leaves the address book and comes back has everything again, also its own prices', async () => {
  const belongings = () => Promise.all([
    db.select(sql`SELECT rag_soc_1, cod_pagamento FROM anasog a JOIN info_com i ON i.id_ditta = id_az_mrv AND i.id_sogg = a.id_sogg WHERE a.id_sogg = '105' AND idProsp IS NULL`),
    db.select(sql`SELECT id_destinatario FROM destinatari WHERE id_sogg = 105 ORDER BY 1`),
    db.select(sql`SELECT id_listino FROM sog_listini WHERE id_soggetto = '105' ORDER BY 1`),
    db.select(sql`SELECT id_cls, codice FROM attributi WHERE area = 'sog' AND id_oggetto = '105' ORDER BY 1, 2`),
    db.select(sql`SELECT id_listino_app, prezzo FROM listini_art WHERE id_soggetto = '105' ORDER BY 1`),
  ]);
  await idS_eseguiAziendeSyncAll(db, [1]);
  const before = await belongings();
  expect(before.map((rows) => rows.length > 0)).toEqual([true, true, true, true, true]);
  await db.run(sql`UPDATE pratiche_t SET id_soggetto = NULL WHERE id_soggetto = '105'`); // the customer of a case stays
  address.value = serverAddress(['fewer']);
  await idS_eseguiAziendeSyncAll(db, [1]);
  const [person, , , , prices] = await belongings();
  expect([person, prices]).toEqual([[], []]);
  address.value = serverAddress();
  await idS_eseguiAziendeSyncAll(db, [1]);
  expect(await belongings()).toEqual(before);
});

test('an article that is withdrawn and comes back has everything again, also its pictures and its delivery table', async () => {
  const tables = { articoli: '', art_colori: '', art_alt: '', attributi: 'id_oggetto', listini_art: '', magazzino: '', catalogo_art: '', art_tp_dec: '', art_tp_dec_col: '' };
  const belongings = async () => [
    ...await Promise.all(Object.entries(tables).map(async ([table, column]) => {
      const rows = await db.select<object>({ text: `SELECT * FROM ${table} WHERE ${column || 'id_articolo'} = '1045'`, params: [] });
      return rows.map((row) => JSON.stringify({ ...row, id: 0, dt_sync: 0, whenlog: 0 })).sort();
    })),
    (await dataFolder.list('Articoli/ImgArticoli/1/GI5')).map(({ name }) => name),
  ];
  const sync = (): Promise<void> => syncAreas(db, [...articleAreas, stockArea], [1]);
  await sync();
  const before = await belongings();
  expect(before.map((rows) => rows.length > 0)).toEqual(before.map(() => true));
  changeArticle(onServer(1), '1045', { gone: true });
  await sync();
  expect(await belongings()).toEqual(before.map(() => []));
  changeArticle(onServer(1), '1045', {});
  await sync();
  expect(await belongings()).toEqual(before);
});

test("what has changed arrives although the device's clock is ahead of the server's, or was", async () => {
  const name = async () => (await db.select<{ rag_soc_1: string }>(sql`SELECT rag_soc_1 FROM anasog WHERE id_az_mrv = 2 AND id_sogg = '104'`))[0]!.rag_soc_1;
  address.value = serverAddress(['behind']);
  await idS_eseguiAziendeSyncAll(db, [2]);
  change(onServer(2), 'S', '104', { fields: { fn: 'Cambiata' } });
  await idS_eseguiAziendeSyncAll(db, [2]);
  expect(await name()).toBe('Cambiata');
  await idOrd_updateDataSync(db, 2, '_RUBR', Date.now() + 86_400_000);
  change(onServer(2), 'S', '104', { fields: { fn: 'Cambiata ancora' } });
  await idS_eseguiAziendeSyncAll(db, [2]);
  expect(await name()).toBe('Cambiata ancora');
});

test("an area notes the server's time even if its own first request tells how much the device's clock is ahead", async () => {
  address.value = serverAddress(['behind']);
  await syncAreas(db, areas.filter(({ code }) => code === '_GIRI'), [1]);
  expect(Number(getJsonLastSyncroDate()['1|_GIRI'])).toBeLessThan(Date.now() - 3_500_000);
});

test('a run that breaks off says where, and the next one completes it', async () => {
  address.value = serverAddress(['cut-off=getGirovisiteSync']);
  await expect(idS_eseguiAziendeSyncAll(db, [1, 2])).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( GVIS - 0`);
  expect(synchronised()).toEqual(expect.arrayContaining(['1|_RUBR', '2|_RUBR'])); // areas before it
  expect(synchronised()).not.toContain('1|_GIRI');
  expect(getSyncRunning()).toBe(false);
  address.value = serverAddress();
  await idS_eseguiAziendeSyncAll(db, [1, 2]);
  expect(synchronised()).toContain('1|_GIRI');
});

test('an area chooses its companies by their settings, may work before them, and may ask for the same changes again', async () => {
  const done: string[] = [];
  const area: Area = {
    code: '_MAGA', label: 'mob.G_Rubrica', tag: 'X', modules: ['_RUBR'], button: { id: 'x', label: 'mob.G_Rubrica' },
    async before(_, companies) { done.push(`before ${companies.join()}`); },
    async run(_, company, since) {
      done.push(`${company} since ${since ? 'the last time' : 'ever'}`);
      return company === 1 ? 'again' : undefined;
    },
  };
  await syncAreas(db, [area], [1, 2]);
  await syncAreas(db, [{ ...area, isFor: ({ settings }) => settings.PECSC === 'CONT' }], [1, 2]);
  await syncAreas(db, [{ ...area, isFor: ({ id }) => id === 2 }], [1, 2]);
  expect(done).toEqual([
    'before 1,2', '1 since ever', '2 since ever',
    'before 1,2', '1 since ever', '2 since the last time',
    'before 2', '2 since the last time',
  ]);
});

test('a company that the server refuses keeps no other one from its data, nor the user from what an area tells him at the end', async () => {
  const after = vi.fn<() => Promise<void>>();
  const area: Area = {
    code: '_RUBR', label: 'mob.G_Rubrica', tag: 'X', modules: ['_RUBR'], button: { id: 'x', label: 'mob.G_Rubrica' }, after,
    run: async (_, company) => { if (company === 1) throw new ServerError('Not your company', { status: 200, refused: true }); },
  };
  await expect(syncAreas(db, [area], [1, 2])).rejects.toThrow('Not your company');
  expect(synchronised()).toEqual(['2|_RUBR']);
  expect(after).toHaveBeenCalledOnce();
});

test('if the server refuses a company, the run ends for this one, and the others get everything', async () => {
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
    (url.endsWith('syncRubrica') && (init!.body as string).includes('"aziende":"2') ? new Response('', { status: 500 }) : answer(new Request(url, init))));
  await expect(idS_eseguiAziendeSyncAll(db, [1, 2])).rejects.toThrow('RUBR 3 - 500');
  expect(synchronised()).toEqual(expect.arrayContaining(['1|_RUBR', '1|_ARTI', '1|_LIST', '1|_MAGA', '1|_DOCU']));
  expect(synchronised().filter((key) => key.startsWith('2|'))).toEqual([]);
});

test('a run leaves out the articles if the chosen companies only have contracts; beside others they are needed', async () => {
  const withArticles = (): string[] => synchronised().filter((key) => key.endsWith('_ARTI')).sort();
  await idS_eseguiAziendeSyncAll(db, [3]);
  expect(withArticles()).toEqual([]);
  await idS_eseguiAziendeSyncAll(db, [2, 3]);
  expect(withArticles()).toEqual(['2|_ARTI', '3|_ARTI']);
});

test('technicians without documents learn with the prices which list those of spare parts are in now', async () => {
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = 'APPAT' AND valore NOT IN ('_PRCR', '_APPC')`);
  await db.run(sql`UPDATE cfg_prop SET valore = '9' WHERE codice = 'LSDEF'`);
  await syncAreas(db, articleAreas, [1]);
  expect(await db.select(sql`SELECT valore FROM cfg_prop WHERE codice = 'LSDEF' AND id_az_mrv = 1`)).toEqual([{ valore: '' }]);
});

test('a device without a number gets one before anything is downloaded, because the server counts by it', async () => {
  const number = deviceNumber.value;
  deviceNumber.value = '';
  await syncAreas(db, [], [1]);
  expect([calls.map(({ name }) => name), deviceNumber.value]).toEqual([['IsAbilitatoNavigazione'], number]);
});

test('there is one run at a time, and none without a network', async () => {
  const running = idS_eseguiAziendeSyncAll(db, [2]);
  await expect(idS_eseguiAziendeSyncAll(db, [2])).rejects.toThrow(text('mob.G_SyncInCorso'));
  await running;
  connection.value = 'none';
  await expect(idS_eseguiAziendeSyncAll(db, [2])).rejects.toThrow(text('mob.G_NoConnAlert'));
  connection.value = 'wifi';
  await idS_eseguiAziendeSyncAll(db, [2]);
});
