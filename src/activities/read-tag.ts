// Reads the tags that a row is started and ended with.
import { text } from '#base/texts.ts';
import { getNfc } from '#core/nfc.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import type { TagEntry } from './records.ts';

/** Waits for one of these tags. The result is undefined if the user gives up. */
export async function att_readTagNFC(tags: readonly TagEntry[]): Promise<TagEntry | undefined> {
  const read = await getNfc();
  if (!read) return undefined;
  const tag = tags.find(({ udid }) => udid && udid.toUpperCase() === read.udid.toUpperCase());
  if (tag) return tag;
  const problem = `${text('mob.Att_TagNonValido')}${read.payload && ` (${read.payload})`}`;
  return await idOrd_openConfirm('', problem, text('mob.G_Riprova'), text('mob.G_Annulla')) ? att_readTagNFC(tags) : undefined;
}
