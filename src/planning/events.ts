// Loads events from the server.
import { all_getTipiAllPerArea, storeTypes, type TypeRecord } from '#attachments/types.ts';
import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { refreshCompany, setting } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import type { PlanningEventDetail, PlanningEventItem, WorkingHours } from './records.ts';
import { monthOf } from './rules/days.ts';
import { askPlanning } from './server.ts';
import type { ShownCalendar } from './shown-calendar.ts';

interface LoadedEvents { readonly events: readonly PlanningEventItem[]; readonly hours: WorkingHours }

const flags = ['RFIDB', 'SNDOC', 'SNORD'] as const;

type EventsReply = { eventi: PlanningEventItem[]; calute: WorkingHours; allegati: TypeRecord[] } & Record<typeof flags[number], string | null>;

/**
 * Loads the events of a calendar that are on the days from the first to the last. Without a calendar they are those of the user. `tags` is "R" for those that
 * the tag of a resource can start.
 */
export async function idPla_caricaPlanning(
  db: Sql, calendar: ShownCalendar | null, first: number, last = first, tags: '' | 'R' = '',
): Promise<LoadedEvents> {
  const whose = calendar && { [calendar.kind === 'ute' ? 'idUte' : 'idRis']: calendar.idrecord };
  const { eventi, calute, allegati, ...sent } = await askPlanning<EventsReply>(db, 'getEventi', { daData: first, aData: last, tp_tag: tags, ...whose });
  await keepFlags(db, sent);
  if (allegati) await storeTypes(db, 'EVENTO', allegati);
  return { events: eventi ?? [], hours: calute ?? {} };
}

/** Loads the events of a month, given by one of its days. */
export const idPla_caricaPlanningPerMese = (db: Sql, calendar: ShownCalendar | null, day: number): Promise<LoadedEvents> =>
  idPla_caricaPlanning(db, calendar, ...monthOf(day));

/** Stores what an event offers, if this has changed. */
async function keepFlags(db: Sql, sent: Partial<EventsReply>): Promise<void> {
  const changed = flags.map((code) => [code, sent[code] && sent[code] !== 'N' ? 'S' : 'N'] as const).filter(([code, value]) => setting(code) !== value);
  if (changed.length === 0) return;
  await replaceSettings(db, Object.fromEntries(changed));
  await refreshCompany(db);
}

/** Loads an event with all its details. */
export async function idPla_caricaDettaglioPlanning(db: Sql, id: number, company?: string | number | null): Promise<PlanningEventDetail> {
  const { evento } = await askPlanning<{ evento: PlanningEventDetail }>(db, 'getDettaglioEvento', { ideve: id }, company);
  if (!evento) throw new Failure(text('mob.G_NoData'));
  const upper = (name?: string | null): string => name?.toUpperCase() ?? '';
  return {
    ...evento,
    aree_all: await all_getTipiAllPerArea(db, 'EVENTO', { onlyUploadable: true }),
    risorse: (evento.risorse ?? []).toSorted((a, b) => (a.tp ?? '').localeCompare(b.tp ?? '')),
    utenti: (evento.utenti ?? []).toSorted((a, b) => (a.tp ?? '').localeCompare(b.tp ?? '') || upper(a.des).localeCompare(upper(b.des))),
  };
}

/** The event whose details are shown. */
export const shownEvent = shared<PlanningEventDetail | null>(null);

/** Loads the details of an event for the screen that shows them. The user may do no more with it than in the list that it comes from. */
export async function loadShownEvent(db: Sql, { idEve, visual, ditta }: Pick<PlanningEventItem, 'idEve' | 'visual' | 'ditta'>): Promise<void> {
  const event = await idPla_caricaDettaglioPlanning(db, idEve, ditta);
  shownEvent.value = { ...event, ditta: event.ditta ?? ditta ?? null, visual: Math.min(visual ?? 0, event.visual ?? 2) };
}

/** Opens the details of an event, if the user may see them. */
export async function apriDettaglioEvento(db: Sql, item: Pick<PlanningEventItem, 'idEve' | 'visual' | 'ditta'>): Promise<void> {
  if (!((item.visual ?? 0) > 0)) throw new Failure(text('mob.Plan_ImpVisualDettaglio'));
  await loadShownEvent(db, item);
  await open('PlanningDetailPanel');
}
