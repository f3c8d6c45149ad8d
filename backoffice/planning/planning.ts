// The calendar: its events, and who can have one.
import type { Area, Calls, Who } from '../call.ts';
import { contactsOf, person } from '../contacts/people.ts';
import { heeding } from '../words.ts';
import { calendarsOf, groupings, kinds, ME, membersOf } from './calendars.ts';
import { getCfgPlanning } from './configuration.ts';
import { causeOf, colours, getDettaglioEvento, nameOf, stateOf, timeTexts } from './detail.ts';
import type { DemoEvent } from './event.ts';
import { endOf, eventsOf } from './events.ts';
import { resourceCalls } from './resources.ts';
import { setEvento, type Saved } from './save.ts';

/** An event as the lists show it. */
function listed(who: Who, company: number, event: DemoEvent): object {
  const { id: idEve, dtIni, dtFin, orario: tpOra, titolo, visual, ecc, utenti } = event;
  const isOther = company !== who.company;
  const isDone = tpOra === 'D' && !ecc && endOf(event) < Date.now() && utenti.includes(ME);
  const sog = nameOf(who, event);
  return {
    idEve, ditta: isOther ? company : 0, dtIni, dtFin: dtFin ?? 0, tpOra, desOra: timeTexts[tpOra], titolo, sog, des_cau: causeOf(event), descriz: [sog, titolo].filter(Boolean).join(' - '),
    stato: ecc ? '' : stateOf(event), colore: ecc ? '#d03a3a' : isOther ? '#6b7785' : colours[event.id_caus], ecc, altraAz: isOther ? 'S' : 'N', visual,
    ...(isDone && { viaggio: 25, durata: 70, r_lav: 'S' }),
  };
}

/** The types of attachments that events can have. */
const attachmentTypes = [
  { id_tipo: 31, desc_tp: 'Foto', dimmax: 10_000, esten: 'jpg,png', sn_upload: 'S', ottimizza_img: 'S' }, { id_tipo: 32, desc_tp: 'Verbali', dimmax: 10_000, esten: 'pdf,jpg,png' },
];

interface Shown { daData: number; aData: number; tp_tag?: string; idUte?: string | number; idRis?: string | number }

/** The events of a calendar, or only those that a tag can start. Those of the second company are also in the calendars of the first one if they are marked. */
function getEventi({ daData, aData, tp_tag, idUte, idRis }: Shown, who: Who): object {
  const isGroup = calendarsOf(who, 'grp').some(({ idrecord }) => idrecord === String(idRis));
  const people = isGroup ? membersOf(who, String(idRis)) : idRis ? [] : [String(idUte ?? ME)];
  const takesPart = ({ utenti, gruppi, risorse }: DemoEvent): boolean =>
    [...gruppi, ...risorse].includes(String(idRis)) || utenti.some((user) => people.includes(user));
  const [from, to] = [new Date(daData).setHours(0, 0, 0, 0), new Date(aData).setHours(23, 59, 59, 999)];
  const eventi = (who.company === 1 ? [1, 2] : [who.company]).flatMap((company) => [...eventsOf({ ...who, company }).values()]
    .filter((event) => (company === who.company || event.everywhere) && event.dtIni <= to && endOf(event) >= from && takesPart(event)
      && !(tp_tag && (event.ecc || company !== who.company || event.id_caus !== 1)))
    .map((event) => listed(who, company, event)));
  return { eventi, calute: { oraIni: 8, minIni: 0, oraFi: 17, minFi: 0 }, RFIDB: 'S', SNDOC: 'S', SNORD: 'S', allegati: attachmentTypes };
}

function cancellaEvento({ id_eve }: { id_eve: number }, who: Who): object {
  const isDeleted = eventsOf(who).delete(Number(id_eve));
  return { risultato: isDeleted ? { status: 'OK', msg: '' } : { status: 'ERROR', msg: 'Evento già eliminato' } };
}

const contains = (text: string, part: string | number): boolean => text.toUpperCase().includes(String(part).toUpperCase());

interface Search { tipo: string; filtro: string | number; only_edit: 'S' | 'N'; id_filter?: string; raggr?: string }

const getUteRisPerFiltroPlan = ({ tipo, filtro, only_edit, id_filter, raggr }: Search, who: Who): object => ({
  risultato: calendarsOf(who, tipo).filter(({ idrecord, descrizione, what_can_see }) => contains(descrizione, filtro)
    && (!id_filter || String(id_filter) === idrecord) && (only_edit !== 'S' || what_can_see === 2) && (!raggr || groupings[raggr]?.includes(idrecord))),
});

interface ContactSearch { ricerca: string; pagina: number; dim_pag: number; id_sogg?: string; id_prosp?: number }

function getContatti({ ricerca, pagina, dim_pag, id_sogg, id_prosp }: ContactSearch, who: Who): object {
  const customers = id_sogg ? [id_sogg] : Array.from({ length: 40 }, (_, i) => String(101 + i));
  const subjects = id_prosp ? [['P', String(id_prosp)] as const] : customers.map((id) => ['S', id] as const);
  const found = subjects.flatMap(([kind, id]) => contactsOf(who, kind, id).map(({ idc, ln, fn, em }) => ({
    id_contatto: idc, cognome: ln, nome: fn, email_cont: em || null, ditta_des: person(who, kind, id)?.fn, tp_anag: kind, tp_soggetto: 'C',
  })));
  const wanted = found.filter(({ cognome, nome }) => contains(`${cognome as string} ${nome as string}`, ricerca));
  return { risultato: wanted.slice(pagina * dim_pag, (pagina + 1) * dim_pag) };
}

const raggr_ris = Object.keys(groupings).map((cod) => ({ cod, des: `Zona ${cod.toLowerCase()}` }));

const calls: Calls = {
  'res/mobile/Planning/getEventi': { root: 'planning', post: getEventi },
  'res/mobile/Planning/getDettaglioEvento': { root: 'planning', post: getDettaglioEvento },
  'res/mobile/Planning/getTipiRisorse': { root: 'planning', post: () => ({ risorse: kinds, raggr_ris }) },
  'res/mobile/Planning/getUteRisPerFiltroPlan': { root: 'planning', post: getUteRisPerFiltroPlan },
  'res/mobile/Planning/getCfgPlanning': { root: 'plan_cfg', post: getCfgPlanning },
  'res/mobile/Planning/setEvento': {
    root: 'set_eve', post: (sent: Saved, who) => heeding(who, sent.titolo, `event ${sent.id_eve ?? 'new'}`, () => setEvento(sent, who)),
  },
  'res/mobile/Planning/cancellaEvento': { root: 'del_eve', post: cancellaEvento },
  'res/mobile/Planning/getContatti': { root: 'contat', post: getContatti },
};

export const planning: Area = { calls: [calls, resourceCalls], companies: [{ modules: ['_PLAN', '_RISO'] }, { modules: ['_PLAN', '_RISO'] }] };
