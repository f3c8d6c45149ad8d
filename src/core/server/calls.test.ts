import { beforeEach, expect, test, vi } from 'vitest';
import { step } from '#base/failure.ts';
import { asNumber, asSent, asText, listOf, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { connection } from '#device/network.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { callServer, listFromServer, recordFromServer, WS_GET, WS_POST } from './calls.ts';
import { logInAgain } from './login.ts';
import { address } from './request.ts';
import { accessToken, askForPasswordWith, legacyToken, refreshToken } from './tokens.ts';

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

const companies = () => listFromServer(db, 'res/mobile/RestMobile/getDitteUtente', {}, 'aziende', listOf(recordOf({ idaz: asNumber, decrizione: asText })));
const register = () => callServer(db, 'res/mobile/RestMobile/getRegId', { regid: 'a&b=+#' }, 'resregid', recordOf({ risultato: asText }));
/** The requests to the server: the call, the credentials and the payload. */
const requests = () => vi.mocked(fetch).mock.calls.map(([url, init]) => {
  const { pathname, searchParams } = new URL(url as string);
  const { docIn: [payload] } = JSON.parse(searchParams.get('docIn') ?? init!.body as string);
  return { call: pathname.split('/').at(-1), authorization: new Headers(init!.headers).get('authorization'), payload };
});

test('calls that meet an expired token at the same time are repeated after a single renewal', async () => {
  await logIn(db, 'expired');
  vi.stubGlobal('fetch', vi.fn(fetch));
  const [first, second, registered] = await Promise.all([companies(), companies(), register()]);
  expect([first[0]!.decrizione, second[1]!.decrizione, registered]).toEqual(['Demo Srl', 'Demo Servizi Srl', { risultato: 'OK' }]);
  expect(requests().filter(({ call }) => call === 'getNewAccessAndRefreshToken')).toHaveLength(1);
  expect(await db.select({ text: `SELECT valore FROM cfg_prop WHERE codice LIKE '%Token' ORDER BY codice`, params: [] }))
    .toEqual([{ valore: accessToken.value }, { valore: refreshToken.value }]);
});

test('the payload arrives as it was given, after the companies and the device', async () => {
  await logIn(db);
  vi.stubGlobal('fetch', vi.fn(fetch));
  await listFromServer(db, 'res/mobile/RestMobile/getDitteUtente', { area: 'a&b=+#è', aziende: '1|5' }, 'aziende', listOf(asSent));
  await register();
  const [get, post] = requests();
  expect(Object.keys(get!.payload)).toEqual(['aziende', 'uuid', 'tipodis', 'osy', 'osv', 'appve', 'appco', 'area']);
  expect([get!.payload.area, post!.payload.regid, post!.authorization]).toEqual(['a&b=+#è', 'a&b=+#', `Bearer ${accessToken.value}`]);
});

const unknown = text('mob.G_ErroreSconosciuto');
const unavailable = text('mob.Doc_FunzioneNonDisponibileSuMrv');
test.each<[string, Switch, object, object]>([
  ['half an answer', 'cut-off', { message: unknown, status: 0 }, { message: unknown, status: 0 }],
  ['a lost answer', 'lost', { message: unknown, status: 0 }, { message: unknown, status: 0 }],
  ['an older server', 'missing', { message: unknown, status: 404 }, { message: unavailable, status: 404 }],
  ['a refusal', 'refused', { message: 'Richiesta rifiutata', refused: true }, { message: 'Richiesta rifiutata', refused: true }],
])('%s fails', async (_, trouble, ofList, ofRecord) => {
  await logIn(db, trouble);
  await expect(companies()).rejects.toMatchObject(ofList);
  await expect(register()).rejects.toMatchObject(ofRecord);
});

test('callers with texts of their own get the refusal as an answer', async () => {
  await logIn(db, 'refused');
  const refused = { errmsg: 'Richiesta rifiutata' };
  expect(await WS_GET(db, 'res/mobile/RestMobile/getDitteUtente', {}, 'aziende')).toEqual([refused]);
  expect(await WS_POST(db, 'res/mobile/RestMobile/getRegId', {}, 'resregid')).toEqual(refused);
});

test.each([
  [{}, undefined, []],
  [{ root: [] }, undefined, []],
  [{ root: {} }, {}, [{}]],
  [{ root: [{ a: 1 }, { a: 2 }] }, { a: 1 }, [{ a: 1 }, { a: 2 }]],
])('the reply %j has the first record %j', async (reply, first, all) => {
  await logIn(db);
  vi.stubGlobal('fetch', async () => Response.json(reply));
  expect(await recordFromServer(db, 'any', {}, 'root', asSent)).toEqual(first);
  expect(await listFromServer(db, 'any', {}, 'root', listOf(asSent))).toEqual(all);
});

test('half a reply, of which a phone makes a text, is no answer without records', async () => {
  await logIn(db);
  vi.stubGlobal('fetch', async () => Response.json('{"root":[{"a":1},{"a"'));
  await expect(recordFromServer(db, 'any', {}, 'root', asSent)).rejects.toMatchObject({ message: unknown, status: 0 });
  await expect(listFromServer(db, 'any', {}, 'root', listOf(asSent))).rejects.toMatchObject({ message: unknown, status: 0 });
});

test.each([
  ['a reply without a record', () => Response.json({ resregid: [] }), unknown],
  ['nonsense', () => new Response('<html>'), unknown],
  ['a status with a text', () => new Response('', { status: 503, statusText: 'Under repair' }), 'Under repair'],
  ['no answer in time', () => new Promise(() => {}), 'TIMEOUT'],
])('%s fails, and the message names the step', async (_, reply, reason) => {
  await logIn(db);
  vi.stubGlobal('fetch', async () => reply());
  const { timeout } = AbortSignal;
  vi.spyOn(AbortSignal, 'timeout').mockImplementationOnce(() => timeout.call(AbortSignal, 50));
  await expect(step('RUBR 3', register())).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( RUBR 3 - ${reason} )`);
});

/** Makes the server give this reply to one call. */
function answering(call: string, reply: object): void {
  const answer = fetch;
  vi.stubGlobal('fetch', vi.fn((url: string, init: RequestInit) => (url.includes(call) ? Promise.resolve(Response.json(reply)) : answer(url, init))));
}

test.each([
  [{ errmsg: 'Unknown token' }, text('mob.G_PasswordAgain')],
  [{ accessToken: 'half a pair' }, 'INVALID_CREDENTIALS'],
])('after a renewal that answers %j the tokens are unchanged, and the call has not arrived', async (reply, message) => {
  await logIn(db, 'expired');
  const kept = [accessToken.value, refreshToken.value];
  answering('getNewAccessAndRefreshToken', reply);
  await expect(companies()).rejects.toMatchObject({ message, status: 0, stayed: true });
  expect([accessToken.value, refreshToken.value]).toEqual(kept);
});

test('after a lost answer the renewal is repeated; if the server refuses it then, the password is needed', async () => {
  await logIn(db, 'expired', 'lost-once=getNewAccessAndRefreshToken');
  expect(await companies()).toHaveLength(3);
  await logIn(db, 'expired', 'lost-once=getNewAccessAndRefreshToken', 'refused=getNewAccessAndRefreshToken');
  await expect(companies()).rejects.toThrow(text('mob.G_PasswordAgain'));
});

test('a renewal that is not answered holds up the other calls for half a minute only', async () => {
  await logIn(db, 'expired', 'slow=getNewAccessAndRefreshToken');
  vi.stubGlobal('fetch', vi.fn(fetch));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    const waiting = companies();
    await vi.waitFor(() => expect(requests().at(-1)!.call).toBe('getNewAccessAndRefreshToken'));
    address.value = serverAddress(); // the line is good again
    vi.advanceTimersByTime(30_000);
    expect(await waiting).toHaveLength(3);
  } finally {
    vi.useRealTimers();
  }
});

test('a server that refuses every token is asked only twice', async () => {
  await logIn(db);
  answering('getRegId', { resregid: { errmsg: 'INVALID_ACCESS_TOKEN' } });
  await expect(register()).rejects.toThrow(text('mob.G_PasswordAgain'));
  expect(requests().map(({ call }) => call)).toEqual(['getRegId', 'getNewAccessAndRefreshToken', 'getRegId']);
});

test('calls whose tokens are refused continue after the user has entered the password again', async () => {
  await logIn(db, 'expired', 'refused=getNewAccessAndRefreshToken');
  const ask = vi.fn<() => Promise<boolean>>(async () => {
    await logInAgain(db, 'demo');
    address.value = serverAddress();
    return true;
  });
  askForPasswordWith(ask);
  expect(await Promise.all([companies(), register()])).toMatchObject([[{ idaz: 1 }, { idaz: 2 }, { idaz: 3 }], { risultato: 'OK' }]);
  expect(ask).toHaveBeenCalledOnce();
});

test('an older server gets the user in the payload; when the password has changed, the user is asked for it', async () => {
  await logIn(db);
  accessToken.value = '';
  legacyToken.value = 'demo|||fe01ce2a7fbac8fafaed7c982a04e229';
  vi.stubGlobal('fetch', vi.fn(fetch));
  await companies();
  await register();
  expect(requests().map(({ authorization, payload }) => [authorization, payload.mytoken])).toEqual([[null, legacyToken.value], [null, legacyToken.value]]);
  legacyToken.value = 'demo|||changed';
  address.value = serverAddress(['missing=getNewAccessAndRefreshToken']);
  askForPasswordWith(async () => false);
  await expect(companies()).rejects.toThrow(text('mob.G_PasswordAgain'));
});

test('if no answer comes, the user reads whether there is a network at all', async () => {
  await logIn(db);
  address.value = serverAddress(['lost']);
  for (const [kind, reason] of [['wifi', 'mob.G_ErroreSconosciuto'], ['none', 'mob.G_NoConnAlert']] as const) {
    connection.value = kind;
    await expect(companies()).rejects.toThrow(text(reason));
  }
});
