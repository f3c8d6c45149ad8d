import type { TextKey } from '#base/texts.ts';
import type { Section } from '#core/configuration/codes.ts';
import type { AreaCode } from '#core/last-sync.ts';
import type { Sql } from '#database/database.ts';

/** A part of the companies' data that is downloaded by itself: the run and the synchronisation page are made of these, in the order of areas.ts. */
export interface Area {
  /** When it was last synchronised is kept under this code. */
  readonly code: AreaCode;
  readonly label: TextKey;
  /** Says that its own button has done its work. */
  readonly done?: TextKey;
  /** Names it in failures that name no step of their own. */
  readonly tag: string;
  /** It concerns the companies that use one of these modules. */
  readonly modules: readonly string[];
  /** The id of its button. */
  readonly button: string;
  /** What the button says, if not the label. */
  readonly buttonLabel?: TextKey;
  /** The settings that it needs afresh. */
  readonly section?: Section;
  /** When false, only its own button starts it. */
  isAutomatic?(): boolean;
  /**
   * Downloads the data of one company: what has changed since a time or, without it, everything. It knows nothing of the mask, the buttons and the
   * running state: it shows its progress with `counted` and fails with the text for the user. The run notes the time before it calls, and stores it
   * when the company is done.
   */
  run(db: Sql, company: number, since?: number): Promise<void>;
  /** What else to forget, so that everything is downloaded again. */
  forget?(db: Sql, company: number): Promise<void>;
}
