// The rules for a row of work: its time, its amounts, and whether it can be saved.
import type { PricedArticle } from '#articles/priced-article.ts';
import { big } from '#base/amount.ts';
import { minutesBetween, minutesOf, momentAt } from '#base/dates.ts';
import type { TextKey } from '#base/texts.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { isDepositoAbilitato } from './depots.ts';
import type { Entries } from './entries.ts';
import type { RowType } from './row-types.ts';

/** What a row needs to know of its article. One that the device has no longer has only its id. */
export type WorkArticle = Pick<PricedArticle, 'id_articolo'> & Partial<PricedArticle>;

/** A row of work while the user fills it in. Its amounts follow from the other columns. */
export interface WorkRow extends Omit<PraticheArtRow,
  'id_pratica_art_app' | 'id_articolo' | 'tipo_rigo' | 'imp_netto_rigo' | 'tot_ricambi' | 'des_sconto' | 'sn_modificato' | 'sn_eliminato' | 'whenlog'> {
  /** Its id on the device, once it is stored. */
  readonly id_pratica_art_app: number | null;
  readonly tipo_rigo: RowType;
  readonly article: WorkArticle | null;
  /** What its form began with, unless it is new. */
  readonly begun?: Entries;
}

/**
 * The moment that stands for the day of a row. It is in the hour before noon, so that it is on the same day for a server in another time zone. Its minute is that of the
 * moment when the row was begun: if the answer gets lost, it tells the row from others. A whole hour would count as a day without a time.
 */
export const onDay = (day: number, begun = day): number => momentAt(day, 11 * 60 + (minutesOf(begun) % 60 || 1));

/**
 * The minutes in one unit of a row that is counted in time. It is undefined for all others. The unit is that of the price, which can be per hour although the article
 * is sold by the minute.
 */
export function minutesPerUnit({ article, um }: Pick<WorkRow, 'article' | 'um'>, { PRAHH = '' }: Settings): 60 | 1 | undefined {
  const unit = um || article?.um_v;
  for (const [name, kind] of PRAHH.split(',').map((entry) => entry.split(':'))) {
    if (kind === undefined) return undefined; // the rest can't be read
    if (name === unit) return kind === 'O' ? 60 : 1;
  }
  return undefined;
}

/** The duration of a row in minutes. */
export const durationOf = ({ qta }: Pick<WorkRow, 'qta'>, perUnit: number): number => Math.round((qta ?? 0) * perUnit);

/** Sets the beginning and the end of the work, and the duration that follows from both. Work can end at midnight. The result is undefined if the end is before the beginning. */
export function withTimes(row: WorkRow, times: Partial<Pick<WorkRow, 'ora_inizio' | 'ora_fine'>>, perUnit: number): WorkRow | undefined {
  const next = { ...row, ...times };
  if (next.ora_inizio === null || next.ora_fine === null) return next;
  const begin = minutesOf(next.ora_inizio);
  const minutes = minutesBetween(next.data_operazione ?? next.ora_inizio, begin, minutesOf(next.ora_fine) || (begin && 24 * 60));
  return minutes < 0 ? undefined : { ...next, qta: minutes / perUnit };
}

/** Fits a row to its new article. Labour lasts as many minutes as before, and what isn't sold by time has no times. */
export function fitted(row: WorkRow, settings: Settings, minutes: number): WorkRow {
  const perUnit = minutesPerUnit(row, settings);
  return perUnit ? { ...row, qta: row.qta || minutes / perUnit } : { ...row, ora_inizio: null, ora_fine: null };
}

interface Check {
  readonly canSave: boolean;
  /** What the user must know, also if the row can be saved. */
  readonly errorMsg?: TextKey;
}

/** Whether a row can be saved. */
export function canSave(row: WorkRow, settings: Settings): Check {
  if (!row.article) return { canSave: false, errorMsg: 'mob.Pra_CampiObbligatoriMancanti' };
  const perUnit = minutesPerUnit(row, settings);
  if (perUnit && durationOf(row, perUnit) === 0) return { canSave: false, errorMsg: 'mob.Pra_alertValDurataNonValido' };
  if (!row.qta) return { canSave: false, errorMsg: 'mob.Pra_alertValQtaZero' };
  if (isDepositoAbilitato(row, settings) && !row.cod_deposito) return { canSave: false, errorMsg: 'mob.Pra_DepNonSel' };
  const isLimited = ['S', 'B'].includes(settings.BLDIS ?? '') && row.article.sn_magazzino !== 'N'; // labour and travel are not in stock
  const taken = row.begun?.id_articolo === Number(row.article.id_articolo) ? row.begun.qta ?? 0 : 0; // these pieces are no longer in stock, but the row has them
  if (isLimited && row.qta > taken && !isInStock(row, row.article)) return { canSave: settings.BLDIS === 'S', errorMsg: 'mob.Pra_alertQtaSupDisp' };
  return { canSave: true };
}

/** Whether the stock suffices for a row. It is counted in the unit of sale. How much of it another unit needs isn't known, but nothing is never enough. */
function isInStock({ um, qta }: WorkRow, { um_v, disp }: WorkArticle): boolean {
  const stock = big(disp ?? null);
  return um && um !== um_v ? stock.gt(0) : stock.gte(big(qta));
}
