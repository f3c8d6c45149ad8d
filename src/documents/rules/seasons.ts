// The seasons and financial years that a document can be written in.
import { dayOf, shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { Season } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { isDeliveredInSeason } from './features.ts';

/** Reads 2026-12-25 or 25/12/2026 as a day here. As a date of its own the first one would begin at midnight in Greenwich. */
function dayFrom(date: string | null | undefined): number | undefined {
  const parts = date?.match(/\d+/g)?.slice(0, 3).map(Number);
  if (parts?.length !== 3) return undefined;
  const [year, month, day] = (parts[0]! > 31 ? parts : parts.toReversed()) as [number, number, number];
  return new Date(year, month - 1, day).getTime();
}

interface Period { readonly first?: number | null | undefined; readonly last?: number | null | undefined }

const includes = ({ first, last }: Period, time: number): boolean => (first ?? 0) <= time && time <= (last ?? Infinity);

/** When the goods of a season are delivered. */
const deliveryWindow = ({ dic, dfc, dic_str, dfc_str }: Season): Period =>
  (dic_str || dfc_str ? { first: dayFrom(dic_str), last: dayFrom(dfc_str) } : { first: dic, last: dfc });

type SeasonFields = Pick<DocumentHeader, 'id_ese_stag' | 'cod_ese_stag' | 'des_ese_stag' | 'dt_ini_cons' | 'dt_fi_cons'>;

/** What the header of a document says about its season. */
export function seasonFields(season: Season | undefined): SeasonFields {
  if (!season) return { id_ese_stag: null, cod_ese_stag: null, des_ese_stag: null, dt_ini_cons: null, dt_fi_cons: null };
  const { first, last } = deliveryWindow(season);
  return { id_ese_stag: season.ide, cod_ese_stag: season.idi, des_ese_stag: season.cdi, dt_ini_cons: first ?? null, dt_fi_cons: last ?? null };
}

interface Wanted {
  /** The type of seasons that the document's type has. */
  readonly tp_num: string;
  readonly delivery?: number | null | undefined;
  /** With a day of delivery: "N" if it may be in any season. */
  readonly VICOS?: string;
}

/** The seasons that are valid today, also on their last day. The newest comes first. */
export function currentSeasons(seasons: readonly Season[], now: number): Season[] {
  const isCurrent = ({ dini, dfine, dini_str, dfine_str }: Season): boolean =>
    includes(dini_str && dfine_str ? { first: dayFrom(dini_str), last: dayFrom(dfine_str) } : { first: dini, last: dfine }, dayOf(now));
  return seasons.filter((season) => season.gone !== 'S' && isCurrent(season)).toSorted((a, b) => (b.dini ?? 0) - (a.dini ?? 0));
}

/** The seasons that a document can be written in today. The newest comes first. */
export function usableSeasons(seasons: readonly Season[], { tp_num, delivery, VICOS = 'N' }: Wanted, now: number): Season[] {
  return currentSeasons(seasons, now).filter((season) => {
    const { sn, tpi, dic, dfc, dic_str, dfc_str } = season;
    const delivered = dic_str && dfc_str ? deliveryWindow(season) : { first: dic, last: dfc };
    return sn === 'S' && tpi === tp_num && (!isDeliveredInSeason({ VICOS }) || !delivery || includes(delivered, delivery));
  });
}

/** A season as the user sees it: "2026 - Anno 2026 - Cons. 01/03/26 - 31/08/26". */
export function seasonName(season: Season): string {
  const { first, last } = deliveryWindow(season);
  const day = (time: number | null | undefined): string => (time ? shortDate(time) : '???');
  return [season.idi, season.cdi, ...(first || last ? [`${text('mob.Doc_Cons')} ${day(first)}`, day(last)] : [])].join(' - ');
}
