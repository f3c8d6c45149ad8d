// Where work is reported.
import type { CaseListRow } from '#cases/case.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { DocumentiRow } from '#database/rows.ts';
import type { InstallationTexts } from '../tree/rules/texts.ts';

/** A case, and a part of its installation or the case as a whole. */
export interface WorkPlace {
  readonly head: CaseListRow;
  /** The settings of the case's company. */
  readonly settings: Settings;
  /** The id that the part has in this case. */
  readonly node: number | null;
  readonly texts: InstallationTexts;
  /** The document with what was agreed with the customer. */
  readonly agreement: DocumentiRow | undefined;
}
