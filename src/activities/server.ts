// The calls about activities. They are all answered by the server; the device keeps nothing of them but the running rows.
import { noonOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { asCode, asNumber, asText, listOf, needed, recordOf, type Read, type Reader } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { recordFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { activityConfig, activityRecords, activityRows, jobRecords, type ActivityConfig, type ActivityHeader, type ActivityRecord, type ActivityRow, type Job } from './records.ts';

/** The calls, with the roots of their replies. */
const roots = {
  getCfgAttivita: 'att_cfg', getAttivitaT: 'att_t', getAttivitaR: 'att_r', getAttivitaSosp: 'sosp', getEventi: 'event', getCommesse: 'comm', ricercaTag: 'rctag',
  creaAttivita: 'crea_att', creaAttivitaR: 'crea_att_r',
} as const;
export type Call = keyof typeof roots;

/** Calls the server, and returns the content of its reply. */
export async function att_chiamataAttivita<T>(db: Sql, call: Call, payload: object, reader: Reader<T>): Promise<T | undefined> {
  const outcome = call.startsWith('crea') ? `${text('mob.G_ImpossibileSalvareAtt')}.` : text('mob.G_ImpossibileCaricareDati');
  const failed = (reason: string, cause?: unknown): Failure => new Failure(`${outcome} ${reason}`, { cause });
  const path = `res/mobile/${call === 'ricercaTag' ? 'Planning' : 'AttivitaApp'}/${call}`;
  if (!idDev_checkNetwork()) throw failed(`( ${text('mob.G_NoConnAlert')} )`);
  const reply = await recordFromServer(db, path, { aziende: getIdDitta(), ...payload }, roots[call], recordOf({ risultato: reader }))
    .catch((error: ServerError) => { throw failed(error.refused ? error.message : `( ${path}_0 - ${error.message} )`, error); });
  if (!reply) throw failed(`( ${path}_1 )`);
  return reply.risultato;
}

/** Counts as a table, so that what shows activities is updated when one is saved. The device itself has no such table. */
export const activitiesOnServer = ['attivita'] as const;

export const userId = (): number => Number(setting('id_utente'));

/** Calls the server for a list. It is empty if the reply has none. */
const list = async <T>(db: Sql, call: Call, payload: object, reader: Reader<readonly T[]>): Promise<readonly T[]> =>
  await att_chiamataAttivita(db, call, payload, reader) ?? [];

/** What activities of the current company can be. */
export const att_getCfgAttivita = async (db: Sql): Promise<ActivityConfig> => await att_chiamataAttivita(db, 'getCfgAttivita', {}, activityConfig) ?? {};

/** The user's activities of a day. */
export const att_getAttivitaGiorno = (db: Sql, day: number): Promise<readonly ActivityRecord[]> =>
  list(db, 'getAttivitaT', { milli: noonOf(day), ute: userId() }, activityRecords);

/** The activity with an id. */
export const att_getAttivitaPerId = async (db: Sql, id: number): Promise<ActivityRecord | undefined> =>
  (await list(db, 'getAttivitaT', { id_att_t: id }, activityRecords))[0];

/** The activities that were recorded for an event: all, or only those for jobs. */
export const att_getListaAttivitaPerEvento = (db: Sql, event: number, onlyJobs: boolean): Promise<readonly ActivityRecord[]> =>
  list(db, 'getAttivitaT', { id_eve: event, solo_comm: onlyJobs }, activityRecords);

/** The rows of an activity. */
export const att_getDettaglioAttivita = (db: Sql, id: number): Promise<readonly ActivityRow[]> => list(db, 'getAttivitaR', { id_att_t: id }, activityRows);

/** The jobs of a case or installation. */
export const att_getCommesseFromPraTImpT = (db: Sql, caseId?: number, installation?: number): Promise<readonly Job[]> =>
  list(db, 'getCommesse', { id_pratica_t: caseId, id_imp: installation, ute: userId() }, jobRecords);

/** What the server knows about an NFC tag: it is on a resource ("R") or on an installation ("I") that has events. */
const tagMatch = recordOf({ tp: asCode, id_tag: needed(asNumber), des_tag: asText, eve: listOf(recordOf({ id_eve: needed(asNumber) }), 'id_eve') });

/** Looks an NFC tag up. */
export const att_ricercaTag = async (db: Sql, udid: string): Promise<Read<typeof tagMatch> | undefined> =>
  (await list(db, 'ricercaTag', { tag: udid, dt: Date.now() }, listOf(tagMatch)))[0];

/** An event that an activity can be linked to. The times are texts. */
const eventMatch = recordOf({
  id_eve: needed(asNumber),
  eve_des: asText,
  dt_ini: asText,
  ora: asText,
  /** Its colour, without "#". */
  style: asCode,
});
export type EventMatch = Read<typeof eventMatch>;

const PAGE = 20;

interface Wanted extends Pick<ActivityHeader, 'id_ele' | 'tipo'> { readonly from: number | null; readonly to: number | null }

/** A page of the events between two moments, for a customer or prospect. */
export const att_getEveAttivita = (db: Sql, { id_ele, tipo, from, to }: Wanted, page: number): Promise<readonly EventMatch[]> =>
  list(db, 'getEventi', {
    pagina: page, dim_pag: PAGE, id_ute: userId(), ...(id_ele && (tipo === 'P' ? { id_pros: Number(id_ele) } : { id_sog: id_ele })),
    milli_ini: from ?? undefined, milli_fi: to ?? undefined,
  }, listOf(eventMatch, 'id_eve'));
