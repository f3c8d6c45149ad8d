// The calls of the calendar. Their failures name the step that failed.
import { Failure } from '#base/failure.ts';
import type { Reader } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import { connectionAdvice, type ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';

/** For each call the root of its reply, and the tags of its failures: when the server refuses it, when it fails, and when nothing comes back. */
const calls = {
  getEventi: ['planning', 'PLAN - 1', 'PLAN - 0 -'],
  getDettaglioEvento: ['planning', 'PLAN - 3', 'PLAN - 2 - status:'],
  getUteRisPerFiltroPlan: ['planning', 'PLAN - 5', 'PLAN - 4 - status:'],
  getTipiRisorse: ['planning', 'PLAN - 7', 'PLAN - 6 -'],
  getCfgPlanning: ['plan_cfg', 'PLAN - 10', 'PLAN - 9 -', 'PLAN - 11'],
  setEvento: ['set_eve', 'PLAN - 13', 'PLAN - 12 -', 'PLAN - 14'],
  cancellaEvento: ['del_eve', 'PLAN - 15', 'PLAN - 16 -', 'PLAN - 15'],
  getContatti: ['contat', 'CONT - 2', 'CONT - 1 -'],
} as const satisfies Record<string, readonly [root: string, refused: string, failed: string, unanswered?: string]>;

/** These calls want the id of the company as a text. */
const wantText: readonly (keyof typeof calls)[] = ['getEventi', 'getUteRisPerFiltroPlan', 'getTipiRisorse', 'getContatti'];

/** Counts as a table, so that what shows events is updated when one may have been changed. The device itself has no such table. */
export const eventsOnServer = ['eventi'] as const;

/** The company of an event. An event without one belongs to the current company. */
export const companyOf = (ditta = getIdDitta()): number => ditta;

/** Calls the server for the company in `aziende`, or for the current one. */
export async function askPlanning<T>(db: Sql, call: keyof typeof calls, payload: object, reader: Reader<T>): Promise<T> {
  const { aziende = getIdDitta(), ...fields } = payload as { readonly aziende?: number };
  const [root, refused, failed, unanswered] = calls[call] as readonly [string, string, string, string?];
  try {
    return await callServer(db, `res/mobile/Planning/${call}`, { aziende: wantText.includes(call) ? String(aziende) : aziende, ...fields }, root, reader);
  } catch (error) {
    const { message, status, refused: isRefused } = error as ServerError;
    if (status === 0 && !unanswered) throw new Failure(connectionAdvice(), { cause: error });
    const detail = isRefused ? `${refused} - ${message}` : status === 0 ? `${unanswered} - STATUS 0` : `${failed} ${message}`;
    throw new Failure(`${text('mob.G_ImpCaricareDatiRiprovare')}\n(${detail})`, { cause: error });
  }
}
