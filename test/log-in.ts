import { stored } from '#base/shared.ts';
import { idLogin_loginApp } from '#core/server/login.ts';
import { address } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { getDeviceUUID } from '#device/identity.ts';
import type { Who } from '../backoffice/call.ts';
import { serverAddress, type Switch } from '../backoffice/switches.ts';

/** Logs a new device in to the stand-in server, and then sets switches in the server's address: `await logIn(db, 'cut-off=getDitteUtente')`. */
export async function logIn(db: Sql, ...on: Switch[]): Promise<void> {
  stored('UUID', '').value = crypto.randomUUID();
  await idLogin_loginApp(db, serverAddress(), 'demo', 'demo');
  address.value = serverAddress(on);
}

/** A company as the server shows it to this device: `change(onServer(1), 'S', '104', { gone: true })`. */
export const onServer = (company = 1): Who => ({ uuid: getDeviceUUID(), company, size: 'small' });
