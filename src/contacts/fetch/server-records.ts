// The server call for people of the address book and their price lists.
import { step } from '#base/failure.ts';
import { asId, asNumber, asText, listOf, needed, parseJson, recordOf, type Reader } from '#base/reading.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';

export const askAddressBook = <T>(db: Sql, payload: Readonly<Record<string, unknown>>, reader: Reader<T>): Promise<T> =>
  callServer(db, 'res/mobile/RestMobile/syncRubrica', payload, 'anagvis', reader);

/**
 * Asks for people or price lists, and returns undefined when the reply has no list, or nothing that can be read. When the connection breaks, the user is told to try again later.
 * A refusal brings its own reason.
 */
export async function askForRecords<T>(db: Sql, tag: string, payload: Readonly<Record<string, unknown>>, record: Reader<T>): Promise<readonly T[] | undefined> {
  const { dati } = await askAddressBook(db, { ...payload, prop: 'N' }, recordOf({ dati: asText }))
    .catch((error: ServerError) => step(tag, Promise.reject<never>(error), error.refused ? undefined : 'mob.G_SyncServerInter'));
  if (!dati) return undefined;
  const sent = parseJson(dati) as readonly unknown[]; // a text that isn't JSON is a failure, not an empty list
  const records = readSent(listOf(record), sent, 'syncRubrica');
  return records?.length || sent.length === 0 ? records : undefined;
}

/** Asks which of these prospects the back office has made customers. `p` is the id of the prospect, `s` that of the customer. */
export async function customersFrom(db: Sql, company: number, prospects: readonly (string | number)[]) {
  const { dati = [] } = await step('RUBR 13', askAddressBook(db, {
    aziende: String(company), appco: undefined, chk_prosp: 'S', blocco: prospects.join(),
  }, recordOf({ dati: listOf(recordOf({ p: needed(asNumber), s: needed(asId) }), 'p') })));
  return dati;
}
