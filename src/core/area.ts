// How the companies' data is downloaded.
//
// It consists of areas: the address book, the articles, the documents … The full synchronisation downloads one after the other, and its page has a button for each:
//
// 1. The settings for the area come first. They say which companies have it.
// 2. Each company is asked for what has changed since its last download. Without one it is asked for everything.
// 3. What comes is stored, and then what the server no longer lists is removed.
// 4. The time before the first request is stored last. So after an interruption the same changes come again.
//
// If the server refuses one company, the others get their data all the same.
import { Failure, step } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import { ownQueues } from '#base/turns.ts';
import type { Sql } from '#database/database.ts';
import { masked } from '#ui/mask.ts';
import { idS_getDitteUtente } from './configuration/download.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync, type AreaCode } from './last-sync.ts';
import { concernsOnlyThis } from './server/refusal.ts';
import { safelyBefore, serverTime } from './server/time.ts';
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
  /** Its text. It can depend on the companies that take part in the synchronisation. */
  readonly label: TextKey | ((companies: readonly SyncCompany[]) => TextKey);
  /** Tells the user that the work is done. */
  readonly done?: TextKey;
}

export interface Area {
  /** The code under which the time of the last synchronisation is kept. */
  readonly code: AreaCode;
  readonly label: TextKey;
  /** Stands in failures that have no tag of their own. */
  readonly tag: string;
  /** An area concerns the companies that use one of these modules, or all … */
  readonly modules?: readonly string[];
  /** … and, among them, only those for which this is true. */
  isFor?(company: SyncCompany): boolean;
  /** Areas whose buttons have the same id share one button, and are synchronised one after the other, in the order of their list. */
  readonly button: AreaButton;
  /** The section of the settings that is downloaded first. */
  readonly section?: Section;
  /** When this returns false for the chosen companies, only the button starts the area. */
  isAutomatic?(companies: readonly SyncCompany[]): boolean;
  /** Whether the full synchronisation goes on without this area if it fails. */
  readonly mayFail?: boolean;
  /** Runs once before the first company. */
  before?(db: Sql, companies: readonly number[]): Promise<void>;
  /**
   * Downloads the data of one company: what has changed since a time or, without a time, everything. It doesn't touch the mask, the buttons or the
   * running state: it shows its progress with `counted` and fails with the text for the user. When it returns "again", the time of the last
   * synchronisation stays as it was, and the next run asks for the same changes again. What the server no longer lists is removed last, and only if it was here
   * before the list was requested: a list doesn't name what comes while it is on its way.
   */
  run(db: Sql, company: number, since?: number): Promise<void | 'again'>;
  /** Runs once at the end, also after a failure, for example to tell the user what was refused. */
  after?(): Promise<void>;
  /** Deletes whatever else would keep the next download from being a full one. */
  forget?(db: Sql, company: number): Promise<void>;
}

/** Whether a company uses a module that an area belongs to. */
const usesArea = ({ modules }: SyncCompany, area: Area): boolean => area.modules?.some((module) => modules.includes(module)) ?? true;

/** Whether a company has data of an area. */
export const hasArea = (company: SyncCompany, area: Area): boolean => usesArea(company, area) && (area.isFor?.(company) ?? true);

/** Some companies have failed, and the others have their data. */
export class CompaniesFailed extends Failure {
  constructor(readonly failures: ReadonlyMap<number, Error>) {
    const [cause] = failures.values();
    super(cause!.message, { cause });
  }
}

/** Downloads an area of some companies, after their settings. `chosen` reads these companies again, with the settings that have just come. */
export async function syncArea(db: Sql, area: Area, chosen: () => Promise<readonly SyncCompany[]>): Promise<void> {
  if (!(await chosen()).some((company) => usesArea(company, area))) return;
  await masked(`${text('mob.Load_RichiestaDati')} (${text(area.label)})`, () => step(area.tag, (async () => {
    if (area.section) await idS_getDitteUtente(db, area.section);
    const concerned = (await chosen()).filter((company) => hasArea(company, area)).map(({ id }) => id);
    if (concerned.length === 0) return;
    await area.before?.(db, concerned);
    const failures = new Map<number, Error>();
    for (const company of concerned) {
      await step(area.tag, syncCompanyArea(db, area, company)).catch((error: Error) => {
        if (!concernsOnlyThis(error)) throw error;
        failures.set(company, error); // the user may no longer have the right to this company, but the others need their data
      });
    }
    if (failures.size > 0) throw new CompaniesFailed(failures);
  })().finally(() => area.after?.())));
}

/** By the company and the code of the area. */
const inTurn = ownQueues();

/** Downloads an area of a company. A page may be doing the same behind itself. Then this one waits for it, and asks for what has changed since. */
export function syncCompanyArea(db: Sql, { code, run }: Pick<Area, 'code' | 'run'>, company: number): Promise<void> {
  const key = `${company}|${code}` as const;
  return inTurn(db, key, async () => {
    const [begun, last] = [Date.now(), getJsonLastSyncroDate()[key]];
    const outcome = await run(db, company, last ? safelyBefore(Number(last)) : undefined);
    if (outcome !== 'again') await idOrd_updateDataSync(db, company, code, serverTime(begun)); // the first answer may have corrected the clock
  });
}
