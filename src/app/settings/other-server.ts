// Another server's address, entered in the settings: its ids mean other customers, so nothing of the present server may stay.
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

/** Whether two addresses lead to the same server, however they are spelled. */
export const isSameServer = (one: string, other: string): boolean => placeOf(one) === placeOf(other);

function placeOf(address: string): string {
  const [, host = '', path = ''] = /^https?:\/\/([^/]*)(.*)$/i.exec(address) ?? [];
  return host.toLowerCase() + path;
}

/** Asks whether the data of the present server may go, and names what was not sent yet. */
export async function isSureToLeave(db: Sql): Promise<boolean> {
  const unsent = await unsentWork(db);
  const lost = unsent.length > 0 ? ['', text('mob.G_UnsentLost'), ...unsent] : [];
  return askToDestroy(text('mob.G_Attenzione'), [text('mob.G_OtherServer'), ...lost].join('<br>'), text('mob.Doc_Elimina'));
}

/** Moves to another server. As long as it hasn't let the user in and named his companies, everything stays as it was. */
export async function changeServer(db: Sql, url: string, user: string, password: string): Promise<void> {
  await orAsBefore(db, async () => {
    await idLogin_eseguiLogin(db, url, user, password);
    await companiesOnServer(db);
  });
  await eraseUserData(db, ['scad_auto']);
  await removeTraces();
  await login(db, url, user, password);
}

/** Does what needs another login. When it fails, the login before is there again. */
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
