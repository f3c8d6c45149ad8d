// What is checked before an event is saved, and what is sent.
import { changesSince, type Changes, type Stored } from '#base/changes.ts';
import { dateText, dayOf, daysAfter, lastMomentOf } from '#base/dates.ts';
import { FieldFailure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { hasTimes } from './days.ts';
import { causeOf, endOf, hasReminders, isAbsence, limitsOf, needsSubject, resourcesOf, sentSubject, subcausesOf, type EditedEvent } from './edit.ts';

type Problem = readonly [key: TextKey, field: string, limit?: string];

/** Refuses an event that lacks something, or whose times don't fit. */
export function checkEvent(event: EditedEvent): void {
  const problem = causeProblem(event) ?? dateProblem(event) ?? requiredProblem(event);
  if (!problem) return;
  const [key, field, limit] = problem;
  throw new FieldFailure(limit ? `${text(key)} (${limit})` : text(key), field);
}

function causeProblem(event: EditedEvent): Problem | undefined {
  if (!causeOf(event)) return ['mob.Plan_nessunaCausale', 'id_caus'];
  if (subcausesOf(event).length > 0 && !event.id_scaus) return ['mob.Plan_nessunaSottocausale', 'id_scaus'];
  if (needsSubject(event) && !event.id_anag) return ['mob.Plan_selezSogProsp', 'id_anag'];
  return undefined;
}

function dateProblem(event: EditedEvent): Problem | undefined {
  const { dtIni: start, orario } = event;
  const { dtFin: end } = timesOf(event);
  const [first, last] = limitsOf(event);
  const outside = (time: number): string | undefined => (time < first ? `MIN: ${dateText(first)}` : time > last ? `MAX: ${dateText(last)}` : undefined);
  if (!start) return ['mob.Plan_dataInizioNonValida', 'dtIni'];
  if (outside(start)) return ['mob.Plan_dataIniNonValida', 'dtIni', outside(start)!];
  if (!hasTimes(orario)) return undefined;
  if (!end) return ['mob.Plan_dataFineNonValida', 'dtFin'];
  const limit = outside(end - 1); // an event that ends at midnight is not on the next day
  if (limit) return ['mob.Plan_dataFiNonValida', 'dtFin', limit];
  if (start > end) return dayOf(start) > dayOf(end) ? ['mob.Plan_dateIncongruenti', 'dtFin'] : ['mob.Plan_oreIncongruenti', 'oraFin'];
  return undefined;
}

function requiredProblem(event: EditedEvent): Problem | undefined {
  const { titolo, descr, tp_luogo, luogo, utenti, gruppi, config } = event;
  const isRequired = (letter: string): boolean => config.EVCOB?.includes(letter) ?? false;
  if (isRequired('T') && !titolo?.trim()) return ['mob.Plan_nessunTitolo', 'titolo'];
  if (isRequired('D') && !descr?.trim()) return ['mob.Plan_nessunaDescrizione', 'descr'];
  if (isRequired('L') && !isAbsence(event) && (!tp_luogo || (tp_luogo === '00' && !luogo?.trim()))) return ['mob.Plan_nessunLuogo', 'luogo'];
  return [utenti, gruppi, resourcesOf(event)].some((list) => list?.length) ? undefined : ['mob.Plan_nessunUteGrpRis', 'utenti'];
}

/**
 * The times that are sent. Whole days end with their last minute, and an event without times ends when it begins. An end at 0:00 of the first day that is before the
 * start means the midnight after it.
 */
export function timesOf(event: Omit<EditedEvent, 'config'>): { dtIni: number; dtFin: number | undefined } {
  const { orario, dtIni, moreDays = 0, later = 0 } = event;
  if (orario === 'N') return { dtIni: dtIni + later, dtFin: dtIni + later };
  if (orario === 'I') return { dtIni: dayOf(dtIni) + later, dtFin: lastMomentOf(daysAfter(dtIni, moreDays)) + later };
  const end = endOf(event);
  return { dtIni, dtFin: end === dayOf(dtIni) && end < dtIni ? daysAfter(dtIni, 1) : end };
}

/** Empty fields are null. If they were missing, the server could keep what they had before. */
const orNull = (fields: object): object => Object.fromEntries(Object.entries(fields).map(([field, value]) => [field, value ?? null]));

/** What is stored of an event. */
function storedFields(event: EditedEvent): Stored {
  const { id_eve, titolo, descr, cod_pianif, cod_tipo, id_caus, id_scaus, riservato, idpra, tp_prome, n_bolla, data_edit } = event;
  const { luogo, id_luogo, tp_luogo, orario, esito, tp_anag, utenti, gruppi, contatti, sn_remind_cont } = event;
  const contacts = contatti ?? [];
  const remindsContacts = hasReminders(event.config) && tp_prome && contacts.some(({ email }) => email);
  return {
    id_eve, ...orNull({ titolo, descr, cod_pianif, cod_tipo, id_caus, id_scaus, idpra, n_bolla, tp_luogo }), riservato: riservato ?? 'N',
    tp_prome: tp_prome || undefined, data_edit, luogo: luogo || undefined, id_luogo, orario, ...timesOf(event), esito: esito || undefined,
    risorse: resourcesOf(event).map(({ id_ris }) => id_ris),
    utenti: (utenti ?? []).map(({ id_ute_eve }) => id_ute_eve),
    gruppi: (gruppi ?? []).map(({ id_grp }) => id_grp),
    contatti: contacts.map(({ id_cont }) => id_cont),
    ...sentSubject(event), tp_intesta: tp_anag === 'P' ? 'P' : 'S',
    sn_remind_cont: (remindsContacts && sn_remind_cont) || 'N',
  };
}

/** What others may have changed as well. These fields make sense only together. */
const groups = [
  ['cod_tipo', 'id_caus', 'id_scaus'], ['orario', 'dtIni', 'dtFin'], ['tp_luogo', 'id_luogo', 'luogo'], ['tp_intesta', 'id_sogg', 'id_prosp'], ['tp_prome', 'sn_remind_cont'],
];
export const changesOfEvent = (event: EditedEvent): Changes => changesSince(storedFields(event), groups);

/** An event as it is sent. `anyway` saves it although others are at the same time. What only others have changed stays as it is `now`. */
export function sentEvent(event: EditedEvent, anyway: boolean, now?: EditedEvent): object {
  const edited = storedFields(event);
  const { risorse, ...fields } = now ? event.changes!(edited, storedFields(now)) : edited;
  const sent = { ...fields, ...(fields.orario !== 'N' && { risorse }) };
  return { forza_ins: anyway ? 'S' : 'N', ...Object.fromEntries(Object.entries(sent).map(([field, value]) => [field, Array.isArray(value) ? value.join(';') : value])) };
}
