import { md5 } from 'js-md5';
import { Failure, worded } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deviceInfo } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { joined } from './joined.ts';
import { address, post } from './request.ts';
import { accessToken, deviceNumber, granted, legacyToken, pair, refreshToken } from './tokens.ts';

/** The entries of the login screen during development, when the stand-in server runs beside the app. The released app has none. */
export const demoLogin = import.meta.env.DEMO as { path: string; user: string; password: string } | undefined;

/** Completes the address that the user types: "server.example" becomes "http://server.example/". */
export function completeAddress(typed: string): string {
  const url = typed.endsWith('/') ? typed : `${typed}/`;
  return /^https?:\/\//.test(url) ? url : `http://${url}`;
}

/** Logs the user in. If the server doesn't know the new login, the old one is used. */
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

/** Logs the same user in again at the same server, with the password alone. */
export const logInAgain = async (db: Sql, password: string): Promise<void> =>
  idLogin_eseguiLogin(db, address.value, await idExt_getValoreCfgPropByCodice(db, 'user'), password);

/** Logs in and gets a pair of tokens. It fails with "WS_404" if the server can't be reached or doesn't know this login. */
export const idLogin_loginApp = (db: Sql, url: string, user: string, password: string): Promise<void> => loginWithDigest(db, url, user, md5(password));

async function loginWithDigest(db: Sql, url: string, user: string, digest: string): Promise<void> {
  const sent = post(`${url}res/mobile/RestMobile/loginApp`, { user, pwd: digest, ...deviceInfo() });
  const { num, accessToken, refreshToken } = await granted(sent, 'res', recordOf({ num: asCode, ...pair }), { 0: 'WS_404', 404: 'WS_404' });
  if (!num || !accessToken || !refreshToken) throw new Failure(text('mob.G_NoRespFromServer'));
  await keep(db, num, { url, user, accessToken, refreshToken }, 1);
}

/** Logs in to an older server, which has no tokens. The name of the user and the digest of the password are sent with every call. */
async function idLogin_loginAppOLD(db: Sql, url: string, user: string, password: string): Promise<void> {
  const pwd = md5(password);
  const token = `${user}|||${pwd}`;
  const sent = post(`${url}res/mobile/RestMobile/getAccessoUtenteAPP`, { mytoken: token, ...deviceInfo() });
  const { num } = await granted(sent, 'res', recordOf({ num: asCode }), { 404: 'Error : webservice unavailable (old server version)' });
  if (!num) throw new Failure(text('mob.G_NoRespFromServer'));
  await keep(db, num, { url, user, pwd, token }, 2);
}

/** The values that the calls use, by the code of the setting that stores each of them. */
const copies = { url: address, token: legacyToken, accessToken, refreshToken };
type Credentials = Partial<Record<keyof typeof copies | 'user' | 'pwd', string>>;
const nothing = { user: null, pwd: null, pwdwhite: null, token: null, accessToken: null, refreshToken: null };

function remember(credentials: Credentials): void {
  for (const [code, copy] of Object.entries(copies)) copy.value = credentials[code as keyof Credentials] ?? '';
}

/** Replaces the credentials by those of a new login. */
async function keep(db: Sql, num: string, credentials: Credentials, tag: number): Promise<void> {
  remember(credentials); // first of all, so that a running renewal notices it and doesn't replace them
  deviceNumber.value = num;
  await replaceSettings(db, { ...nothing, ...credentials }).catch(worded((reason) => `Error processing SQL (${tag}): ${reason}`));
}

/** Reads the credentials from the database, which always has the valid ones. */
export async function restoreLogin(db: Sql): Promise<void> {
  const rows = await db.select<{ codice: string; valore: string }>(sql`SELECT codice, valore FROM cfg_prop WHERE codice IN ${oneOf(Object.keys(copies))}`);
  remember(Object.fromEntries(rows.map(({ codice, valore }) => [codice, valore])));
}

/** Logs the user out. The address of the server is kept. */
export async function forgetLogin(db: Sql): Promise<void> {
  await replaceSettings(db, nothing);
  remember({ url: address.value });
}

const lastCheck = stored('lastCheckToken', 0);

/** Runs before every call. A user with the old login gets a pair of tokens as soon as the server supports them. The server is asked once a day. */
export const idLogin_checkNewTokenOnServer = joined(async (db: Sql): Promise<void> => {
  if (accessToken.value) return;
  if (lastCheck.value < new Date().setHours(0, 0, 0, 0)) await loginAgain(db).catch((error) => console.warn(`ERRORE CHECK NEW TOKEN : ${error.message}`));
  lastCheck.value = Date.now();
});

async function loginAgain(db: Sql): Promise<void> {
  const [user, digest] = await Promise.all((['user', 'pwd'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  if (digest) await loginWithDigest(db, address.value, user!, digest);
}
