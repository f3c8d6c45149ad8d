// What a tag starts.
import { dayOf } from '#base/dates.ts';
import type { ActivityHeader } from '#activities/records.ts';
import type { PlanningEventDetail, PlanningEventItem } from '../records.ts';

/** The event that is proposed when the tag of a resource is read: the first that nobody has worked on, or else the last. Events without times don't count. */
export function proposedEvent(events: readonly PlanningEventItem[]): PlanningEventItem | undefined {
  const timed = events.filter(({ tpOra }) => tpOra !== 'N');
  return timed.find(({ r_lav }) => !r_lav) ?? timed.at(-1);
}

/** The activity that was recorded for an event on a day and continues now, if there is one. */
export function continued(activities: readonly ActivityHeader[], event: PlanningEventDetail, day: number): ActivityHeader | undefined {
  const { tp_att_def, sot_att_def, idpra, id_eve, tp_anag, id_anag } = event;
  const wanted = [tp_att_def, sot_att_def, idpra, id_eve, tp_anag === 'P' ? 'P' : 'S', id_anag, dayOf(day)].map((value) => String(value ?? ''));
  return activities.findLast(({ tp, id_st_tp, id_pra_t, id_eve, tipo, id_ele, dt_ini }) =>
    [tp, id_st_tp, id_pra_t, id_eve, tipo, id_ele, dayOf(dt_ini)].every((value, i) => String(value ?? '') === wanted[i]));
}
