import { beforeEach, expect, test, vi } from 'vitest';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { listedClasses } from '#core/configuration/stored.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { forzaSyncRubr } from '#database/flags.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { answer } from '../../backoffice/answer.ts';
import { change } from '../../backoffice/contacts/people.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn, onServer } from '../../test/log-in.ts';
import { idS_eseguiRubr } from './contacts.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
});

const olderServer = serverAddress(['missing=syncRubrica', 'missing=getAddInfoPost']);

/** The address book with terms, classes, agents and price lists, in an order that does not depend on the download. */
async function content(): Promise<string[]> {
  const tables = ['anasog', 'sog_listini', 'listini', 'info_com', 'cod_pag_ven', 'destinatari', 'attributi', 'agenti', 'sog_age'];
  const rows = await Promise.all(tables.map((table) => db.select<object>({ text: `SELECT * FROM ${table}`, params: [] })));
  return rows.flat().map((row) => JSON.stringify({ ...row, id: 0, id_age: 0, id_sog_age: 0 })).sort();
}

test('an older server brings the same address book as a current one, at first and after changes', async () => {
  const empty = await db.export();
  await idS_getDitteUtente(db, 'sog');
  await idS_eseguiRubr(db, 1);
  const first = await content();
  await db.import(empty);
  address.value = olderServer;
  await idS_getDitteUtente(db, 'sog');
  await idS_eseguiRubr(db, 1);
  expect(await content()).toEqual(first);

  const [before, since] = [await db.export(), Date.now() - 1];
  change(onServer(), 'S', '104', { fields: { fn: 'Cambiata', lis: [{ prg: 1, idl: '6' }] }, terms: { cdp: 'CONT' } });
  change(onServer(), 'S', '105', { gone: true });
  change(onServer(), 'P', '75', { gone: true });
  await idS_eseguiRubr(db, 1, since);
  const later = await content();
  await db.import(before);
  address.value = serverAddress();
  await idS_eseguiRubr(db, 1, since);
  expect(await content()).toEqual(later);
  expect(later).not.toEqual(first);
});

test('a change that an older server sends without price lists leaves those of the customer', async () => {
  const lists = sql`SELECT id_listino FROM sog_listini WHERE id_az_mrv = 1 AND id_soggetto = '104'`;
  address.value = olderServer;
  await idS_eseguiRubr(db, 1);
  const [before, since] = [await db.select(lists), Date.now() - 1];
  change(onServer(), 'S', '104', { fields: { fn: 'Cambiata', lis: [] } });
  await idS_eseguiRubr(db, 1, since);
  expect(before.length).toBeGreaterThan(0);
  expect(await db.select(lists)).toEqual(before);
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog WHERE id_sogg = '104'`)).toEqual([{ rag_soc_1: 'Cambiata' }]);
});

test('an older server sends the values of a new class even when no customer has changed', async () => {
  address.value = olderServer;
  const codes = listedClasses('sog', 'all', 1);
  codes.value = 'S1';
  await idS_eseguiRubr(db, 1);
  codes.value = 'S1,S2';
  await idS_eseguiRubr(db, 1, Date.now());
  expect(await db.select(sql`SELECT DISTINCT cod_cls FROM attributi ORDER BY 1`)).toEqual([{ cod_cls: 'S1' }, { cod_cls: 'S2' }]);
});

test('when an older server is replaced, the next synchronisation brings what it left out', async () => {
  const mails = sql`SELECT id_mail FROM indirizzi_mail_rubr`;
  address.value = olderServer;
  await idS_eseguiRubr(db, 1);
  expect(await db.select(mails)).toEqual([]);
  address.value = serverAddress();
  await idS_eseguiRubr(db, 1, Date.now());
  expect(await db.select(mails)).toHaveLength(1200);
});

test('an empty answer of an older server deletes nothing', async () => {
  await db.run(sql`INSERT INTO anasog (tipo, id_sogg, id_az_mrv, rag_soc_1) VALUES ('S', '104', 1, 'Bianchi')`);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) =>
    (url.includes('GetContactsSync') ? Response.json({ sync: [] }) : answer(new Request(url, init))));
  address.value = olderServer;
  await idS_eseguiRubr(db, 1);
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog`)).toEqual([{ rag_soc_1: 'Bianchi' }]);
});

test('a full download from an older server removes a customer it no longer lists, and keeps a prospect it never knew', async () => {
  address.value = olderServer;
  await idS_eseguiRubr(db, 1);
  change(onServer(), 'S', '105', { gone: true });
  await db.run(sql`INSERT INTO anasog (tipo, id_qel, id_az_mrv, rag_soc_1, rag_soc_ric) VALUES ('P', -7, 1, 'Nuovo', 'NUOVO')`);
  forzaSyncRubr.value = ['1', '2'];
  await idS_eseguiRubr(db, 1, Date.now());
  const names = sql`SELECT rag_soc_1 FROM anasog WHERE id_sogg = '105' OR id_qel = -7`;
  expect([await db.select(names), forzaSyncRubr.value]).toEqual([[{ rag_soc_1: 'Nuovo' }], ['2']]);
});
