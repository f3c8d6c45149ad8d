// Changes to another server. The same ids mean other customers there, so no data of the current server may stay.
import { text } from '#base/texts.ts';
import { unsentWork } from '#core/company/unsent.ts';
import { companiesOnServer } from '#core/configuration/download.ts';
import { idLogin_eseguiLogin, restoreLogin } from '#core/server/login.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import { secrets } from '#core/setting-codes.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import { login } from '../login.ts';
import { eraseUserData, removeTraces } from './erase.ts';

/** Whether two addresses lead to the same server, even if they are written differently. */
export const isSameServer = (one: string, other: string): boolean => placeOf(one) === placeOf(other);

function placeOf(address: string): string {
  const [, host = '', path = ''] = /^https?:\/\/([^/]*)(.*)$/i.exec(address) ?? [];
  return host.toLowerCase() + path;
}

/** Asks whether the data of the current server can be deleted, and lists unsent work. */
export async function isSureToLeave(db: Sql): Promise<boolean> {
  const unsent = await unsentWork(db);
  const lost = unsent.length > 0 ? ['', text('mob.G_UnsentLost'), ...unsent] : [];
  return askToDestroy(text('mob.G_Attenzione'), [text('mob.G_OtherServer'), ...lost].join('<br>'), text('mob.Doc_Elimina'));
}

/** Changes to another server. Until the user is logged in there and has a company, everything stays as it was. */
export async function changeServer(db: Sql, url: string, user: string, password: string): Promise<void> {
  await orAsBefore(db, async () => {
    await idLogin_eseguiLogin(db, url, user, password);
    await companiesOnServer(db);
  });
  await eraseUserData(db, ['scad_auto']);
  await removeTraces();
  await login(db, url, user, password);
}

/** Runs work that replaces the login. If it fails, the former login is restored. */
async function orAsBefore(db: Sql, work: () => Promise<void>): Promise<void> {
  const codes = ['url', 'user', ...secrets] as const;
  const values = await Promise.all(codes.map((code) => idExt_getValoreCfgPropByCodice(db, code)));
  const number = deviceNumber.value;
  try {
    await work();
  } catch (error) {
    await replaceSettings(db, Object.fromEntries(codes.map((code, i) => [code, values[i] || null])));
    await restoreLogin(db);
    deviceNumber.value = number;
    throw error;
  }
}
