// Reads the tags that a row is started and ended with.
import { text } from '#base/texts.ts';
import { getNfc } from '#core/nfc.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import type { TagEntry } from './records.ts';
import type { RowDraft, TagKind } from './rules/row.ts';
import { recognised } from './rules/tags.ts';

/** Waits for a tag that belongs to a row. The result is undefined if the user gives up. */
export async function att_readTagNFC(kind: TagKind, draft: RowDraft, tags: readonly TagEntry[]): Promise<TagEntry | undefined> {
  const read = await getNfc();
  if (!read) return undefined;
  const tag = recognised(kind, draft, tags, read.udid);
  if (tag) return tag;
  const problem = `${text('mob.Att_TagNonValido')}${read.payload && ` (${read.payload})`}`;
  return await idOrd_openConfirm('', problem, text('mob.G_Riprova'), text('mob.G_Annulla')) ? att_readTagNFC(kind, draft, tags) : undefined;
}
