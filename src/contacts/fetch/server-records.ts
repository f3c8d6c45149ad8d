// The server calls for people of the address book and their price lists.
import { Failure, step } from '#base/failure.ts';
import { asId, asNumber, asSent, jsonOf, listOf, needed, orElse, recordOf, type Reader } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import { readSent } from '#core/server/unreadable.ts';
import type { Sql } from '#database/database.ts';
import type { Kind } from '../person.ts';

export const askAddressBook = <T>(db: Sql, payload: Readonly<Record<string, unknown>>, reader: Reader<T>): Promise<T> =>
  callServer(db, 'res/mobile/RestMobile/syncRubrica', payload, 'anagvis', reader);

/**
 * Asks for people or price lists. A reply without a list means that there are none. When the connection breaks, the user is told to try again later. A refusal
 * brings its own reason.
 */
export async function askForRecords<T>(db: Sql, tag: string, payload: Readonly<Record<string, unknown>>, record: Reader<T>): Promise<readonly T[]> {
  const { dati } = await askAddressBook(db, { ...payload, prop: 'N' }, recordOf({ dati: orElse(jsonOf(listOf(record)), []) }))
    .catch((error: ServerError) => step(tag, Promise.reject<never>(error), error.refused ? undefined : 'mob.G_SyncServerInter'));
  return dati;
}

export interface SinglePerson {
  readonly company: number;
  readonly kind: Kind;
  /** The `id_sogg` of a customer, or the `id_qel` of anyone else. */
  readonly id: string;
  /** When the person was last synchronised alone. Without it everything is downloaded. */
  readonly since?: number;
}

/** Asks for a single person. The result is undefined if the server doesn't have it. One that can't be read is a failure, because it may not be deleted. */
export async function askForPerson<T>(db: Sql, { company, kind, id, since = 0 }: SinglePerson, record: Reader<T>): Promise<T | undefined> {
  const payload = { aziende: `${company}|${since}`, tipo: kind, blocco: `'${id}'`, puntuale: 'S', get_iva_pra_man: 'S' };
  const sent = await askForRecords(db, 'RUBR OBJ 2', payload, asSent);
  const [person] = readSent(listOf(record), sent, 'syncRubrica') ?? [];
  if (!person && sent.length > 0) throw new Failure(`${text('mob.G_SyncServerInter')} ( RUBR OBJ 2 )`);
  return person;
}

/** Asks which of these prospects the back office has made customers. `p` is the id of the prospect, `s` that of the customer. */
export async function customersFrom(db: Sql, company: number, prospects: readonly (string | number)[]) {
  const { dati = [] } = await step('RUBR 13', askAddressBook(db, {
    aziende: String(company), appco: undefined, chk_prosp: 'S', blocco: prospects.join(),
  }, recordOf({ dati: listOf(recordOf({ p: needed(asNumber), s: needed(asId) }), 'p') })));
  return dati;
}
