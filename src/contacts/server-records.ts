// The call for people of the address book and what belongs to them.
import { step } from '#base/failure.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';

export const askAddressBook = <T>(db: Sql, payload: Readonly<Record<string, unknown>>): Promise<Partial<T>> =>
  callServer<T>(db, 'res/mobile/RestMobile/syncRubrica', payload, 'anagvis');

/**
 * Asks for people or price lists; nothing when the reply has no list. When the line breaks, the user is told to try again later; a refusal says why itself.
 */
export async function askForRecords<T>(db: Sql, tag: string, payload: Readonly<Record<string, unknown>>): Promise<T[] | undefined> {
  const { dati } = await askAddressBook<{ dati: string }>(db, { ...payload, prop: 'N' })
    .catch((error: ServerError) => step(tag, Promise.reject<never>(error), error.refused ? undefined : 'mob.G_SyncServerInter'));
  return dati ? JSON.parse(dati) as T[] : undefined;
}
