// The calls about activities. They are all answered by the server; the device keeps nothing of them but the running rows.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import { recordFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import type { ActivityConfig, ActivityHeader, ActivityRow } from './records.ts';
import type { Job } from './rules/job-tree.ts';

/** The calls, with the roots of their replies. */
const roots = {
  getCfgAttivita: 'att_cfg', getAttivitaT: 'att_t', getAttivitaR: 'att_r', getAttivitaSosp: 'sosp', getEventi: 'event', getCommesse: 'comm', ricercaTag: 'rctag',
  creaAttivita: 'crea_att', creaAttivitaR: 'crea_att_r',
} as const;
export type Call = keyof typeof roots;

/** Calls the server, and returns the content of its reply; an empty reply has an empty list. */
export async function att_chiamataAttivita<T>(db: Sql, call: Call, payload: object): Promise<T> {
  const outcome = call.startsWith('crea') ? `${text('mob.G_ImpossibileSalvareAtt')}.` : text('mob.G_ImpossibileCaricareDati');
  const failed = (reason: string, cause?: unknown): Failure => new Failure(`${outcome} ${reason}`, { cause });
  const path = `res/mobile/${call === 'ricercaTag' ? 'Planning' : 'AttivitaApp'}/${call}`;
  if (!idDev_checkNetwork()) throw failed(`( ${text('mob.G_NoConnAlert')} )`);
  const reply = await recordFromServer<{ risultato: T }>(db, path, { aziende: getIdDitta(), ...payload }, roots[call])
    .catch((error: ServerError) => { throw failed(error.refused ? error.message : `( ${path}_0 - ${error.message} )`, error); });
  if (!reply) throw failed(`( ${path}_1 )`);
  return reply.risultato ?? [] as T;
}

/** Counts as a table, so that what shows activities is updated when one is saved. The device itself has no such table. */
export const activitiesOnServer = ['attivita'] as const;

export const userId = (): number => Number(setting('id_utente'));

/** What activities of the current company can be. */
export const att_getCfgAttivita = (db: Sql): Promise<ActivityConfig> => att_chiamataAttivita(db, 'getCfgAttivita', {});

/** The user's activities of a day. */
export const att_getAttivitaGiorno = (db: Sql, day: number): Promise<ActivityHeader[]> =>
  att_chiamataAttivita(db, 'getAttivitaT', { milli: day, ute: userId() });

/** The activity with an id. */
export const att_getAttivitaPerId = async (db: Sql, id: number): Promise<ActivityHeader | undefined> =>
  (await att_chiamataAttivita<ActivityHeader[]>(db, 'getAttivitaT', { id_att_t: id }))[0];

/** The activities that were recorded for an event: all, or only those for jobs. */
export const att_getListaAttivitaPerEvento = (db: Sql, event: number, onlyJobs: boolean): Promise<ActivityHeader[]> =>
  att_chiamataAttivita(db, 'getAttivitaT', { id_eve: event, solo_comm: onlyJobs });

/** The rows of an activity. */
export const att_getDettaglioAttivita = (db: Sql, id: number): Promise<ActivityRow[]> => att_chiamataAttivita(db, 'getAttivitaR', { id_att_t: id });

/** The jobs of a case or installation. */
export const att_getCommesseFromPraTImpT = (db: Sql, caseId?: number | null, installation?: number | null): Promise<Job[]> =>
  att_chiamataAttivita(db, 'getCommesse', { id_pratica_t: caseId ?? undefined, id_imp: installation ?? undefined, ute: userId() });

/** What the server knows about an NFC tag: it is on a resource ("R") or on an installation ("I") that has events. */
interface TagMatch {
  readonly tp: string;
  readonly id_tag: number | string;
  readonly des_tag?: string | null;
  readonly eve?: readonly { readonly id_eve: number | string }[] | null;
}

/** Looks an NFC tag up. */
export const att_ricercaTag = (db: Sql, udid: string): Promise<TagMatch[]> => att_chiamataAttivita(db, 'ricercaTag', { tag: udid, dt: Date.now() });

/** An event that an activity can be linked to. The times are texts. */
export interface EventMatch {
  readonly id_eve: number;
  readonly eve_des?: string | null;
  readonly dt_ini?: string | null;
  readonly ora?: string | null;
  /** Its colour, without "#". */
  readonly style?: string | null;
}

const PAGE = 20;

interface Wanted extends Pick<ActivityHeader, 'id_ele' | 'tipo'> { readonly from: number | null; readonly to: number | null }

/** A page of the events between two moments, for a customer or prospect. */
export const att_getEveAttivita = (db: Sql, { id_ele, tipo, from, to }: Wanted, page: number): Promise<EventMatch[]> =>
  att_chiamataAttivita(db, 'getEventi', {
    pagina: page, dim_pag: PAGE, id_ute: userId(), ...(id_ele && (tipo === 'P' ? { id_pros: Number(id_ele) } : { id_sog: id_ele })),
    milli_ini: from ?? undefined, milli_fi: to ?? undefined,
  });
