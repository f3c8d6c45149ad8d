// What the user looks for among the quotas.
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { Options } from '#ui/fields/select-field.ts';

export interface QuotaFilter {
  readonly hotel: string;
  readonly building: string;
  readonly type: string;
  readonly beds: string | number;
  /** A part of the name of the owner or holder. */
  readonly owner: string;
  readonly room: string;
  readonly period: string;
  /** The first and the last day. */
  readonly from: number | null;
  readonly to: number | null;
  /** Prices as they are typed. */
  readonly lowest: string;
  readonly highest: string;
}

export const noFilter: QuotaFilter =
  { hotel: '', building: '', type: '', beds: '', owner: '', room: '', period: '', from: null, to: null, lowest: '', highest: '' };

/** What can be chosen: hotels, buildings, types of suites, and numbers of beds. */
export interface Choices { readonly hotels: Options; readonly buildings: Options; readonly types: Options; readonly beds: Options }

export const noChoices: Choices = { hotels: [], buildings: [], types: [], beds: [] };

/** The conditions of a filter, as the user sees them. */
export function conditionsIn({ hotel, building, type, beds, owner, room, period, from, to, lowest, highest }: QuotaFilter, { hotels, buildings, types }: Choices): string[] {
  const chosen = (options: Options, value: string): string => options.find(([code]) => code === value)?.[1] ?? value;
  const labelled = (label: string, value: string | number): string => (value === '' ? '' : `${label}: ${value}`);
  const between = (label: string, first: string, last: string): string =>
    labelled(label, [first && `${text('mob.G_Da')} ${first}`, last && `${text('mob.G_A')} ${last}`].filter(Boolean).join(' ').toLowerCase());
  return [
    chosen(hotels, hotel), chosen(buildings, building), chosen(types, type), labelled(text('mob.Cohv_PostiLetto'), beds),
    labelled(text('mob.Cohv_ProprietarioIntestatario'), owner.trim()), labelled(text('mob.Cohv_NrCamera'), room.trim()), labelled(text('mob.Cohv_CodPeriodo'), period.trim()),
    between(text('mob.Cohv_Periodo'), from === null ? '' : dateText(from), to === null ? '' : dateText(to)),
    between(text('mob.Cohv_Prezzo'), lowest, highest),
  ].filter(Boolean);
}
