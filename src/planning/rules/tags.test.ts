import { expect, test } from 'vitest';
import type { ActivityHeader } from '#activities/records.ts';
import type { PlanningEventItem } from '../records.ts';
import { continued, proposedEvent } from './tags.ts';

const event = (idEve: number, tpOra: 'D' | 'N', worked = false): PlanningEventItem => ({ idEve, tpOra, dtIni: 0, ...(worked && { r_lav: true }) });

test.each<[what: string, readonly PlanningEventItem[], proposed: number | undefined]>([
  ['the first without work', [event(1, 'D', true), event(2, 'N'), event(3, 'D'), event(4, 'D')], 3],
  ['the last, if there is work for all', [event(1, 'D', true), event(2, 'D', true), event(3, 'N')], 2],
  ['none, if none has a time', [event(1, 'N')], undefined],
])('of the events of a day the tag of a resource proposes %s', (_, events, proposed) => expect(proposedEvent(events)?.idEve).toBe(proposed));

const at = (day: number, hours = 0): number => new Date(2026, 11, day, hours).getTime();
const activity: ActivityHeader = { dt_ini: at(22, 8), tp: 'C', id_eve: 9, tipo: 'S', id_ele: '104', id_comm_lav: 71 };
const recorded = [{ ...activity, id_att_t: 1, id_st_tp: 0, id_pra_t: 0 }, { ...activity, id_att_t: 2, id_comm_lav: 72 }];

test.each<[what: string, Partial<ActivityHeader>, id: number | undefined]>([
  ['the same work', { dt_ini: at(22), id_ele: '104' }, 1],
  ['another work item', { id_comm_lav: 72 }, 2],
  ['a work item that has no activity yet', { id_comm_lav: 73 }, undefined],
  ['another day', { dt_ini: at(23) }, undefined],
  ['a prospect with the same number', { tipo: 'P' }, undefined],
])('a tag continues the activity of the same work: %s', (_, change, id) => expect(continued(recorded, { ...activity, ...change })?.id_att_t).toBe(id));
