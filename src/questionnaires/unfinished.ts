// What was entered in a form that was still open when the phone closed the app.
import { stored } from '#base/shared.ts';
import type { AttributeValue } from '#core/attributes/attribute.ts';
import type { Attachment } from './files.ts';
import type { Draft } from './save.ts';

interface Unfinished {
  /** The time of the last change. */
  readonly changed: number;
  readonly draft: Draft;
  readonly values: readonly AttributeValue[];
  /** The attachments that have no rows yet, and the id that was reserved for the questionnaire with the first of them. */
  readonly files: readonly Attachment[];
  readonly id: number | undefined;
}

/**
 * The unsaved entries of a form, by its questionnaire and the one that was filled in before, or the case of a new one. There are none once the user has saved or left
 * it. One that was filled in can also be opened without its case.
 */
export const unfinished = (questionnaire: number, filledIn = 0, caseId = 0) =>
  stored<Unfinished | null>(`unfinished_${questionnaire}_${filledIn}_${filledIn ? 0 : caseId}`, null);
