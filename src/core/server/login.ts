import { md5 } from 'js-md5';
import { dayOf } from '#base/dates.ts';
import { Failure, worded } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deviceInfo } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { leavable } from '#ui/mask.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '../settings.ts';
import { joined } from './joined.ts';
import { address, post, type ServerError } from './request.ts';
import { accessToken, deviceNumber, granted, legacyToken, pair, refreshToken } from './tokens.ts';

/** The entries of the login screen during development, when the stand-in server runs beside the app. The released app has none. */
export const demoLogin = import.meta.env.DEMO as { path: string; user: string; password: string } | undefined;

/** Completes the address that the user types: " Server.example" becomes "http://server.example/". */
export function completeAddress(typed: string): string {
  const entry = typed.replaceAll(/\s/g, '');
  try {
    const { origin, pathname } = new URL(/^https?:/i.test(entry) ? entry : `http://${entry}`);
    return origin + pathname.replace(/\/*$/, '/');
  } catch (error) {
    throw new Failure(text('mob.G_ConnFallitaVerifUrl'), { cause: error });
  }
}

/** A login that a server has accepted. It has no effect on this device until `useLogin`. */
export interface Login { readonly num: string; readonly credentials: Credentials }

/** Logs the user in at a server, unless he doesn't want to wait for it. If it doesn't know the new login, the old one is used. */
export async function requestLogin(typed: string, user: string, password: string): Promise<Login> {
  if (!idDev_checkNetwork()) throw new Failure('No active connection detected, please verify.');
  if (!typed) throw new Failure('Please input an URL to continue.');
  if (!user) throw new Failure('Please input an Username to continue');
  if (!password) throw new Failure('Please input a Password to continue');
  const [url, digest] = [completeAddress(typed), md5(password)];
  return leavable(() => newLogin(url, user, digest).catch((error: Error) => {
    if (error.message !== 'WS_404') throw error;
    return oldLogin(url, user, digest);
  }));
}

/** Logs the user in, and replaces the login of before. */
export const idLogin_eseguiLogin = async (db: Sql, typed: string, user: string, password: string): Promise<void> =>
  useLogin(db, await requestLogin(typed, user, password));

/** Logs the same user in again at the same server, with the password alone. */
export const logInAgain = async (db: Sql, password: string): Promise<void> =>
  idLogin_eseguiLogin(db, address.value, await idExt_getValoreCfgPropByCodice(db, 'user'), password);

/** Logs in and gets a pair of tokens. It fails with "WS_404" if the server can't be reached or doesn't know this login. */
async function newLogin(url: string, user: string, digest: string): Promise<Login> {
  const sent = post(`${url}res/mobile/RestMobile/loginApp`, { user, pwd: digest, ...deviceInfo() });
  const { num, accessToken, refreshToken } = await granted(sent, 'res', recordOf({ num: asCode, ...pair }), { 0: 'WS_404', 404: 'WS_404' });
  if (!num || !accessToken || !refreshToken) throw new Failure(text('mob.G_NoRespFromServer'));
  return { num, credentials: { url, user, accessToken, refreshToken } };
}

/** The login of an older server, which has no tokens. The name of the user and the digest of the password are sent with every call. */
async function oldLogin(url: string, user: string, pwd: string): Promise<Login> {
  const token = `${user}|||${pwd}`;
  const sent = post(`${url}res/mobile/RestMobile/getAccessoUtenteAPP`, { mytoken: token, ...deviceInfo() });
  const { num } = await granted(sent, 'res', recordOf({ num: asCode }), { 404: 'Error : webservice unavailable (old server version)' });
  if (!num) throw new Failure(text('mob.G_NoRespFromServer'));
  return { num, credentials: { url, user, pwd, token } };
}

/** The values that the calls use, by the code of the setting that stores each of them. */
const copies = { url: address, token: legacyToken, accessToken, refreshToken };
type Credentials = Partial<Record<keyof typeof copies | 'user' | 'pwd', string>>;
const nothing = { user: null, pwd: null, pwdwhite: null, token: null, accessToken: null, refreshToken: null };

function remember(credentials: Credentials): void {
  for (const [code, copy] of Object.entries(copies)) copy.value = credentials[code as keyof Credentials] ?? '';
}

/** Replaces the stored credentials. */
export const storeLogin = (db: Sql, { credentials }: Login): Promise<void> => replaceSettings(db, { ...nothing, ...credentials })
  .catch(worded((reason) => `Error processing SQL (${credentials.token ? 2 : 1}): ${reason}`));

/** From now on all calls use this login. */
export async function useLogin(db: Sql, login: Login): Promise<void> {
  remember(login.credentials); // first of all, so that a running renewal notices it and doesn't replace them
  deviceNumber.value = login.num;
  await storeLogin(db, login);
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

/**
 * Runs before every call. A user with the old login gets a pair of tokens as soon as the server supports them. The server is asked until it answers, and then
 * once a day.
 */
export const idLogin_checkNewTokenOnServer = joined(async (db: Sql): Promise<void> => {
  if (accessToken.value || !legacyToken.value || dayOf(lastCheck.value) === dayOf(Date.now())) return;
  const failure = await loginAgain(db).then(() => null, (error: Failure) => error);
  if (failure) console.warn(`ERRORE CHECK NEW TOKEN : ${failure.message}`);
  if ((failure?.cause as ServerError | undefined)?.status !== 0) lastCheck.value = Date.now();
});

async function loginAgain(db: Sql): Promise<void> {
  const [user, digest] = await Promise.all((['user', 'pwd'] as const).map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  if (digest) await useLogin(db, await newLogin(address.value, user!, digest));
}
