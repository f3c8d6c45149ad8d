// An event with all its details.
import { Refusal, type Who } from '../call.ts';
import { recorded } from '../activities/recorded.ts';
import { tagsOf } from '../activities/tags.ts';
import { caseIds, caseWith } from '../cases/demo.ts';
import { person } from '../contacts/people.ts';
import { calendarsOf, kinds, subjectOf, type Calendar } from './calendars.ts';
import { causes, outcomes, states, subcauses, types } from './configuration.ts';
import type { DemoEvent } from './event.ts';
import { eventsOf } from './events.ts';

export const colours: Readonly<Record<number, string>> = { 1: '#2f6fd0', 2: '#3c9a5f', 3: '#7a4fc0' };

/** Stands in the place of the times. */
export const timeTexts = { I: 'Tutto il giorno', N: 'Senza orario', D: undefined } as const;

export const stateOf = ({ cod_pianif }: DemoEvent): string => states.find(({ cod }) => cod === cod_pianif)?.val ?? '';
export const causeOf = ({ id_caus }: DemoEvent): string | undefined => causes.find(({ id_eve_cau }) => id_eve_cau === id_caus)?.eve_des_cau;

/** The name of the customer or prospect. */
export function nameOf(who: Who, event: DemoEvent): string {
  const { fn = '', ln = '' } = ((event.subject && subjectOf(who, event.subject)) ?? {}) as { fn?: string; ln?: string };
  return `${fn} ${ln}`.trim();
}

/** The event with an id, which the company must have. */
export function known(who: Who, id: number): DemoEvent {
  const event = eventsOf(who).get(Number(id));
  if (!event) throw new Refusal('Evento non trovato');
  return event;
}

function participants(who: Who, ids: readonly string[], kind: string, idField: string, tp: string): object[] {
  const write = ({ idrecord, descrizione: des, what_can_see, dt_ini_val, dt_fi_val }: Calendar): object =>
    ({ [idField]: idrecord, tp, des, what_can_see, dt_ini_val, dt_fi_val });
  return calendarsOf(who, kind).filter(({ idrecord }) => ids.includes(idrecord)).map(write);
}

function contacts(who: Who, ids: readonly string[]): object[] {
  const found = ids.map((id) => ({ id, ...person(who, 'C', id) }) as { id: string; fn?: string; ln?: string; em?: string });
  return found.filter(({ ln }) => ln).map(({ id, fn, ln, em }) => ({ id_cont: id, tp: 'cont', nom_con_cont: `${ln} ${fn}`, what_can_see: 2, email: em || null }));
}

/** The customer or prospect of an event, and the place where it is visited. */
function subjectFields(who: Who, event: DemoEvent): object {
  if (!event.subject) return {};
  const [kind, id] = event.subject;
  const { cods, fn, ln, ind, ci } = subjectOf(who, event.subject) ?? {};
  return {
    id_anag: id, tp_anag: kind, cod_anag: cods, rag_soc_1_anag: fn, rag_soc_2_anag: ln, anag: [cods, nameOf(who, event)].filter(Boolean).join(' - '),
    tp_luogo: `S${kind}`, id_luogo: id, luogo: [ind, ci].filter(Boolean).join(', '),
  };
}

/** The first case of the company. */
function caseFields(who: Who): object {
  const { id, fields } = caseWith(who, caseIds(who)[0]!)!;
  return { idpra: id, num_pra: fields.num, tito_pra: fields.titolo, pra: `${fields.num as string} - ${fields.titolo as string}`, apri_pra: 'S' };
}

export function getDettaglioEvento({ ideve }: { ideve: number }, who: Who): object {
  const event = known(who, ideve);
  const { id: id_eve, cod_tipo, id_caus, id_scaus, orario, utenti, gruppi, risorse, contatti, more, titolo } = event;
  const { dtIni, dtFin = 0, descr, cod_pianif, visual } = event;
  const isSite = titolo.includes('Cantiere');
  const activities = recorded(who.uuid).heads.filter((head) => head.id_eve === id_eve);
  return {
    evento: {
      id_eve, ditta: 0, visual, titolo, descr, dtIni, dtFin, orario, desOra: timeTexts[orario], colore: colours[id_caus], riservato: 'N',
      cod_tipo, tipo: types.find(({ cod }) => cod === cod_tipo)?.val, id_caus, caus: causeOf(event), cod_pianif, pianif: stateOf(event),
      id_scaus, scaus: subcauses[id_caus]?.find(({ id_eve_sottocau }) => id_eve_sottocau === id_scaus)?.eve_des_sottocau,
      ...subjectFields(who, event),
      utenti: participants(who, utenti, 'ute', 'id_ute_eve', 'U'),
      gruppi: participants(who, gruppi, 'grp', 'id_grp', 'G'),
      risorse: kinds.slice(1).flatMap(({ cod, des }) => participants(who, risorse, cod, 'id_ris', des)),
      contatti: contacts(who, contatti),
      idpra: 0, ...(titolo.includes('funi di trazione') && caseFields(who)),
      ...(titolo.includes('funi') && { mostra_moduli: 'S', obj_o_s: [{ id_ord_serv: 3318, nr_ord_serv: '2026/3318', des_st_ord_serv: 'Aperto' }] }),
      mostra_doc: 'S', mostra_attivita: cod_tipo === 'L' ? 'S' : 'N', cons_comm: id_caus === 1 ? 'S' : 'N',
      tp_att_def: isSite ? 'C' : 'E', sot_att_def: isSite ? 0 : 1,
      rag_soc_pra: nameOf(who, event), arr_tag: tagsOf(event),
      nr_att: activities.length, nr_att_comm: activities.filter(({ tp }) => tp === 'C').length,
      ...more, des_esito: outcomes.find(({ id_cfg_tab }) => String(id_cfg_tab) === String(more?.esito))?.descrizione,
    },
  };
}
