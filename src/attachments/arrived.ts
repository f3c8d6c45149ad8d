import { contentAt } from '#core/server/download.ts';
import { passOver } from '#core/server/refusal.ts';
import { address } from '#core/server/request.ts';
import type { AttachmentOwner } from './owner.ts';
import type { Upload } from './upload.ts';

/**
 * Whether the server has a file since an earlier attempt whose answer got lost. Its content tells: a colleague's photo can have the same name, and the server may have
 * renamed the file. If the server can't say it, the file counts as missing, because it is better there twice than never.
 */
export async function hasArrived({ content, name, description }: Upload, list: AttachmentOwner['list']): Promise<boolean> {
  for (const { desc, path } of await list().catch(passOver) ?? []) {
    if (desc === (description || name) && await isContentAt(path, content)) return true;
  }
  return false;
}

/** Whether the file at a path on the server has this content. */
export async function isContentAt(path: string, content: BlobPart): Promise<boolean> {
  const there = await contentAt(address.value + path).catch(passOver);
  return there !== undefined && isSame(await bytesOf(there), await bytesOf(content));
}

const bytesOf = async (content: BlobPart): Promise<Uint8Array> => new Uint8Array(await new Blob([content]).arrayBuffer());
const isSame = (one: Uint8Array, other: Uint8Array): boolean => one.length === other.length && one.every((byte, i) => byte === other[i]);
