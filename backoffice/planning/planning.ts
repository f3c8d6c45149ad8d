// The calendar: it lists events, and takes new, changed and deleted ones.
import { Refusal, type Area, type Calls, type Who } from '../call.ts';
import { recorded } from '../activities/activities.ts';
import { contactsOf, person } from '../contacts/people.ts';
import { heeding } from '../words.ts';
import { calendarsOf, groupings, kinds, ME, membersOf, type Calendar } from './calendars.ts';
import { causes, getCfgPlanning, outcomes, states, subcauses, types } from './configuration.ts';
import { eventsOf, type DemoEvent } from './events.ts';

const colours: Readonly<Record<number, string>> = { 1: '#2f6fd0', 2: '#3c9a5f', 3: '#7a4fc0' };
const texts = { I: 'Tutto il giorno', N: 'Senza orario', D: undefined } as const;
const endOfDay = (day: number): number => new Date(day).setHours(23, 59, 59, 999);

const subjectOf = (who: Who, { subject }: DemoEvent) => (subject && person(who, ...subject)) ?? {};
const stateOf = ({ cod_pianif }: DemoEvent): string => states.find(({ cod }) => cod === cod_pianif)?.val ?? '';
const causeOf = ({ id_caus }: DemoEvent) => causes.find(({ id_eve_cau }) => id_eve_cau === id_caus);
const nameOf = (who: Who, event: DemoEvent): string => { const { fn = '', ln = '' } = subjectOf(who, event); return `${fn as string} ${ln as string}`.trim(); };

function listed(who: Who, event: DemoEvent): object {
  const { id: idEve, dtIni, dtFin, orario: tpOra, titolo, visual, ecc } = event;
  const ditta = Math.floor(idEve / 1_000_000);
  const altraAz = ditta === who.company ? 'N' : 'S';
  const des_cau = causeOf(event)?.eve_des_cau;
  const worked = tpOra === 'D' && !ecc && dtFin < Date.now() && event.utenti.includes(ME);
  return {
    idEve, dtIni, dtFin, tpOra, desOra: texts[tpOra], descriz: [nameOf(who, event), titolo].filter(Boolean).join(' - '), stato: ecc ? '' : stateOf(event),
    colore: ecc ? '#d03a3a' : altraAz === 'S' ? '#6b7785' : colours[event.id_caus], ecc, altraAz, visual, titolo, des_cau, sog: nameOf(who, event),
    ...(worked && { viaggio: 25, durata: 70, r_lav: 'S' }), ditta,
  };
}

interface Shown { daData: number; aData: number; idUte?: string | number; idRis?: string | number }

function getEventi({ daData, aData, idUte, idRis }: Shown, who: Who): object {
  const people = idRis ? membersOf(who, String(idRis)) : [String(idUte ?? ME)];
  const isGroup = calendarsOf(who, 'grp').some(({ idrecord }) => idrecord === String(idRis));
  const takesPart = ({ utenti, gruppi, risorse }: DemoEvent): boolean =>
    (idRis && !isGroup ? risorse.includes(String(idRis)) : gruppi.includes(String(idRis)) || utenti.some((user) => people.includes(user)));
  const [from, to] = [new Date(daData).setHours(0, 0, 0, 0), endOfDay(aData)];
  const shared = [...eventsOf({ ...who, company: 3 - who.company }).values()].filter(({ everywhere }) => everywhere);
  const events = [...eventsOf(who).values(), ...shared].filter((event) => event.dtIni <= to && event.dtFin >= from && takesPart(event));
  return { eventi: events.map((event) => listed(who, event)), calute: { oraIni: 8, minIni: 0, oraFi: 17, minFi: 0 }, SNDOC: 'S', SNORD: 'S' };
}

function known(who: Who, id: number): DemoEvent {
  const event = eventsOf(who).get(Number(id));
  if (!event) throw new Refusal('Evento non trovato');
  return event;
}

function participants<T>(who: Who, ids: readonly string[], kind: string, write: (calendar: Calendar) => T): T[] {
  const all = calendarsOf(who, kind);
  return ids.flatMap((id) => { const found = all.find(({ idrecord }) => idrecord === id); return found ? [write(found)] : []; });
}

function getDettaglioEvento({ ideve }: { ideve: number }, who: Who): object {
  const event = known(who, ideve);
  const { id, dtIni, dtFin, orario, titolo, descr, subject, cod_tipo, id_caus, id_scaus, cod_pianif, visual, utenti, gruppi, risorse, contatti, more } = event;
  const { cods, fn, ln, ind, ci } = subjectOf(who, event);
  const resources = ['M', 'L', 'S'].flatMap((kind) => participants(who, risorse, kind, (calendar) =>
    ({ id_ris: calendar.idrecord, tp: kinds.find(({ cod }) => cod === kind)!.des, des: calendar.descrizione, what_can_see: calendar.what_can_see,
      dt_ini_val: calendar.dt_ini_val, dt_fi_val: calendar.dt_fi_val })));
  const activities = recorded(who.uuid).heads.filter(({ id_eve }) => id_eve === id);
  const place = subject && { tp_luogo: `S${subject[0]}`, id_luogo: subject[1], luogo: [ind, ci].filter(Boolean).join(', ') };
  return {
    evento: {
      id_eve: id, ditta: who.company, visual, cod_tipo, tipo: types.find(({ cod }) => cod === cod_tipo)?.val, id_caus, caus: causeOf(event)?.eve_des_cau,
      id_scaus, scaus: subcauses[id_caus]?.find(({ id_eve_sottocau }) => id_eve_sottocau === id_scaus)?.eve_des_sottocau,
      cod_pianif, pianif: stateOf(event), titolo, descr, colore: colours[id_caus], orario, dtIni, dtFin, desOra: texts[orario], riservato: 'N',
      ...place, ...(subject && { id_anag: subject[1], tp_anag: subject[0], cod_anag: cods, rag_soc_1_anag: fn, rag_soc_2_anag: ln, anag: [cods, nameOf(who, event)].filter(Boolean).join(' - ') }),
      utenti: participants(who, utenti, 'ute', (calendar) => ({ id_ute_eve: calendar.idrecord, tp: 'U', des: calendar.descrizione, what_can_see: calendar.what_can_see })),
      gruppi: participants(who, gruppi, 'grp', (calendar) => ({ id_grp: calendar.idrecord, tp: 'G', des: calendar.descrizione, what_can_see: calendar.what_can_see })),
      risorse: resources,
      contatti: contatti.flatMap((contact) => {
        const found = person(who, 'C', contact);
        return found ? [{ id_cont: contact, tp: 'cont', nom_con_cont: `${found.ln as string} ${found.fn as string}`, what_can_see: 2, email: found.em || null }] : [];
      }),
      mostra_doc: 'S', mostra_attivita: cod_tipo === 'L' ? 'S' : 'N', cons_comm: id_caus === 1 ? 'S' : 'N', tp_att_def: 'E',
      nr_att: activities.length, nr_att_comm: activities.filter(({ tp }) => tp === 'C').length,
      ...(titolo.includes('funi') && { obj_o_s: [{ id_ord_serv: 3318, nr_ord_serv: '2026/3318', des_st_ord_serv: 'Aperto' }] }),
      ...more, des_esito: outcomes.find(({ id_cfg_tab }) => String(id_cfg_tab) === String(more?.esito))?.descrizione,
    },
  };
}

interface Saved {
  forza_ins: 'N' | 'S'; id_eve?: number; titolo?: string; descr?: string; cod_pianif: string; cod_tipo: string; id_caus: number; id_scaus?: number;
  orario: DemoEvent['orario']; dtIni: number; dtFin: number; id_sogg?: string; id_prosp?: string;
  risorse?: string; utenti: string; gruppi: string; contatti: string; [field: string]: unknown;
}
const ids = (text = ''): string[] => text.split(';').filter(Boolean);

/** Stores an event. If somebody who takes part is busy at that time, the app must ask first. */
function setEvento(sent: Saved, who: Who): object {
  const { forza_ins, id_eve, titolo = '', descr, cod_pianif, cod_tipo, id_caus, id_scaus = null, orario, dtIni, dtFin, id_sogg, id_prosp } = sent;
  const all = eventsOf(who);
  const id = id_eve ? known(who, id_eve).id : Math.max(...all.keys()) + 1;
  const event: DemoEvent = {
    ...all.get(id), id, titolo, ...(descr && { descr }), cod_pianif, cod_tipo, id_caus, id_scaus, orario, dtIni, dtFin, visual: 2,
    utenti: ids(sent.utenti), gruppi: ids(sent.gruppi), risorse: ids(sent.risorse), contatti: ids(sent.contatti),
    ...(id_prosp ? { subject: ['P', String(id_prosp)] } : id_sogg ? { subject: ['S', String(id_sogg)] } : {}),
    more: { esito: sent.esito, tp_prome: sent.tp_prome, sn_remind_cont: sent.sn_remind_cont, riservato: sent.riservato, ...(sent.luogo ? { luogo: sent.luogo, tp_luogo: '00' } : {}) },
  };
  const others = [...all.values()].filter((other) => other.id !== id && other.orario === 'D' && orario === 'D' && other.dtIni < dtFin && other.dtFin > dtIni
    && [...other.utenti, ...other.risorse].some((each) => event.utenti.includes(each) || event.risorse.includes(each)));
  if (forza_ins !== 'S' && others.length > 0) {
    const time = new Intl.DateTimeFormat('it', { dateStyle: 'short', timeStyle: 'short' });
    const sovr = others.map((other) => ({
      titSov: other.titolo, sogSov: nameOf(who, other), datiSov: causeOf(other)?.eve_des_cau, dataSov: time.formatRange(other.dtIni, other.dtFin), oraLav: '08:00 - 17:00',
    }));
    return { risultato: { status: 'KO', msg: '', cod: 'sovrapposti', sovr } };
  }
  all.set(id, event);
  return { risultato: { status: 'OK', msg: '' } };
}

function cancellaEvento({ id_eve }: { id_eve: number }, who: Who): object {
  if (!eventsOf(who).delete(Number(id_eve))) return { risultato: { status: 'ERROR', msg: 'Evento già eliminato' } };
  return { risultato: { status: 'OK', msg: '' } };
}

interface Search { tipo: string; filtro: string | number; only_edit: 'S' | 'N'; id_filter?: string; raggr?: string }

const getUteRisPerFiltroPlan = ({ tipo, filtro, only_edit, id_filter, raggr }: Search, who: Who): object => ({
  risultato: calendarsOf(who, tipo).filter(({ idrecord, descrizione, what_can_see }) => descrizione.toUpperCase().includes(String(filtro).toUpperCase())
    && (!id_filter || String(id_filter) === idrecord) && (only_edit !== 'S' || what_can_see === 2) && (!raggr || groupings[raggr]?.includes(idrecord))),
});

interface ContactSearch { ricerca: string; pagina: number; dim_pag: number; id_sogg?: string; id_prosp?: number }

function getContatti({ ricerca, pagina, dim_pag, id_sogg, id_prosp }: ContactSearch, who: Who): object {
  const subjects = id_prosp ? [['P', String(id_prosp)] as const] : id_sogg ? [['S', id_sogg] as const] : Array.from({ length: 40 }, (_, i) => ['S', String(101 + i)] as const);
  const found = subjects.flatMap(([kind, id]) => contactsOf(who, kind, id).map((contact) => ({
    id_contatto: contact.idc, cognome: contact.ln, nome: contact.fn, email_cont: contact.em || null, ditta_des: person(who, kind, id)?.fn, tp_anag: kind, tp_soggetto: 'C',
  })));
  const wanted = found.filter(({ cognome, nome }) => `${cognome as string} ${nome as string}`.toUpperCase().includes(ricerca.toUpperCase()));
  return { risultato: wanted.slice(pagina * dim_pag, (pagina + 1) * dim_pag) };
}

const calls: Calls = {
  'res/mobile/Planning/getEventi': { root: 'planning', post: getEventi },
  'res/mobile/Planning/getDettaglioEvento': { root: 'planning', post: getDettaglioEvento },
  'res/mobile/Planning/getTipiRisorse': { root: 'planning', post: () => ({ risorse: kinds, raggr_ris: Object.keys(groupings).map((cod) => ({ cod, des: `Zona ${cod.toLowerCase()}` })) }) },
  'res/mobile/Planning/getUteRisPerFiltroPlan': { root: 'planning', post: getUteRisPerFiltroPlan },
  'res/mobile/Planning/getCfgPlanning': { root: 'plan_cfg', post: getCfgPlanning },
  'res/mobile/Planning/setEvento': { root: 'set_eve', post: (sent: Saved, who) => heeding(who, sent.titolo, `event ${sent.id_eve ?? 'new'}`, () => setEvento(sent, who)) },
  'res/mobile/Planning/cancellaEvento': { root: 'del_eve', post: cancellaEvento },
  'res/mobile/Planning/getContatti': { root: 'contat', post: getContatti },
};

export const planning: Area = { calls: [calls], companies: [{ modules: ['_PLAN', '_RISO'] }, { modules: ['_PLAN'] }] };
