import { expect, test } from 'vitest';
import type { TextKey } from '#base/texts.ts';
import type { ActivityRow, RowCause } from '../records.ts';
import { draftOf, editedRow, newRow, nextStart, problemOf, sentRow, type RowDraft } from './row.ts';

const at = (hours: number, minutes = 0, day = 23): number => new Date(2026, 11, day, hours, minutes).getTime();
const [work, drive]: [RowCause, RowCause] = [
  { id_cau_r: 1, cod_r: 'W', des_r: 'Work', tp_r: 'LA', tp_att: 'E' }, { id_cau_r: 2, cod_r: 'D', des_r: 'Drive', tp_r: 'KM', tp_att: 'E' },
];
const saved = (more: Partial<ActivityRow> = {}): ActivityRow => ({ id_att_r: 5, id_att_t: 1, id_cau: 1, dt_ini: at(8, 50), ...more });
const edited = (more: Partial<ActivityRow>, now = at(10, 20)): RowDraft => draftOf(saved(more), { cau_rigo: [work, drive] }, now);

test.each<[what: string, Partial<ActivityRow>, expected: object]>([
  ['that runs ends now', {}, { start: 530, end: 620, duration: 90 }],
  ['that has just been started lasts a minute', { dt_ini: at(10, 20) }, { end: 621, duration: 1 }],
  ['that has run since yesterday has no end yet', { dt_ini: at(16, 30, 22) }, { start: 990, end: null, duration: null }],
  ['that ended at midnight ends at 24:00', { dt_fi: at(0, 0, 24), dt_stop: at(0, 0, 24), tot_minuti: 910 }, { end: 1440, duration: 910 }],
  ['that only tells when it was stopped ended then', { dt_stop: at(10), tot_minuti: 70 }, { end: 600, duration: 70 }],
  ['without times keeps its duration', { sn_lib: 'S', dt_ini: at(0), tot_minuti: 75 }, { untimed: true, end: 75, duration: 75 }],
])('a row %s', (_, row, expected) => expect(edited(row).times).toMatchObject(expected));

test('while a row runs, 0 stands for no kilometres yet, but one that has ended keeps its 0', () => {
  expect([edited({ km: 0 }).km, edited({ km: 0, dt_fi: at(10) }).km]).toEqual(['', '0']);
});

const started = newRow(drive, at(0), at(9, 5));
const ended: RowDraft = { ...started, times: { ...started.times, end: 600, duration: 55 } };
const since = (dt_ini: number, id_att_r = 9): ActivityRow => ({ ...saved(), dt_ini, id_att_r });

test.each<[what: string, RowDraft, running: ActivityRow | undefined, type: string, TextKey | undefined]>([
  ['starts', started, undefined, 'E', undefined],
  ['starts on another day', { ...started, times: { ...started.times, day: at(0, 0, 22) } }, undefined, 'E', 'mob.Att_ImpAvviareSuAltraData'],
  ['ended on another day', { ...ended, times: { ...ended.times, day: at(0, 0, 22) }, km: '14' }, undefined, 'E', undefined],
  ['ends without kilometres', ended, undefined, 'E', 'mob.Att_InserireKm'],
  ['has no kilometres', ended, undefined, 'D', undefined],
  ['ends before it starts', { ...ended, km: '1', times: { ...ended.times, end: 500 } }, undefined, 'E', 'mob.Att_DateInizioFineNonVal'],
  ['has no duration', { ...started, times: { ...started.times, untimed: true, start: 0 } }, undefined, 'E', 'mob.Att_ValoreTempoNonValido'],
  ['starts before the running one', { ...ended, km: '14' }, since(at(10)), 'E', 'mob.Att_ImpAvviareAttPrecedente'],
  ['is the running one, which started earlier than noted', edited({ dt_ini: at(8) }), since(at(8, 50), 5), 'E', undefined],
  ['has run since yesterday and gets no end', edited({ dt_ini: at(16, 30, 22) }), since(at(16, 30, 22), 5), 'E', 'mob.Att_DateInizioFineNonVal'],
])('a row that %s', (_, draft, running, type, expected) => expect(problemOf(draft, { type, running, now: at(10, 20) })).toBe(expected));

test.each<[what: string, Partial<RowDraft>, expected: number | null]>([
  ['with its start', {}, 545],
  ['now, if it has no times', { times: { ...started.times, start: 0, untimed: true } }, null],
  ['now, if it is of another day', { times: { ...started.times, day: at(0, 0, 22) } }, null],
])('a new row ends the running one %s', (_, change, expected) => expect(nextStart({ ...started, ...change }, at(10))).toBe(expected));

test('a row is sent as running, ended or untimed', () => {
  expect(sentRow(started, at(9, 5))).toEqual({ id_att_r: undefined, id_cfg_cau: 2, km: null, ora_ini: '09:05', dt_stop: undefined, is_avv: true, sn_lib: false });
  expect(sentRow({ ...ended, km: '12.7', note: 'A' }, 0)).toMatchObject({ ora_fi: '10:00', ore: 0, minu: 55, dt_stop: at(10), is_avv: false, km: 12, note: 'A' });
  expect(sentRow({ ...ended, times: { ...ended.times, end: 1440 } }, 0)).toMatchObject({ ora_fi: '24:00', dt_stop: at(0, 0, 24) });
  const untimed = { ...started, times: { ...started.times, start: 0, duration: 75, untimed: true, free: true } };
  expect(sentRow(untimed, 7)).toMatchObject({ ore: 1, minu: 15, dt_stop: 7, sn_lib: true, is_avv: false });
});

test('a row that was ended on another device in the meantime keeps the kilometres and the place of that end', () => {
  const [begun, here] = [saved({ lat_ini: 45, lon_ini: 9 }), { lat_ini: 45, lon_ini: 9, lat_fi: 45, lon_fi: 9, gps_fi: 'S' }];
  const opened = (): RowDraft => {
    const draft = editedRow(begun, { cau_rigo: [drive] }, at(10, 20));
    return { ...draft, note: 'Done', km: '0', places: here, arrival: { km: '0', places: here } };
  };
  const there = { dt_fi: at(10), tot_minuti: 70, km: 35, lat_fi: 44, lon_fi: 8 };
  const elsewhere = opened();
  expect(elsewhere.onto!(elsewhere, { ...begun, ...there })).toMatchObject({ ora_fi: '10:00', ore: 1, minu: 10, km: 35, lat_fi: 44, lon_fi: 8, note: 'Done' });
  const unanswered = opened();
  expect(unanswered.onto!(unanswered, begun)).toMatchObject({ ora_fi: '10:20', km: 0, lat_fi: 45 });
  expect(unanswered.onto!({ ...unanswered, km: '36' }, { ...begun, ...here, dt_fi: at(10, 20), tot_minuti: 90, km: 0 })).toMatchObject({ ora_fi: '10:20', km: 36, lat_fi: 45 });
});

test('a row that has only a duration stays on its day, also if the server sends no start for it', () => {
  const draft = editedRow(saved({ sn_lib: 'S', dt_ini: at(0), tot_minuti: 75 }), {}, at(9, 0, 24));
  expect(draft.onto!({ ...draft, note: 'Done' }, saved({ sn_lib: 'S', dt_ini: 0, tot_minuti: 75 }))).toMatchObject({ dt_stop: at(1, 15), minu: 15, note: 'Done' });
});
