import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { idAggContr_checkDbVer } from '#contracts/schema/upgrade.ts';
import { allCodes } from '#core/classes/codes.ts';
import { company } from '#core/company/company.ts';
import { unsentWork } from '#core/company/unsent.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { listedClasses } from '#core/configuration/stored.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { answer } from '../../../backoffice/answer.ts';
import { change } from '../../../backoffice/contacts/people.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { expectToSurvive } from '../../../test/broken-off.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { correctPerson } from '../correct.ts';
import { idRubr_syncInfoCom } from '../fetch/terms.ts';
import type { Person } from '../person.ts';
import { recentPeople, remember } from '../recent.ts';
import { removePeople } from '../remove.ts';
import { storePeople } from '../store.ts';
import { device_inserisciSogAddInfo, readTerms } from '../terms.ts';
import { syncContacts } from './contacts.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
  await idS_getDitteUtente(db, 'sog');
});

const server = (url: string, init?: RequestInit): Promise<Response> => answer(new Request(url, init));
/** The first column of the rows. */
const column = async <T>(query: Query): Promise<T[]> => (await db.select<Record<string, T>>(query)).map((row) => Object.values(row)[0]!);

/** Everything in the address book of a company, in an order that does not depend on the download. */
async function content(company: number): Promise<string[]> {
  const tables = {
    anasog: 'id_az_mrv', indirizzi_mail_rubr: 'id_az_mrv', sog_listini: 'id_az_mrv', attributi: 'id_az_mrv', listini: 'id_ditta', info_com: 'id_ditta',
    cod_pag_ven: 'id_ditta', sco_t_ven: 'id_ditta', sco_r_ven: 'id_ditta', iva_divisione: 'id_ditta', destinatari: 'id_ditta', agenti: 'id_ditta', sog_age: 'id_ditta',
  };
  const rows = await Promise.all(Object.entries(tables).map(async ([table, of]) => {
    const all = await db.select<object>({ text: `SELECT * FROM ${table} WHERE ${of} = ?`, params: [company] });
    return all.map((row) => JSON.stringify({ table, ...row, id: 0, id_mail: 0, id_age: 0, id_sog_age: 0 }));
  }));
  return rows.flat().sort();
}

test('two companies can have different terms with the same customer', async () => {
  await syncContacts(db, 1);
  const first = await content(1);
  await syncContacts(db, 2);
  expect(await content(1)).toEqual(first);
  expect(await column(sql`SELECT count(*) FROM anasog WHERE tipo = 'S' GROUP BY id_az_mrv ORDER BY id_az_mrv`)).toEqual([600, 30]);
  // the prospect 71 has the terms of the customer 104, but not its dispute
  const blocked = [readTerms(db, 1, 'S', '104'), readTerms(db, 2, 'S', '104'), readTerms(db, 1, 'P', 71)];
  expect((await Promise.all(blocked)).map(({ idsgg, blocco }) => [idsgg, blocco])).toEqual([['104', 'S'], ['104', 'N'], ['104', 'N']]);
});

test.each([['first', 2], ['later', 1]])('wherever a %s download breaks off, nothing is lost, and the next one completes it', async (which, company) => {
  await storePeople(db, [{ ti: 'P', idc: -7, fn: 'Mai inviato' }], company);
  await device_inserisciSogAddInfo(db, company, [{ idsgg: '104', idProsp: -7, cdp: 'RB30' }]);
  change(onServer(company), 'S', '110', { fields: { lis: [{ prg: 1, idl: '6' }] } });
  if (which === 'later') await syncContacts(db, company);
  const since = which === 'later' ? Date.now() - 1 : undefined;
  await removePeople(db, company, 'S', ['110']); // the user could not see this one until now
  await db.run(sql`DELETE FROM listini WHERE id_listino = 6`);
  change(onServer(company), 'S', '104', { fields: { fn: 'Cambiata' }, terms: { cdp: 'CONT', agerif: [{ cod: 'A09', rs1: 'Nuovo' }] } });
  change(onServer(company), 'S', '105', { gone: true });
  change(onServer(company), 'S', '9999', { fields: { ids: '9999', fn: 'Nuova', lis: [{ prg: 1, idl: '5' }] } });
  await expectToSurvive(db, () => syncContacts(db, company, since), () => content(company));
  expect(await readTerms(db, company, 'P', -7)).toMatchObject({ idsgg: '104', cdp: 'RB30' });
});

test('whoever leaves the address book stays with its contact persons for the work on its case, and is downloaded again when it comes back', async () => {
  const since = await syncContacts(db, 1).then(() => Date.now() - 1000);
  await db.run(sql`
    INSERT INTO pratiche_t (id_pratica_t, dt_apertura, tipo, numero, id_ditta, id_soggetto, id_prospect) VALUES (1, 0, 'A', '1', 1, '105', NULL), (2, 0, 'A', '2', 1, NULL, 71)`);
  const ofProspect = sql`SELECT CAST(id_qel AS TEXT) FROM anasog WHERE tipo = 'C' AND manager_id_json = 71`;
  const contacts = await column<string>(ofProspect);
  for (const id of contacts) change(onServer(), 'C', id, { gone: true });
  change(onServer(), 'P', '71', { gone: true });
  address.value = serverAddress(['fewer']);
  await syncContacts(db, 1, since);
  expect([contacts.length > 0, await column(ofProspect)]).toEqual([true, contacts]);
  expect(await column(sql`SELECT id_sogg FROM anasog WHERE id_az_mrv = 1 AND id_sogg IN ('105', '115')`)).toEqual(['105']);
  expect(await column(sql`SELECT DISTINCT manager_id_json_sog FROM anasog WHERE id_az_mrv = 1 AND manager_id_json_sog IN ('105', '115')`)).toEqual(['105']);
  change(onServer(), 'S', '105', { fields: { fn: 'Cambiata' } });
  address.value = serverAddress();
  await syncContacts(db, 1, Date.now() + 1);
  expect(await column(sql`SELECT rag_soc_1 FROM anasog WHERE id_az_mrv = 1 AND id_sogg = '105'`)).toEqual(['Cambiata']);
});

test.each([
  {}, { anagvis: [] }, { anagvis: {} }, { anagvis: { sog: '[]' } }, { anagvis: { sog: '{}', pro: null, ute: '{}', con: '{}' } },
])('when %j comes instead of the visible ids, the run fails and nobody is deleted', async (reply) => {
  await syncContacts(db, 2);
  const before = await content(2);
  vi.stubGlobal('fetch', async () => Response.json(reply));
  await expect(syncContacts(db, 2)).rejects.toThrow(text('mob.G_ErroreSconosciuto'));
  expect(await content(2)).toEqual(before);
});

test('a list that is missing in a reply deletes nothing; only values without their list are a failure', async () => {
  await syncContacts(db, 1);
  const before = await content(1);
  const failed: string[] = [];
  for (const missing of ['pro', 'fineInfo', 'iddest', 'addinfo', 'sogvar', 'resarts', 'classog', 'dati']) {
    address.value = serverAddress([`without=${missing}`]);
    await syncContacts(db, 1).catch(() => failed.push(missing));
    expect(await content(1)).toEqual(before);
  }
  expect(failed).toEqual(['classog']);
});

/** Doubles every element of every list, at all depths. */
const doubled = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.flatMap((element) => [doubled(element), doubled(element)]);
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([member, value]) =>
    [member, member === 'dati' && typeof value === 'string' ? JSON.stringify(doubled(JSON.parse(value))) : doubled(value)]));
};

test('a record that comes twice is stored once', async () => {
  await syncContacts(db, 1);
  const before = await content(1);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => Response.json(doubled(await (await server(url, init)).json())));
  await syncContacts(db, 1);
  expect(await content(1)).toEqual(before);
});

test('data that the server no longer has is deleted; changes made on the device stay', async () => {
  await syncContacts(db, 2);
  const since = Date.now() - 1;
  const terms = Object.fromEntries(Object.keys((await readTerms(db, 2, 'S', '104'))).map((member) => [member, '']));
  change(onServer(2), 'S', '104', { fields: { fn: 'Senza condizioni', lstem: [], lis: [] }, terms: { ...terms, idsgg: '104', agerif: [] } });
  const people = sql`SELECT id FROM anasog WHERE id_az_mrv = 2 AND (id_sogg = '104' OR id_qel = 1000071) ORDER BY tipo`;
  const rows = await column(people);
  change(onServer(2), 'P', '1000071', { fields: { fn: 'Dal server' } });
  await db.run(sql`UPDATE anasog SET rag_soc_1 = 'Dal dispositivo', modificato = 1 WHERE id_qel = 1000071`);
  await db.run(sql`UPDATE info_com SET cod_pagamento = 'QUI' WHERE idProsp = 1000071`);
  change(onServer(2), 'P', '1000072', { fields: { fn: 'Dal server' }, terms });
  await db.run(sql`UPDATE anasog SET email2 = 'due@example.com' WHERE id_qel = 1000072`);
  const asked = vi.fn<typeof server>(server);
  vi.stubGlobal('fetch', asked);
  await syncContacts(db, 2, since);
  expect(asked).toHaveBeenCalledTimes(6); // the changed ids; the terms of a customer and of a prospect; their records; a price list
  expect(await column(people)).toEqual(rows); // the rows keep their ids, so that screens still find them
  expect(await column(sql`SELECT rag_soc_1 FROM anasog WHERE id IN ${oneOf(rows as number[])} ORDER BY tipo`)).toEqual(['Dal dispositivo', 'Senza condizioni']);
  expect(await db.select(sql`SELECT rag_soc_1, email2 FROM anasog WHERE id_qel = 1000072`)).toEqual([{ rag_soc_1: 'Dal server', email2: 'due@example.com' }]);
  expect([await readTerms(db, 2, 'S', '104'), await readTerms(db, 2, 'P', 1000072), (await readTerms(db, 2, 'P', 1000071)).cdp]).toEqual([{}, {}, 'QUI']);
  expect((await content(2)).filter((row) => /"(sog_age|sog_listini|indirizzi_mail_rubr)"/.test(row) && row.includes('"104"'))).toEqual([]);
});

test('people who come while the list is on its way stay, although it doesn’t name them', async () => {
  await syncContacts(db, 2);
  const before = await content(2);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const list = await server(url, init);
    vi.stubGlobal('fetch', server);
    await storePeople(db, [{ ti: 'P', idc: 900, fn: 'Appena inviato' }], 2);
    return list;
  });
  await syncContacts(db, 2);
  expect(await content(2)).toHaveLength(before.length + 1);
});

test('a customer that was corrected in a contract is no unsent work, and stays as corrected until the server reports a change', async () => {
  await syncContacts(db, 2);
  const customer = sql`SELECT id, localita, modificato FROM anasog WHERE id_sogg = '104'`;
  const [id = 0] = await column<number>(customer);
  const since = Date.now() - 1;
  await correctPerson(db, id, { localita: 'Lucca' });
  await syncContacts(db, 2, since);
  expect([await db.select(customer), await unsentWork(db)]).toEqual([[{ id, localita: 'Lucca', modificato: 1 }], []]);
  change(onServer(2), 'S', '104', { fields: { ci: 'Pisa' } });
  await syncContacts(db, 2, since);
  expect(await db.select(customer)).toEqual([{ id, localita: 'Pisa', modificato: 0 }]);
});

test('until the contract is sent, only what was corrected in it stays, and the office can correct the rest', async () => {
  await syncContacts(db, 2);
  await idAggContr_checkDbVer(db);
  await db.run(sql`INSERT INTO contratti_hlv (id_ditta, tp_intest, id_intest, stato) VALUES (2, 'S', '104', 'N')`);
  const customer = sql`SELECT id, tel, localita, iban FROM anasog WHERE id_sogg = '104'`;
  const [{ id, ...shown }] = await db.select<{ id: number }>(customer) as [{ id: number }];
  const since = Date.now() - 1;
  await correctPerson(db, id, { ...shown, tel: '02 999' });
  change(onServer(2), 'S', '104', { fields: { op: '02 1', ci: 'Pisa', iban: 'IT60X0542811101000000123456' } });
  for (let i = 0; i < 2; i++) await syncContacts(db, 2, since);
  expect(await db.select(customer)).toEqual([{ id, tel: '02 999', localita: 'Pisa', iban: 'IT60X0542811101000000123456' }]);
});

test('a full download deletes agents without customers, unless the company keeps its agents elsewhere', async () => {
  await db.run(sql`INSERT INTO agenti (id_ditta, codice) VALUES (2, 'OLD')`);
  const old = sql`SELECT codice FROM agenti WHERE codice = 'OLD'`;
  await idRubr_syncInfoCom(db, { company: 2, full: true });
  expect(await column(old)).toEqual(['OLD']);
  await syncContacts(db, 2);
  expect(await column(old)).toEqual([]);
});

test('when the back office makes a prospect a customer, its documents in this company belong to the customer', async () => {
  await syncContacts(db, 2);
  const [prospect = 0] = await column<number>(sql`SELECT id_qel FROM anasog WHERE tipo = 'P'`);
  await db.runMany("INSERT INTO documenti (id_ditta, id_prosp, id_doc_erp) VALUES (?, ?, '')", [[2, prospect], [1, prospect], [2, -5]]);
  change(onServer(2), 'P', String(prospect), { gone: true, customer: '104' });
  await syncContacts(db, 2, Date.now() - 1000);
  expect(await db.select(sql`SELECT id_ditta, id_prosp, id_sogg FROM documenti`)).toEqual([
    { id_ditta: 2, id_prosp: null, id_sogg: '104' }, { id_ditta: 1, id_prosp: prospect, id_sogg: null }, { id_ditta: 2, id_prosp: -5, id_sogg: null },
  ]);
  expect(await column(sql`SELECT id FROM anasog WHERE id_qel = ${prospect}`)).toEqual([]);
});

test('a prospect that was opened last is still there among these after the back office has made it a customer', async () => {
  company.value = { ...company.value, id: 2 };
  await syncContacts(db, 2);
  const [prospect] = await db.select<Person>(sql`SELECT * FROM anasog WHERE tipo = 'P' AND id_az_mrv = 2`);
  remember(prospect!);
  change(onServer(2), 'P', String(prospect!.id_qel), { gone: true, customer: '104' });
  await syncContacts(db, 2, Date.now() - 1000);
  expect(await recentPeople(db).page(0, 10)).toMatchObject([{ tipo: 'S', id_sogg: '104' }]);
});

test('a new class is downloaded for all customers; with a removed class only the values of customers are deleted, not those of articles', async () => {
  const codes = listedClasses('sog', 'all', 1);
  codes.value = 'S1,S2';
  await syncContacts(db, 1);
  await db.run(sql`INSERT INTO attributi (id_az_mrv, area, cod_cls) VALUES (1, 'art', 'S1')`);
  codes.value = 'S2,S3';
  await syncContacts(db, 1, Date.now());
  const counts = await db.select<{ cod_cls: string; area: string; n: number }>(sql`SELECT cod_cls, area, count(*) AS n FROM attributi GROUP BY 1, 2`);
  expect(counts.map(({ cod_cls, area, n }) => [cod_cls, area, n > 400])).toEqual([['S1', 'art', false], ['S2', 'sog', true], ['S3', 'sog', true]]);
  expect([codes.value, await allCodes(db, 1, 'sog')]).toEqual([null, ['S2', 'S3']]);
});
