// Loads events from the server.
import { all_getTipiAllPerArea, areTypesKnown, storeTypes, typeRecords } from '#attachments/types.ts';
import { noonOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { asTruth, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, refreshCompany, setting } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { attempt } from '#ui/act.ts';
import { leavable } from '#ui/mask.ts';
import { show } from '#ui/stack.ts';
import { planningEventDetail, planningEvents, workingHours, type PlanningEventDetail, type PlanningEventItem, type WorkingHours } from './records.ts';
import { onItsDays } from './rules/days.ts';
import { askPlanning, companyOf } from './server.ts';
import type { ShownCalendar } from './shown-calendar.ts';

interface LoadedEvents { readonly events: readonly PlanningEventItem[]; readonly hours: WorkingHours }

const flags = ['RFIDB', 'SNDOC', 'SNORD'] as const;

const eventsReply = recordOf({
  eventi: planningEvents,
  calute: workingHours,
  /** The types of attachments. If the list is missing, there are none. */
  allegati: (sent, odd) => typeRecords(sent ?? [], odd),
  RFIDB: asTruth,
  SNDOC: asTruth,
  SNORD: asTruth,
});

interface Wanted {
  /** Without one it is the current company. */
  readonly company?: number;
  /** Without one it is that of the user. */
  readonly calendar?: ShownCalendar | null;
  /** The first and the last day. */
  readonly first: number;
  readonly last?: number;
  /** "R" for the events that the tag of a resource can start. */
  readonly tags?: 'R';
}

/** Loads the events of a calendar. */
export async function idPla_caricaPlanning(db: Sql, { company = getIdDitta(), calendar, first, last = first, tags }: Wanted): Promise<LoadedEvents> {
  const whose = calendar && { [calendar.kind === 'ute' ? 'idUte' : 'idRis']: calendar.idrecord };
  const payload = { aziende: company, daData: noonOf(first), aData: noonOf(last), tp_tag: tags ?? '', ...whose };
  const { eventi = [], calute = {}, allegati, ...sent } = await askPlanning(db, 'getEventi', payload, eventsReply);
  await attempt(async () => { // the events are shown in any case
    if (company === getIdDitta()) await keepFlags(db, company, sent);
    if (allegati) await storeTypes(db, 'EVENTO', company, allegati);
  });
  return { events: eventi.map((event) => onItsDays(event, event.tpOra)), hours: calute };
}

/** Stores what an event offers in the current company, if this has changed. */
async function keepFlags(db: Sql, company: number, sent: Read<typeof eventsReply>): Promise<void> {
  const changed = flags.map((code) => [code, sent[code] ? 'S' : 'N'] as const).filter(([code, value]) => setting(code) !== value);
  if (changed.length === 0) return;
  await replaceSettings(db, Object.fromEntries(changed), company);
  await refreshCompany(db);
}

/** An event in a list, with what the user may do there. */
export type Listed = Pick<PlanningEventItem, 'idEve' | 'visual' | 'ditta'>;

/** Loads an event with all its details. The user may do no more with it than in the list that it comes from. */
export async function idPla_caricaDettaglioPlanning(db: Sql, { idEve, visual, ditta }: Listed): Promise<PlanningEventDetail> {
  const { evento } = await askPlanning(db, 'getDettaglioEvento', { aziende: companyOf(ditta), ideve: idEve }, recordOf({ evento: planningEventDetail }));
  if (!evento) throw new Failure(text('mob.G_NoData'));
  const upper = (name = ''): string => name.toUpperCase();
  return {
    ...onItsDays(evento, evento.orario),
    id_eve: evento.id_eve ?? idEve,
    ditta: evento.ditta ?? ditta,
    visual: Math.min(visual ?? 2, evento.visual ?? 2),
    aree_all: await all_getTipiAllPerArea(db, 'EVENTO', { onlyUploadable: true, company: companyOf(ditta) }),
    risorse: (evento.risorse ?? []).toSorted((a, b) => (a.tp ?? '').localeCompare(b.tp ?? '')),
    utenti: (evento.utenti ?? []).toSorted((a, b) => (a.tp ?? '').localeCompare(b.tp ?? '') || upper(a.des).localeCompare(upper(b.des))),
  };
}

/** Opens the details of an event, if the user may see them. */
export async function apriDettaglioEvento(db: Sql, event: Listed): Promise<void> {
  if (!((event.visual ?? 0) > 0)) throw new Failure(text('mob.Plan_ImpVisualDettaglio'));
  await show('PlanningDetailPanel', await leavable(async () => {
    await learnTypes(db, companyOf(event.ditta));
    return idPla_caricaDettaglioPlanning(db, event);
  }));
}

/** The server tells only with the events of a day which types of attachments they can have. Without them an event can still be read. */
async function learnTypes(db: Sql, company: number): Promise<void> {
  if (!areTypesKnown('EVENTO', company)) await idPla_caricaPlanning(db, { company, first: Date.now() }).catch(() => undefined);
}

/** Opens the event that a notification is about. */
export const openNotifiedEvent = (db: Sql, idEve: number, ditta?: number): Promise<void> => apriDettaglioEvento(db, { idEve, visual: 2, ditta });
