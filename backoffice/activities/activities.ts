// The activities of the demo user, and the times that were recorded for them.
import { Refusal, type Area, type Caller, type Calls, type Who } from '../call.ts';
import { caseWith } from '../cases/demo.ts';
import { subjectOf } from '../planning/calendars.ts';
import { endOf, eventsOf } from '../planning/events.ts';
import { heeding } from '../words.ts';
import { allowances, configuration, headerCauses, outcomes, rowCauses, subtypes, types } from './configuration.ts';
import { jobFields, jobs } from './jobs.ts';
import { recorded, type Head, type Row } from './recorded.ts';
import { ricercaTag, tagName, tagsOf } from './tags.ts';

const causeOf = ({ id_cau }: Row) => rowCauses.find(({ id_cau_r }) => id_cau_r === id_cau);
const runs = ({ dt_stop, dt_fi }: Row): boolean => !dt_stop && !dt_fi;

/** The minutes of a row. One that runs lasts until now. */
const lasting = (row: Row): number => (runs(row) ? Math.max(0, Math.floor((Date.now() - row.dt_ini) / 60_000)) : row.tot_minuti);

function shown(who: Who, head: Head): object {
  const { id_att_t, dt_ini, tp, id_st_tp, id_cau, esito, cod_inde, id_sogg, id_pros, id_eve, id_pra_t } = head;
  const rows = recorded(who.uuid).rows.filter((row) => row.id_att_t === id_att_t);
  const minutes = (...kinds: string[]): number =>
    rows.filter((row) => kinds.includes(causeOf(row)?.tp_r ?? '')).reduce((sum, row) => sum + lasting(row), 0);
  const { cods, fn, ln } = subjectOf(who, id_pros ? ['P', String(id_pros)] : ['S', String(id_sogg)]) ?? {};
  const event = eventsOf(who).get(Number(id_eve));
  const { num, titolo } = caseWith(who, Number(id_pra_t))?.fields ?? {};
  const all = Object.values(subtypes).flat().flatMap((first) => [first, ...first.figli as typeof first[]]);
  return {
    ...head, id_att_t, dt_ini, tp, id_st_tp: id_st_tp ?? 0, id_pra_t: id_pra_t ?? 0,
    des_tp: types.find(({ cod_tp }) => cod_tp === tp)?.des_tp, st_tp: all.find(({ id_cfg_tab }) => id_cfg_tab === id_st_tp)?.des_cfg,
    id_esito: esito, des_esito: outcomes.find(({ id_cfg_tab }) => id_cfg_tab === esito)?.des_cfg,
    des_cau: headerCauses.find(({ id_tab }) => id_tab === id_cau)?.des_t, des_inde: allowances.find((allowance) => allowance.cod_inde === cod_inde)?.des_inde,
    tipo: id_pros ? 'P' : 'S', id_ele: id_pros ?? id_sogg, cod_ele: cods, rag_soc_1: fn, rag_soc_2: ln, num_pra_t: num, tito_pra_t: titolo, tito_eve: event?.titolo, arr_tag: event ? tagsOf(event) : [],
    is_sosp: rows.some(runs) ? 'S' : 'N', viaggio: minutes('KM', 'VI'), durata: minutes('LA'), ...jobFields(head.id_comm_lav),
  };
}

interface Wanted { milli?: number; id_att_t?: number; id_eve?: number; solo_comm?: boolean }

function getAttivitaT({ milli, id_att_t, id_eve, solo_comm }: Wanted, who: Caller): object {
  const day = (time: number): number => new Date(time).setHours(0, 0, 0, 0);
  const wanted = recorded(who.uuid).heads.filter((head) => head.company === who.company
    && (id_att_t ? head.id_att_t === id_att_t : id_eve ? head.id_eve === id_eve && (!solo_comm || head.tp === 'C') : day(head.dt_ini) === day(milli!)));
  return { risultato: wanted.map((head) => shown(who, head)) };
}

const named = (row: Row): object => ({ ...row, km: row.km ?? 0, des_cau: causeOf(row)?.des_r ?? 'Corso di aggiornamento', tot_minuti: lasting(row) });

const getAttivitaR = ({ id_att_t }: { id_att_t: number }, { uuid }: Caller): object =>
  ({ risultato: recorded(uuid).rows.filter((row) => row.id_att_t === id_att_t).map(named) });

function getAttivitaSosp({ id_ute }: { id_ute: number }, who: Caller): object {
  const { heads, rows } = recorded(who.uuid);
  return {
    risultato: rows.filter((row) => runs(row) && (row.id_ute ?? id_ute) === id_ute).flatMap((row) => {
      const head = heads.find(({ id_att_t, company }) => id_att_t === row.id_att_t && company === who.company);
      const [des_tag_imp, des_tag_ris] = [tagName('I', row.id_tag_imp), tagName('R', row.id_tag_ris)];
      return head ? [{ ...named(row), rag_soc_pra: subjectOf(who, ['S', String(head.id_sogg)])?.fn, des_tag_imp, des_tag_ris }] : [];
    }),
  };
}

interface SentRow {
  id_ute: number; id_att_r?: number; id_att_t?: number; id_cfg_cau: number; ora_ini?: string; ora_fi?: string; ore?: number; minu?: number; dt_stop?: number;
  sn_lib: boolean; note?: string; km: number | null; id_sogg?: string; id_pros?: number; [field: string]: unknown;
}

/** Stores a row on the day of its activity. */
function takeRow(uuid: string, head: Head, sent: SentRow): void {
  const { rows } = recorded(uuid);
  const at = (time?: string): number | undefined => {
    const [hours, minutes] = (time ?? '').split(':').map(Number);
    return time ? new Date(head.dt_ini).setHours(hours!, minutes, 0, 0) : undefined;
  };
  const { id_cfg_cau: id_cau, ora_ini, ora_fi, ore = 0, minu = 0, dt_stop, sn_lib, note, km } = sent;
  const [dt_ini, dt_fi] = [at(ora_ini) ?? head.dt_ini, at(ora_fi)];
  if (dt_fi !== undefined && dt_fi <= dt_ini) throw new Refusal("La fine è prima dell'inizio");
  const minutes = ore * 60 + minu;
  const before = rows.find(({ id_att_r }) => id_att_r === sent.id_att_r);
  const stop = dt_stop ?? dt_fi;
  const { tag_imp: id_tag_imp, tag_ris: id_tag_ris, note_ini, note_fi, lat_ini, lon_ini, gps_ini, lat_fi, lon_fi, gps_fi } = sent;
  const row: Row = {
    id_att_r: before?.id_att_r ?? Math.max(0, ...rows.map(({ id_att_r }) => id_att_r)) + 1, id_att_t: head.id_att_t, id_cau, dt_ini,
    id_tag_imp, id_tag_ris, note_ini, note_fi, lat_ini, lon_ini, gps_ini, lat_fi, lon_fi, gps_fi, tot_minuti: minutes, sn_lib: sn_lib ? 'S' : 'N', km,
    id_ute: before ? before.id_ute : sent.id_ute, ...(note && { note }), ...(dt_fi && { dt_fi }), ...(stop && { dt_stop: stop }),
  };
  rows.splice(before ? rows.indexOf(before) : rows.length, before ? 1 : 0, row);
}

function creaAttivita({ id_att_t, dt_ini, tp, st_tp: id_st_tp, ...sent }: SentRow & { dt_ini: number; tp: string }, who: Caller): object {
  const { heads } = recorded(who.uuid);
  const { id_cau, esito, cod_inde, pagam, id_sogg, id_pros, id_eve, id_pra_t, id_comm, id_comm_lav } = sent;
  const id = id_att_t ?? Math.max(0, ...heads.map((head) => head.id_att_t)) + 1;
  const links = { id_sogg, id_pros, id_eve, id_pra_t, id_comm, id_comm_lav };
  const head: Head = { id_att_t: id, company: who.company, dt_ini, tp, id_st_tp, id_cau, esito, cod_inde, pagam, ...links };
  takeRow(who.uuid, head, sent as SentRow);
  const before = heads.findIndex((one) => one.id_att_t === id);
  heads.splice(before < 0 ? heads.length : before, 1, head);
  return { risultato: { res: 'salvato', id_att_t: id } };
}

function creaAttivitaR(sent: SentRow, who: Caller): object {
  const head = recorded(who.uuid).heads.find(({ id_att_t }) => id_att_t === sent.id_att_t);
  if (!head) throw new Refusal('Attività non trovata');
  takeRow(who.uuid, head, sent);
  return { risultato: 'salvato' };
}

interface EventSearch { pagina: number; dim_pag: number; id_sog?: string; id_pros?: number; milli_ini?: number; milli_fi?: number }

/** The events of a customer or prospect, or all, for an activity that is to be linked to one. */
function getEventi({ pagina, dim_pag, id_sog, id_pros, milli_ini = 0, milli_fi = Infinity }: EventSearch, who: Caller): object {
  const format = (time: number, style: Intl.DateTimeFormatOptions): string => new Intl.DateTimeFormat('it', style).format(time);
  const wanted = id_pros ? `P${id_pros}` : id_sog && `S${id_sog}`;
  const found = [...eventsOf(who).values()].filter((event) =>
    event.dtIni <= milli_fi && endOf(event) >= milli_ini && (!wanted || event.subject?.join('') === wanted));
  return {
    risultato: found.slice(pagina * dim_pag, (pagina + 1) * dim_pag).map(({ id, titolo, dtIni, dtFin = dtIni, subject }) => ({
      id_eve: id, id_sog: subject?.[1], eve_tit: titolo, eve_des: titolo, style: '2F6FD0',
      dt_ini: format(dtIni, { dateStyle: 'short' }), dt_fi: format(dtFin, { dateStyle: 'short' }), ora: format(dtIni, { timeStyle: 'short' }),
    })),
  };
}

const calls: Calls = {
  'res/mobile/AttivitaApp/getCfgAttivita': { root: 'att_cfg', post: () => ({ risultato: configuration }) },
  'res/mobile/AttivitaApp/getAttivitaT': { root: 'att_t', post: getAttivitaT },
  'res/mobile/AttivitaApp/getAttivitaR': { root: 'att_r', post: getAttivitaR },
  'res/mobile/AttivitaApp/getAttivitaSosp': { root: 'sosp', post: getAttivitaSosp },
  'res/mobile/AttivitaApp/creaAttivita': {
    root: 'crea_att', post: (sent: SentRow & { dt_ini: number; tp: string }, who) => heeding(who, sent.note, 'activity row', () => creaAttivita(sent, who)),
  },
  'res/mobile/AttivitaApp/creaAttivitaR': {
    root: 'crea_att_r', post: (sent: SentRow, who) => heeding(who, sent.note, 'activity row', () => creaAttivitaR(sent, who)),
  },
  'res/mobile/AttivitaApp/getCommesse': { root: 'comm', post: () => ({ risultato: jobs }) },
  'res/mobile/AttivitaApp/getEventi': { root: 'event', post: getEventi },
  'res/mobile/Planning/ricercaTag': { root: 'rctag', post: ricercaTag },
};

export const activities: Area = { calls: [calls], companies: [{ modules: ['_CONS'], rfidb: 'S' }, { modules: ['_CONS'], rfidb: 'S' }, { rfidb: 'S' }] };
