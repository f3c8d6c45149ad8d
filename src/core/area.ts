// A part of the companies' data that is downloaded by itself. The full synchronisation and its page are made of these.
import type { TextKey } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync, type AreaCode } from './last-sync.ts';
import { changesSince, serverTime } from './server/time.ts';
import type { Section, Settings } from './setting-codes.ts';

/** A company that takes part in the synchronisation. */
export interface SyncCompany {
  readonly id: number;
  readonly name: string;
  /** The codes of its modules. */
  readonly modules: readonly string[];
  /** Its settings by code. */
  readonly settings: Settings;
}

/** A button of the synchronisation page. */
export interface AreaButton {
  readonly id: string;
  readonly label: TextKey;
  /** Says that its work is done. */
  readonly done?: TextKey;
}

export interface Area {
  /** When it was last synchronised is kept under this code. */
  readonly code: AreaCode;
  readonly label: TextKey;
  /** Names it in failures that name no step of their own. */
  readonly tag: string;
  /** It concerns the companies that use one of these modules … */
  readonly modules: readonly string[];
  /** … and, of these, only those whose settings say so. */
  isFor?(company: SyncCompany): boolean;
  /** Areas that share a button are synchronised by it one after the other, in the order of their list. */
  readonly button: AreaButton;
  /** The settings that it needs afresh. */
  readonly section?: Section;
  /** When false, only its own button starts it. */
  isAutomatic?(): boolean;
  /** What is to be done once, before the first company has its turn. */
  before?(db: Sql, companies: readonly number[]): Promise<void>;
  /**
   * Downloads the data of one company: what has changed since a time or, without it, everything. It knows nothing of the mask, the buttons and the
   * running state: it shows its progress with `counted` and fails with the text for the user. When it answers "again", the time of the last
   * synchronisation stays as it was, and the next run asks for the same changes once more.
   */
  run(db: Sql, company: number, since?: number): Promise<void | 'again'>;
  /** What is to be done once after the last company, such as telling the user what was refused on the way. */
  after?(db: Sql, companies: readonly number[]): Promise<void>;
  /** What else to forget, so that everything is downloaded again. */
  forget?(db: Sql, company: number): Promise<void>;
}

/** Whether a company uses a module that an area belongs to. */
export const usesArea = ({ modules }: SyncCompany, area: Area): boolean => area.modules.some((module) => modules.includes(module));

/** Whether a company has data of an area. */
export const hasArea = (company: SyncCompany, area: Area): boolean => usesArea(company, area) && (area.isFor?.(company) ?? true);

/** Brings one area of a company up to date and notes the time before its first request: after an interruption the same changes come again. */
export async function syncCompanyArea(db: Sql, { code, run }: Pick<Area, 'code' | 'run'>, company: number): Promise<void> {
  const [time, last] = [serverTime(), getJsonLastSyncroDate()[`${company}|${code}`]];
  const outcome = await run(db, company, last ? changesSince(Number(last)) : undefined);
  if (outcome !== 'again') await idOrd_updateDataSync(db, company, code, time);
}
