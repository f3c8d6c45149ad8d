import { beforeEach, expect, test, vi } from 'vitest';
import { text, type TextKey } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { safelyBefore } from '#core/server/time.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { change } from '../../../backoffice/contacts/people.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { syncContacts } from '../download/contacts.ts';
import { datiSog, idRubr_inizializzaCardDetail, infoComm } from '../opened.ts';
import type { Person } from '../person.ts';
import { removePeople } from '../remove.ts';
import { storePeople } from '../store.ts';
import { idExt_caricaInfoComSogPerId, idRubr_getAnagrafica } from '../subject.ts';
import { device_inserisciSogAddInfo, readTerms } from '../terms.ts';
import { idSO_lanciaSyncPunt, syncPerson } from './areas.ts';
import { idSO_syncSingolaAnagrafica } from './download.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  await logIn(db);
});

const sync = (id: string, kind: 'S' | 'P' = 'S') => idSO_syncSingolaAnagrafica(db, { company: 1, kind, id, terms: true, classes: true });

/** Opens a customer in the address book, from the list or from a visit round. */
async function choose(id: string, visit = {}): Promise<void> {
  const [customer] = await idRubr_getAnagrafica(db, 'S', id, 1);
  await idRubr_inizializzaCardDetail(db, { ...customer!, ...visit });
}

/** Everything that is stored about other people than a customer, as one text. */
const others = async (id: string) => JSON.stringify(await Promise.all([
  db.select(sql`SELECT * FROM anasog WHERE id_sogg <> ${id} AND manager_id_json_sog <> ${id} OR id_az_mrv = 2 ORDER BY id`),
  db.select(sql`SELECT * FROM info_com WHERE id_sogg <> ${id} OR id_ditta = 2 ORDER BY rowid`),
  db.select(sql`SELECT * FROM sog_age WHERE id_anag <> ${id} OR id_ditta = 2 ORDER BY id_anag, cod_age`),
  db.select(sql`SELECT id_ditta, codice, ragsoc FROM agenti ORDER BY id_ditta, codice`),
  db.select(sql`SELECT * FROM attributi WHERE id_oggetto <> ${id} OR id_az_mrv = 2 ORDER BY id_cls, codice`),
]));

test('a single customer is updated, and nobody else changes; the visit for which it was opened stays', async () => {
  await syncContacts(db, 1);
  await syncContacts(db, 2);
  const visit = { id: -1, prossima_data_mill: 1, id_destinatario: '1041', indirizzo: 'Via Nuova 2', localita: 'Lucca' };
  await choose('104', visit);
  const before = await others('104');
  change(onServer(), 'S', '104', { fields: { fn: 'New name', lis: [{ prg: 1, idl: '6' }] }, terms: { cdp: 'NEW', blocco: 'N' } });
  change(onServer(), 'S', '105', { fields: { fn: 'Somebody else' } });
  await sync('104');
  expect(await others('104')).toBe(before);
  expect(datiSog.value).toMatchObject({ rag_soc_1: 'New name', ...visit });
  expect(infoComm.value).toMatchObject({ cdp: 'NEW', listini: [{ codlis: 'Listino export' }] });
  expect(infoComm.value?.agerif?.length).toBeGreaterThan(0);
  await sync('105');
  expect(datiSog.value?.id_sogg).toBe('104');
});

test('the VAT code that a customer has in cases comes with it alone, and stays when the address book is downloaded', async () => {
  const code = async () => (await idRubr_getAnagrafica(db, 'S', '104', 1))[0]!.id_iva_pra_man;
  await syncContacts(db, 1);
  change(onServer(), 'S', '104', { fields: { id_iva_pra_man: '22' } });
  await sync('104');
  await syncContacts(db, 1);
  expect(await code()).toBe(22);
  change(onServer(), 'S', '104', { fields: { id_iva_pra_man: '' } });
  await sync('104');
  expect(await code()).toBe(0);
});

test('a customer that comes with a case or an event has its terms and classes at once, because its discounts depend on them', async () => {
  await idS_getDitteUtente(db, 'sog');
  await syncContacts(db, 1);
  const { terms } = await idExt_caricaInfoComSogPerId(db, '104', 'S');
  await removePeople(db, 1, 'S', ['104']); // it was a colleague's
  await idSO_syncSingolaAnagrafica(db, { company: 1, kind: 'S', id: '104' });
  expect(terms.cls).not.toEqual([]);
  expect((await idExt_caricaInfoComSogPerId(db, '104', 'S')).terms).toEqual(terms);
});

test('wherever the download of a new customer breaks off, it is here with its terms and classes, or not at all', async () => {
  await idS_getDitteUtente(db, 'sog');
  const content = async () => {
    const [customer] = await idRubr_getAnagrafica(db, 'S', '104', 1);
    return customer && JSON.stringify([await readTerms(db, 1, 'S', '104'), await db.select(sql`SELECT id_cls, codice FROM attributi WHERE id_oggetto = '104' ORDER BY id_cls, codice`)]);
  };
  const empty = await db.export();
  await sync('104');
  const complete = await content();
  const left: unknown[] = [];
  for (let broken = 1; left.at(-1) !== complete; broken++) {
    await db.import(empty);
    let requests = 0;
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (++requests >= broken) throw new TypeError('Failed to fetch');
      return answer(new Request(url, init));
    });
    await sync('104').catch(() => {});
    left.push(await content());
  }
  expect(left.length).toBeGreaterThan(3); // the customer, its terms and its classes
  expect(new Set(left)).toEqual(new Set([undefined, complete]));
});

test('a customer is here with its classes also if the server refuses its terms: who works on its case needs the address', async () => {
  await idS_getDitteUtente(db, 'sog');
  address.value = serverAddress(['refused=getAddInfoPost']);
  await expect(sync('104')).rejects.toThrow(text('mob.G_ImpossibileCaricareDati'));
  expect(await idRubr_getAnagrafica(db, 'S', '104', 1)).toHaveLength(1);
  expect(await db.select(sql`SELECT 1 FROM attributi WHERE id_oggetto = '104'`)).not.toEqual([]);
});

test('the contact persons of a customer are added and deleted with it', async () => {
  await syncContacts(db, 1);
  const contacts = () => db.select<{ id_qel: number }>(sql`SELECT id_qel FROM anasog WHERE tipo = 'C' AND manager_id_json_sog = '104' ORDER BY id_qel`);
  const [first, ...others] = (await contacts()).map(({ id_qel }) => id_qel);
  change(onServer(), 'C', String(first), { gone: true });
  change(onServer(), 'C', '500000', { fields: { idc: '500000', fn: 'New', mi: 0, mis: '104' } });
  await sync('104');
  expect(await contacts()).toEqual([...others, 500000].map((id_qel) => ({ id_qel })));
});

test('synchronising a user changes nothing of the prospect with the same id', async () => {
  await syncContacts(db, 2);
  await storePeople(db, [{ ti: 'C', idc: 9, fn: 'Zoe', mi: 5 }], 2);
  await device_inserisciSogAddInfo(db, 2, [{ idsgg: '104', idProsp: 5, cdp: 'RB30' }]);
  await syncPerson(db, { tipo: 'U', id_qel: 5, id_az_mrv: 2 } as Person);
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog WHERE manager_id_json = 5`)).toEqual([{ rag_soc_1: 'Zoe' }]);
  expect(await readTerms(db, 2, 'P', 5)).toMatchObject({ cdp: 'RB30' });
});

test('the server is asked for changes since the customer was last synchronised alone', async () => {
  const sent = vi.spyOn(globalThis, 'fetch');
  const customer = { tipo: 'S', id_sogg: '104', id_az_mrv: 1 } as Person;
  const start = Date.now();
  await syncPerson(db, customer);
  await syncPerson(db, customer);
  const times = sent.mock.calls.filter(([url]) => (url as string).endsWith('syncRubrica')).map(([, init]) => /"aziende":"(.*?)"/.exec(init!.body as string)![1]!);
  expect(times[0]).toBe('1|0');
  expect(Number(times[1]!.split('|')[1])).toBeGreaterThanOrEqual(safelyBefore(start));
});

test.each<Switch[][]>([[[]], [['without=dati']]])('a customer that the server no longer has is deleted, and closes in the address book (%j)', async (on) => {
  await syncContacts(db, 1);
  await choose('104');
  change(onServer(), 'S', '104', { gone: true });
  address.value = serverAddress(on);
  await idSO_lanciaSyncPunt(db, datiSog.value!);
  expect([datiSog.value, infoComm.value]).toEqual([null, null]);
  expect(await db.select(sql`SELECT id FROM anasog WHERE id_sogg = '104' UNION SELECT id FROM scadenze WHERE id_sogg = '104'`)).toEqual([]);
});

test.each([[], { dati: '[{' }, { dati: {} }, { dati: '[{"ti":"S","fn":"Nobody"}]' }])('a customer stays if the server answers %j', async (reply) => {
  await storePeople(db, [{ ti: 'S', ids: '104' }], 1);
  vi.stubGlobal('fetch', async () => Response.json({ anagvis: reply }));
  await expect(sync('104')).rejects.toThrow(text('mob.G_SyncServerInter'));
  expect(await idRubr_getAnagrafica(db, 'S', '104', 1)).toHaveLength(1);
});

test('when the office has made a prospect a customer, the prospect takes its documents along, and is open as the customer', async () => {
  await syncContacts(db, 1);
  const [prospect] = await idRubr_getAnagrafica(db, 'P', 71, 1);
  await idRubr_inizializzaCardDetail(db, prospect!);
  await insert(db, 'documenti', [{ id_ditta: 1, id_prosp: 71, id_mrv: 900, id_doc_erp: '' }, { id_ditta: 1, id_prosp: 71, id_doc_erp: '' }]);
  change(onServer(), 'P', '71', { gone: true, customer: '9104' });
  change(onServer(), 'S', '9104', { fields: { ids: '9104', fn: 'Now a customer' } });
  await sync('71', 'P');
  expect(await db.select(sql`SELECT id_sogg, id_prosp, id_mrv FROM documenti ORDER BY id_app`)).toEqual([
    { id_sogg: '9104', id_prosp: null, id_mrv: 900 }, { id_sogg: '9104', id_prosp: null, id_mrv: null },
  ]);
  expect(datiSog.value).toMatchObject({ tipo: 'S', id_sogg: '9104', rag_soc_1: 'Now a customer' });
  expect(await idRubr_getAnagrafica(db, 'P', 71, 1)).toEqual([]);
});

test('a changed prospect keeps its changes and its terms', async () => {
  await syncContacts(db, 1);
  await db.run(sql`UPDATE anasog SET modificato = 1, rag_soc_1 = 'Changed here' WHERE tipo = 'P' AND id_qel = 71`);
  await db.run(sql`UPDATE info_com SET cod_pagamento = 'HERE' WHERE idProsp = 71`);
  await sync('71', 'P');
  expect(await idExt_caricaInfoComSogPerId(db, 71, 'P')).toMatchObject({ subject: { rag_soc_1: 'Changed here' }, terms: { cdp: 'HERE' } });
});

test('a prospect that the server has never seen stays', async () => {
  await storePeople(db, [{ ti: 'P', idc: -7, fn: 'New' }], 1);
  await sync('-7', 'P');
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog WHERE id_qel = -7`)).toEqual([{ rag_soc_1: 'New' }]);
});

test.each<[Switch, TextKey]>([
  ['lost=syncRubrica', 'mob.G_SyncServerInter'], ['cut-off=syncRubrica', 'mob.G_SyncServerInter'], ['refused=syncRubrica', 'mob.G_ImpossibileCaricareDati'],
  ['refused=getAddInfoPost', 'mob.G_ImpossibileCaricareDati'],
])('with the switch %s the next synchronisation asks for everything again', async (failing, message) => {
  address.value = serverAddress([failing]);
  await expect(sync('104')).rejects.toThrow(text(message));
  expect(await db.select(sql`SELECT * FROM object_sincro`)).toEqual([]);
});
