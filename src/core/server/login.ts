import { md5 } from 'js-md5';
import { Failure, worded } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deviceInfo } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { joined } from './joined.ts';
import { address, post } from './request.ts';
import { accessToken, deviceNumber, granted, legacyToken, refreshToken, type Pair } from './tokens.ts';

/** What the login screen is filled with when the stand-in server is beside the app; never in the app as it ships. */
export const demoLogin = import.meta.env.DEMO as { path: string; user: string; password: string } | undefined;

/** Completes what people type: "server.example" becomes "http://server.example/". */
export function completeAddress(typed: string): string {
  const url = typed.endsWith('/') ? typed : `${typed}/`;
  return /^https?:\/\//.test(url) ? url : `http://${url}`;
}

/** Logs the user in, in the old way where the server doesn't know the new one. */
export async function idLogin_eseguiLogin(db: Sql, typed: string, user: string, password: string): Promise<void> {
  if (!idDev_checkNetwork()) throw new Failure('No active connection detected, please verify.');
  if (!typed) throw new Failure('Please input an URL to continue.');
  if (!user) throw new Failure('Please input an Username to continue');
  if (!password) throw new Failure('Please input a Password to continue');
  const url = completeAddress(typed);
  try {
    await idLogin_loginApp(db, url, user, password);
  } catch (error) {
    if ((error as Error).message !== 'WS_404') throw error;
    await idLogin_loginAppOLD(db, url, user, password);
  }
}

/** Logs the same user in again at the same server: he enters only his password. */
export const logInAgain = async (db: Sql, password: string): Promise<void> =>
  idLogin_eseguiLogin(db, address.value, await idExt_getValoreCfgPropByCodice(db, 'user'), password);

/** Logs in for a pair of tokens. Fails with "WS_404" when the server was not reached or doesn't know this login. */
export const idLogin_loginApp = (db: Sql, url: string, user: string, password: string): Promise<void> => loginWithDigest(db, url, user, md5(password));

async function loginWithDigest(db: Sql, url: string, user: string, digest: string): Promise<void> {
  const sent = post(`${url}res/mobile/RestMobile/loginApp`, { user, pwd: digest, ...deviceInfo() });
  const { num, accessToken, refreshToken } = await granted<Pair & { num: string }>(sent, 'res', { 0: 'WS_404', 404: 'WS_404' });
  if (!num || !accessToken || !refreshToken) throw new Failure(text('mob.G_NoRespFromServer'));
  await keep(db, num, { url, user, accessToken, refreshToken }, 1);
}

/** Logs in to an older server, which gives no tokens: the user's name and the digest of his password go with every call. */
export async function idLogin_loginAppOLD(db: Sql, url: string, user: string, password: string): Promise<void> {
  const pwd = md5(password);
  const token = `${user}|||${pwd}`;
  const sent = post(`${url}res/mobile/RestMobile/getAccessoUtenteAPP`, { mytoken: token, ...deviceInfo() });
  const { num } = await granted<{ num: string }>(sent, 'res', { 404: 'Error : webservice unavailable (old server version)' });
  if (!num) throw new Failure(text('mob.G_NoRespFromServer'));
  await keep(db, num, { url, user, pwd, token }, 2);
}

/** Where the credentials are at hand, by the code of the setting that keeps them. */
const copies = { url: address, token: legacyToken, accessToken, refreshToken };
type Credentials = Partial<Record<keyof typeof copies | 'user' | 'pwd', string>>;
const nothing = { user: null, pwd: null, pwdwhite: null, token: null, accessToken: null, refreshToken: null };

function remember(credentials: Credentials): void {
  for (const [code, copy] of Object.entries(copies)) copy.value = credentials[code as keyof Credentials] ?? '';
}

/** Puts the credentials of this login in the place of those before. */
async function keep(db: Sql, num: string, credentials: Credentials, tag: number): Promise<void> {
  remember(credentials); // first of all: a renewal that is under way sees them and leaves them alone
  deviceNumber.value = String(num);
  await replaceSettings(db, { ...nothing, ...credentials }).catch(worded((reason) => `Error processing SQL (${tag}): ${reason}`));
}

/** Takes the credentials from the database, which is always right. */
export async function restoreLogin(db: Sql): Promise<void> {
  const rows = await db.select<{ codice: string; valore: string }>(sql`SELECT codice, valore FROM cfg_prop WHERE codice IN ${oneOf(Object.keys(copies))}`);
  remember(Object.fromEntries(rows.map(({ codice, valore }) => [codice, valore])));
}

/** Logs the user out; the address of the server stays. */
export async function forgetLogin(db: Sql): Promise<void> {
  await replaceSettings(db, nothing);
  remember({ url: address.value });
}

const lastCheck = stored('lastCheckToken', 0);

/** Runs before every call: who logged in the old way gets a pair of tokens as soon as the server gives them. It asks once a day. */
export const idLogin_checkNewTokenOnServer = joined(async (db: Sql): Promise<void> => {
  if (accessToken.value) return;
  if (lastCheck.value < new Date().setHours(0, 0, 0, 0)) await loginAgain(db).catch((error) => console.warn(`ERRORE CHECK NEW TOKEN : ${error.message}`));
  lastCheck.value = Date.now();
});

async function loginAgain(db: Sql): Promise<void> {
  const [user, digest] = await Promise.all((['user', 'pwd'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  if (digest) await loginWithDigest(db, address.value, user!, digest);
}
