import { expect, onTestFinished, test, vi } from 'vitest';
import type { TextKey } from '#base/texts.ts';
import type { SubjectMatch } from '#contacts/picker/search.ts';
import type { Activity, ActivityConfig } from '../records.ts';
import { fitted, forEvent, missingIn, newActivity, onToday, secondSubtypesOf, withEvent, withSubject } from './header.ts';
import { jobTree, turned, visibleNodes, withCode, workItems } from './job-tree.ts';
import { areValid, closingTime, timeOn, withDuration, withEnd, withStart, withUntimed, type Times } from './times.ts';

const at = (hours: number, minutes = 0): number => hours * 60 + minutes;
const times = (start: number | null, end: number | null, duration: number | null, more: Partial<Times> = {}): Times =>
  ({ day: new Date(2026, 11, 23).getTime(), start, end, duration, untimed: false, free: false, ...more });

test.each<[what: string, Times, expected: Partial<Times>]>([
  ['a later start shortens the row', withStart(times(at(8), at(10), 120), at(9)), { duration: 60 }],
  ['an end before the start leaves no duration', withEnd(times(at(10, 30), null, null), at(10, 10)), { duration: 0 }],
  ['an end at midnight is the end of the day', withEnd(times(at(23), null, null), 0), { end: at(24), duration: 60 }],
  ['a duration sets the end', withDuration(times(at(8), null, null), at(16)), { end: at(24), duration: at(16) }],
  ['a duration that is too long is cut', withDuration(times(at(22, 30), null, null), at(3)), { end: at(24), duration: at(1, 30) }],
  ['a duration that is cleared is that between start and end again', withDuration(times(at(8), at(10), 120), null), { end: at(10), duration: 120 }],
  ['independent values stay', withEnd(times(at(8), null, 30, { free: true }), at(10)), { end: at(10), duration: 30 }],
  ['an untimed row begins without a duration', withUntimed(times(at(8), at(10), 120), true, at(11)), { start: 0, end: null, duration: null }],
  ['a row that gets times again keeps its duration', withUntimed(times(0, 75, 75, { untimed: true }), false, at(9, 5)), { start: at(9, 5), end: at(10, 20), duration: 75 }],
])('times of a row: %s', (_, result, expected) => expect(result).toMatchObject(expected));

test('when the clocks change, the time that passes counts', () => {
  vi.stubEnv('TZ', 'Europe/Rome');
  onTestFinished(() => { vi.unstubAllEnvs(); });
  const night = (...day: [number, number, number]): Times => times(0, null, null, { day: new Date(...day).getTime() });
  const [spring, autumn] = [night(2027, 2, 28), night(2027, 9, 31)];
  expect([spring, autumn].map((row) => withEnd(row, at(5)).duration)).toEqual([at(4), at(6)]);
  expect([withDuration(spring, at(4)).end, withDuration(spring, at(24)), withDuration(autumn, at(25)).end]).toEqual([at(5), expect.objectContaining({ duration: at(23), end: at(24) }), at(24)]);
});

test.each<[Times, boolean]>([
  [times(at(8), null, null), true], // it runs
  [times(at(8), at(8), 0), false],
  [times(null, null, null), false],
  [times(at(8), at(9), null, { free: true }), false],
  [times(at(8), null, 60, { free: true }), false],
  [times(0, null, 75, { untimed: true, free: true }), true],
  [times(0, 0, 0, { untimed: true }), false],
])('%o can be saved: %s', (row, expected) => expect(areValid(row)).toBe(expected));

test.each<[what: string, start: number, next: number | null, now: number, end: number]>([
  ['when the next one starts', at(8), at(10, 15), at(10, 20), at(10, 15)],
  ['now, if the next one starts before it', at(8, 50), 0, at(9, 30), at(9, 30)],
  ['a minute after its start at the earliest', at(10, 59), at(10, 59), at(10, 59), at(11)],
])('a running row is closed %s', (_, start, next, now, end) => expect(closingTime(start, next, now)).toBe(end));

test('a row that is closed just after midnight ends with its day', () => {
  const [start, now] = [new Date(2026, 11, 23, 9), new Date(2026, 11, 24, 0, 1)].map(Number) as [number, number];
  expect(closingTime(at(9), null, timeOn(start, now))).toBe(at(24));
});

const config: ActivityConfig = {
  ATCLE: [{ id_cfg_tab: 1, des_cfg: 'Repair', figli: [{ id_cfg_tab: 11, des_cfg: 'Urgent' }] }], ATCLT: [{ id_cfg_tab: 2, des_cfg: 'Advice' }],
  obb: { ATSTP: '2', ATESI: 'S', ATCAE: 'S' },
  attributi: { E: { ATIDN: { sn_obb: 'S' }, ATPAG: { sn_obb: 'N' } }, S: { ATIDN: { sn_obb: 'S' } } },
  cau_t: [{ id_tab: 5, des_t: 'Call', sn_pra_bol: 'S' }],
};
const complete: Activity = { config, dt_ini: 1, tp: 'E', id_st_tp: 11, id_st_tp_padre: 1, id_ele: '104', id_esito: 2, id_cau: 5, cod_inde: 'A', id_pra_t: 0 };

test.each<[Partial<Activity>, TextKey | undefined]>([
  [{}, undefined],
  [{ dt_ini: 0, tp: undefined }, 'mob.Att_SelDataIni'],
  [{ tp: undefined }, 'mob.Att_SelTipo'],
  [{ id_st_tp_padre: undefined }, 'mob.Att_SelSottotipo'],
  [{ id_ele: undefined }, 'mob.Att_SelSogProsp'],
  [{ id_esito: undefined }, 'mob.Att_SelEsito'],
  [{ id_cau: undefined }, 'mob.Att_SelCausale'],
  [{ cod_inde: undefined }, 'mob.Att_SelIndennita'],
  [{ id_pra_t: undefined }, 'mob.Att_PraBolObbl'],
  [{ id_pra_t: undefined, id_bolla: '3' }, undefined],
  [{ tp: 'S', id_st_tp: undefined, id_cau: undefined, cod_inde: undefined }, undefined], // this type has no allowance that could be chosen
  [{ tp: 'T', id_st_tp: undefined }, 'mob.Att_SelSottotipo'],
  [{ tp: 'T', id_st_tp: 2, id_st_tp_padre: undefined }, undefined], // its subtypes have no second level
  [{ tp: 'C' }, 'mob.Att_CommNonRil'],
  [{ tp: 'C', id_comm: 1 }, 'mob.Att_LavNonRil'],
  [{ tp: 'C', id_comm: 1, id_comm_lav: 2, id_ele: undefined }, undefined],
])('an activity with %o lacks %s', (change, expected) => expect(missingIn({ ...complete, ...change })).toBe(expected));

test('another type takes away what an activity no longer has', () => {
  expect(fitted({ ...complete, tp: 'D', pagam: 'S' })).toMatchObject({ id_cau: undefined, id_esito: undefined, cod_inde: undefined, pagam: undefined, id_ele: '104' });
});

test.each([1, 11])('an event gives the subtype %i, and all subtypes below that of the first level can be chosen', (id_st_tp) => {
  const activity = fitted({ ...complete, id_st_tp, id_st_tp_padre: undefined });
  expect([secondSubtypesOf(activity).map(({ id_cfg_tab }) => id_cfg_tab), missingIn(activity)]).toEqual([[11], undefined]);
});

test("an event's customer replaces the company itself, and a job activity is for today", () => {
  const own = { COSOI: 'S', sog_int: { tipo: 'S', id_sogg: '1', cod_sogg: '1', rag_soc_1: 'We', rag_soc_2: '' } } as const;
  const [monday, wednesday] = [new Date(2026, 11, 21, 8).getTime(), new Date(2026, 11, 23, 17).getTime()];
  const event = { id_eve: 9, titolo: 'Site', dtIni: monday, dtFin: wednesday, id_anag: '104', tp_anag: 'C', tp_att_def: 'E' };
  const activity = forEvent(newActivity(own, wednesday), event);
  expect(activity).toMatchObject({ tp: 'E', id_eve: 9, id_ele: '104', tipo: 'S', bloccaEditSoggetto: true, dt_ini: new Date(2026, 11, 21).getTime() });
  expect(forEvent(newActivity(own, wednesday), { dtIni: monday })).toMatchObject({ id_ele: '1' });
  expect(newActivity({ COSOI: 'S' }, wednesday).bloccaEditSoggetto).toBeUndefined();
  expect(forEvent(activity, event, { id_comm: 7 })).toMatchObject({ tp: 'C', id_comm: 7 });
  expect(onToday(activity, wednesday)?.dt_ini).toBe(new Date(2026, 11, 23).getTime());
  expect(onToday(activity, new Date(2026, 11, 24).getTime())).toBeUndefined();
});

test('the job tree unfolds level by level, and a work item knows its own phase even if two phases have the same code', () => {
  const materials = (work: number) => [{ us_mat: 'M', mate: [{ id_comm_lm: 0 }] }, { us_mat: 'L', mate: [{ id_comm_lm: work, cod: 'W' }] }];
  const phase = (work: number) => ({ cod: '10', des: `Phase ${work}`, tp_mate: materials(work) });
  const tree = jobTree([{ id_comm: 1, cod: 'J', articoli: [{ id_art: 2, cod: 'A', fasi: [phase(3), phase(4)] }] }, { id_comm: 5 }]);
  const seen = (open: ReadonlySet<string>): string[] => visibleNodes(tree, open).map(({ key }) => key);
  const [job, article] = visibleNodes(tree, new Set(['0'])) as [typeof tree[0], typeof tree[0]];
  const all = turned(turned(turned(new Set(), job), article), article.children[1]!);
  expect(seen(all)).toEqual(['0', '0.0', '0.0.0', '0.0.1', '0.0.1.0', '1']);
  expect(article.children[1]!.children[0]!.item).toMatchObject({ id_comm: 1, cod_comm_art: 'A', des_comm_fase: 'Phase 4', id_comm_lav: 4, cod_comm_lav: 'W' });
  const folded = turned(all, job);
  expect(seen(turned(folded, job))).toEqual(['0', '0.0', '1']);
  expect(withCode(tree, 'W').map(({ key }) => key)).toEqual(['0']);
  expect([workItems(withCode(tree, 'W')).length, workItems(withCode(tree, 'X')).length]).toEqual([2, 0]);
});

test('another customer has other events and cases, but what the activity was started for stays', () => {
  const found = { id_ele: '105', tp_ele: 'S' } as SubjectMatch;
  const fresh: Activity = { ...complete, tipo: 'S', id_eve: 7, arr_tag: [{ id_tag: 1 }], id_bolla: '3' };
  expect(withSubject(fresh, found)).toMatchObject({ id_ele: '105', id_eve: undefined, arr_tag: undefined, id_pra_t: undefined, id_bolla: undefined });
  expect(withSubject({ ...fresh, bloccaEditEvento: true, bloccaEditPratica: true }, found)).toMatchObject({ id_ele: '105', id_eve: 7, arr_tag: fresh.arr_tag, id_pra_t: 0 });
  expect(withSubject(fresh, { ...found, id_ele: '104' })).toBe(fresh);
});

test('another event brings its own case or none, but the case that the user has chosen stays', () => {
  const [withCase, without] = [{ id_eve: 1, dtIni: 0, idpra: 5 }, { id_eve: 2, dtIni: 0 }];
  const first = withEvent({ ...complete, id_pra_t: 9 }, withCase);
  expect(first).toMatchObject({ id_eve: 1, id_pra_t: 5 });
  expect(withEvent(first, without, withCase)).toMatchObject({ id_eve: 2, id_pra_t: undefined });
  expect(withEvent({ ...first, id_pra_t: 9 }, without, withCase)).toMatchObject({ id_eve: 2, id_pra_t: 9 });
});
