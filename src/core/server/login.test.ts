import { setTimeout } from 'node:timers/promises';
import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { findDeviceNumber, idL_richiediAbilitazione } from './device-number.ts';
import { completeAddress, forgetLogin, idLogin_checkNewTokenOnServer, idLogin_eseguiLogin, restoreLogin } from './login.ts';
import { address } from './request.ts';
import { accessToken, deviceNumber, idLogin_getNewAccessAndRefreshToken, legacyToken, refreshToken } from './tokens.ts';

const digest = 'fe01ce2a7fbac8fafaed7c982a04e229';
let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

/** The stored credentials, by code. */
async function stored(): Promise<Record<string, string>> {
  const codes = sql`('url', 'user', 'pwd', 'pwdwhite', 'token', 'accessToken', 'refreshToken')`;
  const rows = await db.select<{ codice: string; valore: string }>(sql`SELECT codice, valore FROM cfg_prop WHERE codice IN ${codes}`);
  return Object.fromEntries(rows.map(({ codice, valore }) => [codice, valore]));
}

test.each([
  ['server.example', 'http://server.example/'],
  ['https://server.example:8443/merovan/', 'https://server.example:8443/merovan/'],
  [' Https://Server.example /merovan', 'https://server.example/merovan/'], // phones begin with a capital letter, and put a blank after a word that they complete
  ['Server.example:80/?from=mail', 'http://server.example/'],
])('"%s" is completed', (typed, url) => {
  expect(completeAddress(typed)).toBe(url);
});

test('a login replaces all credentials of the one before', async () => {
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, ambiente) VALUES ('pwdwhite', 'x', 'P'), ('token', 'x', 'P'), ('user', 'x', 'A')`);
  await idLogin_eseguiLogin(db, serverAddress().slice(0, -1), 'demo', 'demo');
  expect(await stored()).toEqual({ url: serverAddress(), user: 'demo', accessToken: accessToken.value, refreshToken: refreshToken.value });
  expect([address.value, legacyToken.value]).toEqual([serverAddress(), '']);
  expect(deviceNumber.value).toMatch(/^\d+$/);
});

test('an older server gets the old login, which is replaced by a pair of tokens as soon as the server supports them', async () => {
  const old = { url: serverAddress(['missing=loginApp']), user: 'demo', pwd: digest, token: `demo|||${digest}` };
  await idLogin_eseguiLogin(db, old.url, 'demo', 'demo');
  expect([await stored(), legacyToken.value, accessToken.value]).toEqual([old, old.token, '']);

  vi.stubGlobal('fetch', vi.fn(fetch));
  vi.spyOn(console, 'warn').mockImplementationOnce(() => {});
  await Promise.all([idLogin_checkNewTokenOnServer(db), idLogin_checkNewTokenOnServer(db)]);
  await idLogin_checkNewTokenOnServer(db);
  expect(fetch).toHaveBeenCalledTimes(1); // only once a day
  expect(await stored()).toEqual(old);

  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ['Date'] });
  address.value = serverAddress();
  await idLogin_checkNewTokenOnServer(db).finally(() => vi.useRealTimers());
  expect(await stored()).toEqual({ url: serverAddress(), user: 'demo', accessToken: accessToken.value, refreshToken: refreshToken.value });
  expect(accessToken.value).not.toBe('');
});

test('a server whose answers to the login get lost is asked for tokens again before the next call', async () => {
  vi.spyOn(console, 'warn').mockImplementationOnce(() => {});
  await idLogin_eseguiLogin(db, serverAddress(['lost=loginApp']), 'demo', 'demo');
  await idLogin_checkNewTokenOnServer(db);
  expect([accessToken.value, legacyToken.value]).toEqual(['', `demo|||${digest}`]);
  address.value = serverAddress();
  await idLogin_checkNewTokenOnServer(db);
  expect(accessToken.value).not.toBe('');
});

test("a renewal that is answered while a login is being stored doesn't change the new tokens", async () => {
  await logIn(db);
  let begin!: () => void;
  const storing = new Promise<void>((resolve) => { begin = resolve; });
  const answer = fetch;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const reply = await answer(url, init);
    if (url.includes('getNewAccessAndRefreshToken')) await storing;
    return reply;
  });
  const transaction = db.transaction.bind(db);
  vi.spyOn(db, 'transaction').mockImplementationOnce((work) => transaction(async (db) => {
    begin();
    await setTimeout(20);
    return work(db);
  }));
  await Promise.all([idLogin_getNewAccessAndRefreshToken(db), idLogin_eseguiLogin(db, serverAddress(), 'demo', 'demo')]);
  expect(await stored()).toMatchObject({ accessToken: accessToken.value, refreshToken: refreshToken.value });
});

test.each([
  ['no address', '', 'demo', 'demo', 'Please input an URL to continue.'],
  ['an impossible address', 'server:address', 'demo', 'demo', text('mob.G_ConnFallitaVerifUrl')],
  ['no user', serverAddress(), '', 'demo', 'Please input an Username to continue'],
  ['no password', serverAddress(), 'demo', '', 'Please input a Password to continue'],
  ['a wrong password', serverAddress(), 'demo', digest, 'Error : Utente o password errati'],
  ['a server that is gone', serverAddress(['lost']), 'demo', 'demo', 'Error : unable to contact server'],
  ['half an answer', serverAddress(['cut-off']), 'demo', 'demo', text('mob.G_ConnFallitaVerifUrl')],
  ['a server without any login', serverAddress(['missing']), 'demo', 'demo', 'Error : webservice unavailable (old server version)'],
])('with %s there is a message, and the former login stays', async (_, url, user, password, reason) => {
  await logIn(db);
  const before = await stored();
  await expect(idLogin_eseguiLogin(db, url, user, password)).rejects.toThrow(reason);
  expect([await stored(), accessToken.value]).toEqual([before, before.accessToken]);
});

test('without a connection the server is not called', async () => {
  connection.value = 'none';
  await expect(idLogin_eseguiLogin(db, serverAddress(), 'demo', 'demo')).rejects.toThrow('No active connection detected, please verify.');
});

test('a start reads the credentials from the database; a logout keeps only the address', async () => {
  await logIn(db);
  const { url, accessToken: access } = await stored();
  [address.value, accessToken.value, legacyToken.value] = ['', 'older', 'older'];
  await restoreLogin(db);
  expect([address.value, accessToken.value, legacyToken.value]).toEqual([url, access, '']);
  await forgetLogin(db);
  expect([await stored(), address.value, accessToken.value, refreshToken.value]).toEqual([{ url }, url, '', '']);
});

test('the device asks for its number only once', async () => {
  await logIn(db);
  const number = deviceNumber.value;
  deviceNumber.value = '';
  await idL_richiediAbilitazione(db);
  expect(deviceNumber.value).toBe(number);
  vi.stubGlobal('fetch', vi.fn());
  await idL_richiediAbilitazione(db);
  expect(fetch).not.toHaveBeenCalled();
});

test('after an older app, the device has the number with which that has made documents here, until the server tells its number', async () => {
  await logIn(db);
  const number = deviceNumber.value;
  deviceNumber.value = '';
  await insert(db, 'documenti', [{ id_mrv: 1, id_mob_crea: 8, whenlog: 9 }, { id_mrv: null, id_doc_erp: 'E1', id_mob_crea: 8, whenlog: 9 }]); // downloaded
  await findDeviceNumber(db);
  expect(deviceNumber.value).toBe('');
  await insert(db, 'documenti', [{ id_mrv: null, id_doc_erp: '', id_mob_crea: 6, whenlog: 2 }, { id_mrv: 3, id_mob_crea: 8, id_mob_mod: 7, whenlog: 3 }]);
  await findDeviceNumber(db);
  expect(deviceNumber.value).toBe('7');
  connection.value = 'none';
  await idL_richiediAbilitazione(db);
  expect(deviceNumber.value).toBe('7');
  connection.value = 'wifi';
  await idL_richiediAbilitazione(db);
  expect(deviceNumber.value).toBe(number);
});
