// The NFC tags that prove where a row is recorded: those of installations (I) and of resources (R).
import type { Activity, ActivityRow, RowCause, TagEntry } from '../records.ts';
import { isForJobs } from './header.ts';
import type { RowDraft, TagKind } from './row.ts';

export const tagKinds = ['I', 'R'] as const;

/** Where a row has the id of its tag. */
const idIn = { I: 'id_tag_imp', R: 'id_tag_ris' } as const;

/** Whether a tag of this kind is read for rows with this cause. */
export const asksFor = (kind: TagKind, cause?: RowCause): boolean => (kind === 'I' ? cause?.tag_imp_r : cause?.tag_ris_r) === 'S';

/** The tags that can be read for a row: none if its cause doesn't ask for them. */
export function tagsFor(kind: TagKind, { cause }: RowDraft, { tp, arr_tag, config }: Activity): readonly TagEntry[] {
  if (!asksFor(kind, cause) || (kind === 'I' && isForJobs(tp))) return [];
  return (kind === 'I' ? arr_tag : config.ris) ?? [];
}

/** Whether a tag is read now: when the row starts, and when it ends if it was started with one. */
export const isDue = (kind: TagKind, { id, runs, proof }: RowDraft): boolean => !id || (runs === true && Boolean(proof?.[idIn[kind]]));

/** The tag that a row has. */
export const tagOf = (kind: TagKind, { proof }: RowDraft, tags: readonly TagEntry[]): TagEntry | undefined =>
  tags.find(({ id_tag }) => id_tag === proof?.[idIn[kind]]);

/** Those of its tags that a row can be read with. It ends with the one that it was started with. */
export const expectedTags = (kind: TagKind, draft: RowDraft, tags: readonly TagEntry[]): readonly TagEntry[] =>
  (draft.id ? [tagOf(kind, draft, tags) ?? []].flat() : tags);

/** Notes that the tag of a row has been read. */
export const withTag = (kind: TagKind, draft: RowDraft, id: number): RowDraft =>
  ({ ...draft, read: [...draft.read ?? [], kind], proof: { ...draft.proof, [idIn[kind]]: id } });

const reasonIn = ({ id }: RowDraft) => (id ? 'note_fi' : 'note_ini');

/** Notes why a row starts or ends without its tag. */
export const withReason = (draft: RowDraft, reason: string): RowDraft => ({ ...draft, proof: { ...draft.proof, [reasonIn(draft)]: reason } });

/** Whether a row that needs a tag has neither the tag nor a reason. */
export const lacksTag = (kind: TagKind, draft: RowDraft): boolean => isDue(kind, draft) && !draft.read?.includes(kind) && !draft.proof?.[reasonIn(draft)];

/** Whether a row was started with this tag. One of another kind can have the same id. */
export const hasTag = (row: ActivityRow, { kind, id }: { readonly kind: TagKind; readonly id: number }): boolean => row[idIn[kind]] === id;
