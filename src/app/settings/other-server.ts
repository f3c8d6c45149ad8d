// Changes to another server. The same ids mean other customers there, so no data of the current server may stay.
import { companiesOnServer } from '#core/configuration/download.ts';
import { toldEnough } from '#core/newer-app.ts';
import { idLogin_eseguiLogin, restoreLogin } from '#core/server/login.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import { secrets } from '#core/setting-codes.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { attempt } from '#ui/act.ts';
import { idA_aggiornaListaDitta } from '../companies.ts';
import { eraseUserData, removeTraces } from './erase.ts';

/** Whether two addresses lead to the same server, even if they are written differently. */
export const isSameServer = (one: string, other: string): boolean => placeOf(one) === placeOf(other);

function placeOf(address: string): string {
  const [, host = '', path = ''] = /^https?:\/\/([^/]*)(.*)$/i.exec(address) ?? [];
  return host.toLowerCase() + path;
}

/** Changes to another server. Until the user is logged in there and has a company, everything stays as it was. Nothing more is asked of the server then. */
export async function changeServer(db: Sql, url: string, user: string, password: string): Promise<void> {
  const companies = await orAsBefore(db, async () => {
    await idLogin_eseguiLogin(db, url, user, password);
    const companies = await companiesOnServer(db);
    await eraseUserData(db, ['scad_auto', 'user', ...secrets]);
    return companies;
  });
  const number = deviceNumber.value;
  const { idContrHlv_BackupContr } = await import('../subsystems.ts');
  await attempt(idContrHlv_BackupContr); // otherwise the next user would find signed contracts among his own
  await removeTraces(db);
  await restoreLogin(db);
  deviceNumber.value = number;
  toldEnough.value = 'S'; // the next synchronisation tells of a newer app
  await idA_aggiornaListaDitta(db, companies);
}

/** The login at the current server while the user tries another one. */
interface FormerLogin { readonly settings: Parameters<typeof replaceSettings>[1]; readonly number: string }

/** Runs work that replaces the login. If it fails, the former login is restored. */
async function orAsBefore<T>(db: Sql, work: () => Promise<T>): Promise<T> {
  const codes = ['url', 'user', ...secrets] as const;
  const values = await Promise.all(codes.map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  const former: FormerLogin = { settings: Object.fromEntries(codes.map((code, i) => [code, values[i] || null])), number: deviceNumber.value };
  await replaceSettings(db, { formerLogin: JSON.stringify(former) });
  try {
    return await work();
  } catch (error) {
    await returnToServer(db);
    throw error;
  }
}

/** Reads the login. If the app was killed while the user tried another server, this is the login at the one that the data comes from. */
export async function returnToServer(db: Sql): Promise<void> {
  const former = await idExt_getValoreCfgPropByCodice(db, 'formerLogin');
  if (former) {
    const { settings, number } = JSON.parse(former) as FormerLogin;
    await replaceSettings(db, { ...settings, formerLogin: null });
    deviceNumber.value = number;
  }
  await restoreLogin(db);
}
