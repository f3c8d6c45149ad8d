import { expect, test } from 'vitest';
import { FieldFailure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import type { PlanningConfig } from '../records.ts';
import { onItsDays } from './days.ts';
import {
  canRemindContacts, endOf, limitsOf, placeOf, toEdit, withCause, withFirstDay, withPlace, withSubcause, withSubject, withTimeKind, withType, type EditedEvent,
} from './edit.ts';
import { participantsOf, withoutParticipant, withParticipant } from './participants.ts';
import { checkEvent, sentEvent } from './save.ts';

const config: PlanningConfig = {
  eve_causali: [
    { id_eve_cau: 1, eve_des_cau: 'Repair', sn_assenza: 'N', tp_pian_def: 'D', dur_med_eve: 90, tp_luogo: 'SS' },
    { id_eve_cau: 2, eve_des_cau: 'Meeting', sn_assenza: 'N', sog_vuoto: 'S', dur_med_eve: 60, tp_luogo: '00', luogo: 'Room 1' },
    { id_eve_cau: 8, eve_des_cau: 'Holiday', sn_assenza: 'S', sog_vuoto: 'S' },
  ],
  eve_sottocausali: { 1: [{ id_eve_sottocau: 11, eve_des_sottocau: 'Urgent', tp_luogo: 'AZ', luogo: '5' }] },
  TMPPM: '0', prome_cont: true, EVCOB: 'TL',
};
const at = (day: number, hour: number, minute = 0): number => new Date(2025, 2, day, hour, minute).getTime();
const fresh: EditedEvent = { config, dtIni: at(5, 10), orario: 'D', cod_tipo: 'L', cod_pianif: 'C' };

test('the cause of a new event brings its usual state, length and place, but another one keeps the length', () => {
  const repair = withCause({ ...fresh, id_anag: '104', tp_anag: 'S' }, 1);
  expect(repair).toMatchObject({ cod_pianif: 'D', tp_luogo: 'SS', id_luogo: '104' });
  expect(withSubcause(repair, 11)).toMatchObject({ tp_luogo: 'AZ', id_luogo: '5' });
  expect(withCause(repair, 2)).toMatchObject({ tp_luogo: '00', luogo: 'Room 1', id_anag: '104' });
  expect(withCause({ ...repair, id_eve: 3, cod_pianif: 'C' }, 2)).toMatchObject({ cod_pianif: 'C', tp_luogo: 'SS' });
});

test('an event at the place of its customer moves to that of another one or of a prospect, but not if the same one is chosen again', () => {
  const visit = withCause(fresh, 1);
  const placeWith = (event: EditedEvent, id_ele: string, tp_ele: string): string => placeOf(withSubject(event, { id_ele, tp_ele } as SubjectMatch));
  expect(placeWith(visit, '104', 'S')).toBe('SS-104');
  const elsewhere = { ...visit, id_anag: '104', tp_anag: 'S', id_luogo: '104/2' };
  expect([placeWith(elsewhere, '104', 'C'), placeWith(elsewhere, '104', 'P')]).toEqual(['SS-104/2', 'SP-104']);
  expect(placeWith(withPlace(elsewhere, 'AZ-5'), '105', 'S')).toBe('AZ-5');
});

test('the end of a new event follows its start until the user chooses one', () => {
  const planned = withCause(withCause({ ...fresh, dtIni: at(5, 23, 9) }, 1), 2);
  expect(endOf(planned)).toBe(at(6, 0, 39));
  const moved = withTimeKind(withTimeKind({ ...withFirstDay(planned, at(7, 0)), dtIni: at(7, 9) }, 'I'), 'D');
  expect(sentEvent(moved, false)).toMatchObject({ dtIni: at(7, 9), dtFin: at(7, 10, 30) });
  expect(sentEvent({ ...moved, dtFin: at(7, 12), dtIni: at(7, 8) }, false)).toMatchObject({ dtFin: at(7, 12) });
});

test('an absence has no cause of work, and the place is known by its kind and id', () => {
  expect(withType({ ...fresh, id_caus: 1, id_scaus: 11 }, 'I')).toMatchObject({ id_caus: undefined, id_scaus: undefined });
  expect(withType({ ...fresh, id_caus: 1 }, 'P').id_caus).toBe(1);
  expect(['-', '00', 'PI', 'SS-104'].map((place) => placeOf(withPlace(fresh, place, 'Gate')))).toEqual(['-', '00', 'PI', 'SS-104']);
});

const complete: EditedEvent = {
  ...fresh, id_caus: 1, id_scaus: 11, id_anag: '104', tp_anag: 'S', titolo: 'Lift 4', dtFin: at(5, 11), tp_luogo: 'SS', id_luogo: '104',
  utenti: [{ id_ute_eve: '7', des: 'Anna' }],
};

test.each([-6, -1, 3])('whole days that begin %i hours after midnight, because the server is in another time zone, are the same there after a change, also of the day', (hours) => {
  const [dtIni, dtFin] = [at(5, hours), at(8, hours) - 1];
  const event = toEdit(onItsDays({ ...complete, id_eve: 3, orario: 'I', dtIni, dtFin }, 'I'), config);
  expect(event).toMatchObject({ dtIni: at(5, 0), dtFin: at(8, 0) - 1 });
  expect(sentEvent(event, false)).toMatchObject({ dtIni, dtFin });
  expect(sentEvent(withFirstDay(event, at(6, 0)), false)).toMatchObject({ dtIni: dtIni + 86_400_000, dtFin: dtFin + 86_400_000 });
});

test('an event that lasts from the beginning to the end of work stays on all its days', () => {
  const [dtIni, dtFin] = [at(5, 8), at(7, 18)];
  expect(onItsDays({ dtIni, dtFin }, 'I')).toEqual({ dtIni, dtFin });
  expect(onItsDays({ dtIni, dtFin: at(5, 21) }, 'I')).toEqual({ dtIni, dtFin: at(5, 21) });
});

const crane = { id_ris: '3', des: 'Crane', dt_ini_val: at(6, 0), dt_fi_val: at(20, 0) };

test.each<[Partial<EditedEvent>, TextKey, field: string, limit?: string]>([
  [{ id_caus: undefined }, 'mob.Plan_nessunaCausale', 'id_caus'],
  [{ id_scaus: undefined }, 'mob.Plan_nessunaSottocausale', 'id_scaus'],
  [{ id_anag: undefined }, 'mob.Plan_selezSogProsp', 'id_anag'],
  [{ risorse: [crane] }, 'mob.Plan_dataIniNonValida', 'dtIni', 'MIN: 06/03/2025'],
  [{ risorse: [crane], dtIni: at(19, 8), dtFin: at(21, 8) }, 'mob.Plan_dataFiNonValida', 'dtFin', 'MAX: 20/03/2025'],
  [{ dtFin: undefined }, 'mob.Plan_dataFineNonValida', 'dtFin'],
  [{ dtFin: at(5, 9) }, 'mob.Plan_oreIncongruenti', 'oraFin'],
  [{ dtFin: at(4, 11) }, 'mob.Plan_dateIncongruenti', 'dtFin'],
  [{ titolo: ' ' }, 'mob.Plan_nessunTitolo', 'titolo'],
  [{ tp_luogo: '00', luogo: '' }, 'mob.Plan_nessunLuogo', 'luogo'],
  [{ utenti: [], risorse: [crane], orario: 'N' }, 'mob.Plan_nessunUteGrpRis', 'utenti'],
  [{ utenti: [], contatti: [{ id_cont: '1', nom_con_cont: 'Rossi' }] }, 'mob.Plan_nessunUteGrpRis', 'utenti'],
])('an event with %o is refused: %s', (change, key, field, limit) => {
  expect(() => checkEvent({ ...complete, ...change })).toThrow(new FieldFailure(limit ? `${text(key)} (${limit})` : text(key), field));
});

test('an event can end when it starts, be without a customer if its cause allows it, and needs no end if it lasts all day; an absence has no place', () => {
  const changes = [{}, { dtFin: complete.dtIni }, { id_caus: 2, id_scaus: undefined, id_anag: undefined }, { orario: 'I', dtFin: undefined }, { cod_tipo: 'I', id_caus: 8, id_scaus: undefined, tp_luogo: undefined }] as const;
  for (const change of changes) checkEvent({ ...complete, ...change });
  expect(limitsOf({ ...fresh, risorse: [crane] })).toEqual([at(6, 0), new Date(2025, 2, 20, 23, 59, 59, 999).getTime()]);
});

test('whole days are sent with their last minute, and an absence of two weeks stays one', () => {
  const sent = (change: Partial<EditedEvent>) => sentEvent({ ...complete, ...change }, false) as Record<string, unknown>;
  const end = (day: number): number => new Date(2025, 2, day, 23, 59, 59, 999).getTime();
  expect(sent({ orario: 'I' })).toMatchObject({ dtIni: at(5, 0), dtFin: end(5) });
  expect(sent({ orario: 'I', moreDays: 14 })).toMatchObject({ dtIni: at(5, 0), dtFin: end(19) });
  const untimed = sent({ orario: 'N', risorse: [crane] });
  expect(untimed).toMatchObject({ dtIni: at(5, 10), dtFin: at(5, 10) });
  expect(untimed).not.toHaveProperty('risorse');
});

test('an event of several days is on all of them when it lasts whole days instead, and one can end at midnight', () => {
  const ofThreeDays = { ...complete, id_eve: 3, dtIni: new Date(2026, 9, 24, 15).getTime(), dtFin: new Date(2026, 9, 26, 11).getTime() }; // the clocks change on the second one
  expect(sentEvent(withTimeKind(ofThreeDays, 'I'), false)).toMatchObject({ dtIni: new Date(2026, 9, 24).getTime(), dtFin: new Date(2026, 9, 26, 23, 59, 59, 999).getTime() });
  expect(sentEvent(withTimeKind({ ...complete, id_eve: 3, dtIni: at(5, 22), dtFin: at(6, 5) }, 'I'), false)).toMatchObject({ dtIni: at(5, 0), dtFin: at(6, 0) - 1 });
  const untilMidnight = { ...complete, dtFin: at(5, 0), risorse: [{ ...crane, dt_ini_val: at(1, 0), dt_fi_val: at(5, 0) }] };
  checkEvent(untilMidnight);
  expect(sentEvent(untilMidnight, false)).toMatchObject({ dtFin: at(6, 0) });
});

test.each([
  ['an hour', at(7, 10), at(7, 11), at(4, 10), at(4, 11)],
  ['a night', at(7, 22), at(8, 5), at(4, 22), at(5, 5)],
  ['an evening, with an end at 0:00 as it was entered', at(7, 20), at(7, 0), at(4, 20), at(4, 0)],
  ['several days', at(7, 10), at(9, 11), at(4, 10), at(9, 11)],
  ['no time yet, because its end was chosen first', at(7, 10), at(4, 11), at(4, 10), at(4, 11)],
])('the day of an event is changed that lasts %s', (_, dtIni, dtFin, begin, end) => {
  expect(withFirstDay({ ...complete, dtIni, dtFin }, at(4, 0))).toMatchObject({ dtIni: begin, dtFin: end });
});

test('users, groups, resources and contact persons that were found are sent each in their own list', () => {
  const found = { idrecord: '5', descrizione: 'Found', what_can_see: 2, email: 'r@x.example' };
  const event = (['ute', 'grp', 'ris', 'cont'] as const).reduce((event, kind) => withParticipant(event, kind, found), complete);
  expect(sentEvent(event, false)).toMatchObject({ utenti: '7;5', gruppi: '5', risorse: '5', contatti: '5' });
  expect(canRemindContacts(event)).toBe(true);
  const [anna, other] = participantsOf(event, 'ute');
  expect([anna!.canRemove, other!.canRemove, withoutParticipant(event, 'ute', other!).utenti]).toEqual([false, true, complete.utenti]);
});

test.each([
  ['the same customer is chosen again', '104', 'C', '104', { contatti: '1', sn_remind_cont: 'S' }],
  ['another customer is chosen', '104', 'S', '105', { contatti: '', sn_remind_cont: 'N' }],
  ['a prospect with the same number is chosen', '104', 'P', '104', { contatti: '', sn_remind_cont: 'N' }],
  ['the first customer is chosen', undefined, 'S', '104', { contatti: '1', sn_remind_cont: 'S' }],
])('the contact persons of an event take part and are reminded until it has another customer: %s', (_, id_anag, tp_ele, id_ele, sent) => {
  const event: EditedEvent = { ...complete, id_anag, contatti: [{ id_cont: '1', email: 'r@x.example' }], tp_prome: '15', sn_remind_cont: 'S' };
  expect(sentEvent(withSubject(event, { id_ele, tp_ele } as SubjectMatch), false)).toMatchObject(sent);
});

test('contact persons are reminded only if one of them has a mail address and there is a reminder', () => {
  const contact = (email?: string) => ({ id_cont: '1', nom_con_cont: 'Rossi', email });
  const reminds = (change: Partial<EditedEvent>) =>
    (sentEvent({ ...complete, sn_remind_cont: 'S', ...change }, false) as { sn_remind_cont: string }).sn_remind_cont;
  expect(reminds({ tp_prome: '15', contatti: [contact('r@x.example')] })).toBe('S');
  expect(reminds({ tp_prome: '15', contatti: [contact()] })).toBe('N');
  expect(reminds({ contatti: [contact('r@x.example')] })).toBe('N');
  expect(canRemindContacts({ ...fresh, contatti: [contact('r@x.example')] })).toBe(true);
  expect(sentEvent({ ...complete, tp_anag: 'P' }, true)).toMatchObject({ id_prosp: 104, tp_intesta: 'P', forza_ins: 'S' });
});
