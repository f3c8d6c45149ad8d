// The users, groups and resources: whose calendar is shown, and who takes part in an event.
import { asCode, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { Options } from '#ui/fields/select-field.ts';
import { leavable } from '#ui/mask.ts';
import { open } from '#ui/stack.ts';
import { planFilterEntries, type PlanFilterEntry, type PlanningEventDetail } from './records.ts';
import { timesOf } from './rules/save.ts';
import { askPlanning, companyOf } from './server.ts';

const named = listOf(recordOf({ cod: needed(asCode), des: asText }), 'cod');

/** The kinds of calendars other than those of single users, and the groupings of resources. */
export interface CalendarKinds { readonly kinds: Options; readonly groupings: Options }

export async function idPla_caricaTipiRisorse(db: Sql, ditta?: PlanningEventDetail['ditta']): Promise<CalendarKinds> {
  const { risorse, raggr_ris } = await askPlanning(db, 'getTipiRisorse', { aziende: companyOf(ditta) }, recordOf({ risorse: named, raggr_ris: named }));
  const options = (list: Read<typeof named> = []): Options => list.map(({ cod, des = cod }) => [cod, des]);
  return { kinds: options(risorse), groupings: options(raggr_ris) };
}

interface Search {
  readonly kind: string;
  readonly typed?: string;
  /** Finds only this one. */
  readonly id?: string | number;
  readonly grouping?: string | number;
  /** The event that they will take part in. Then only those of its company are found that the user may plan and that are free. */
  readonly event?: PlanningEventDetail;
}

/** Finds users, groups or resources, sorted by their names. */
export async function idPla_caricaUtentiRisorsePerFiltro(db: Sql, { kind, typed = '', id, grouping, event }: Search): Promise<PlanFilterEntry[]> {
  const { dtIni, dtFin } = event ? timesOf(event) : {};
  const { risultato = [] } = await askPlanning(db, 'getUteRisPerFiltroPlan', {
    aziende: companyOf(event?.ditta), tipo: kind, filtro: typed, only_edit: event ? 'S' : 'N', non_disp: event ? 'N' : 'S', id_filter: id, raggr: grouping || undefined,
    id_eve: event?.id_eve, dt_ini: dtIni || undefined, dt_fin: dtFin || undefined,
  }, recordOf({ risultato: planFilterEntries }));
  const upper = ({ descrizione = '' }: PlanFilterEntry): string => descrizione.toUpperCase();
  return risultato.toSorted((a, b) => upper(a).localeCompare(upper(b)));
}

/** Lets the user choose whose calendar is shown. */
export async function openCalendarFilter(db: Sql): Promise<void> {
  const { kinds, groupings } = await leavable(() => idPla_caricaTipiRisorse(db));
  await open('PlanningFiltro', { kinds: [['ute', text('mob.Plan_Utente')], ...kinds], groupings });
}

/** The kinds of resources that groupings are for. */
export const hasGroupings = (kind: string): boolean => ['M', 'L', 'S'].includes(kind);
