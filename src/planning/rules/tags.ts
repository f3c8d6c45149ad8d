// What a tag starts.
import { dayOf } from '#base/dates.ts';
import type { ActivityHeader } from '#activities/records.ts';
import type { PlanningEventItem } from '../records.ts';

/** The event that is proposed when the tag of a resource is read: the first that nobody has worked on, or else the last. Events without times don't count. */
export function proposedEvent(events: readonly PlanningEventItem[]): PlanningEventItem | undefined {
  const timed = events.filter(({ tpOra }) => tpOra !== 'N');
  return timed.find(({ r_lav }) => !r_lav) ?? timed.at(-1);
}

/** What two activities have in common if one continues the other: the same work on the same day. In a saved one 0 stands for no subtype, case or work item. */
const workOf = ({ tp, id_st_tp, id_comm_lav, id_pra_t, id_eve, tipo, id_ele, dt_ini }: ActivityHeader): string =>
  [tp, id_st_tp, id_comm_lav, id_pra_t, id_eve, tipo === 'P' ? 'P' : 'S', id_ele, dayOf(dt_ini)].map((value) => value || '').join('|');

/** The recorded activity that a new one continues, if there is one. */
export const continued = (recorded: readonly ActivityHeader[], header: ActivityHeader): ActivityHeader | undefined =>
  recorded.findLast((activity) => workOf(activity) === workOf(header));
