// The server call for people of the address book and their price lists.
import { step } from '#base/failure.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';

export const askAddressBook = <T>(db: Sql, payload: Readonly<Record<string, unknown>>): Promise<Partial<T>> =>
  callServer<T>(db, 'res/mobile/RestMobile/syncRubrica', payload, 'anagvis');

/**
 * Asks for people or price lists, and returns undefined when the reply has no list. When the connection breaks, the user is told to try again later.
 * A refusal brings its own reason.
 */
export async function askForRecords<T>(db: Sql, tag: string, payload: Readonly<Record<string, unknown>>): Promise<T[] | undefined> {
  const { dati } = await askAddressBook<{ dati: string }>(db, { ...payload, prop: 'N' })
    .catch((error: ServerError) => step(tag, Promise.reject<never>(error), error.refused ? undefined : 'mob.G_SyncServerInter'));
  return dati ? JSON.parse(dati) as T[] : undefined;
}
