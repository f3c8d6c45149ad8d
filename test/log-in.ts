import { stored } from '#base/shared.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { estraiProprietaLastSync } from '#core/last-sync.ts';
import { idLogin_eseguiLogin } from '#core/server/login.ts';
import { address } from '#core/server/request.ts';
import type { Database, Sql } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { getDeviceUUID } from '#device/identity.ts';
import type { Who } from '../backoffice/call.ts';
import { serverAddress, type Switch } from '../backoffice/switches.ts';

/** Logs a new device in to the stand-in server, and then sets switches in the server's address: `await logIn(db, 'cut-off=getDitteUtente')`. */
export async function logIn(db: Sql, ...on: Switch[]): Promise<void> {
  stored('UUID', '').value = crypto.randomUUID();
  await idLogin_eseguiLogin(db, serverAddress(), 'demo', 'demo');
  address.value = serverAddress(on);
}

/** Logs in, downloads the companies of the user, and opens one of them. */
export async function logInTo(db: Sql, company: number): Promise<void> {
  await logIn(db);
  await idS_getDitteUtente(db);
  await settaAziendaDefault(db, company);
}

/** A new device whose user has logged in and has downloaded his companies. */
export async function newDevice(): Promise<Database> {
  const db = await memoryDatabase();
  await estraiProprietaLastSync(db); // it has never synchronised anything
  await logIn(db);
  await idS_getDitteUtente(db);
  return db;
}

/** A company as the server shows it to this device: `change(onServer(1), 'S', '104', { gone: true })`. */
export const onServer = (company = 1): Who => ({ uuid: getDeviceUUID(), company, size: 'small' });
