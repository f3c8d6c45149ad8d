// What the user can do with a single attachment.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { documentsFolder } from '#device/files.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { all_apriFile } from '#device/open-file.ts';
import { askToDestroy, tell } from '#ui/dialogs.ts';
import { open } from '#ui/stack.ts';
import { all_apriAllegato } from './open.ts';
import type { AttachmentListEntry, AttachmentOwner } from './owner.ts';
import { all_selezionaAllegato, type PickedAttachment } from './picked.ts';
import { all_getEstensioneFile, all_isImmagine } from './rules/file-kinds.ts';

export type Change = 'send' | 'describe' | 'replace' | 'remove';

/** Adds the common beginning to the reason why a file was not taken. */
const refused = worded((reason) => `${text('mob.Plan_erroreCaricaAllegato')}: ${reason}`);

type Send = NonNullable<AttachmentOwner['add']>;

/** Sends files that the user has picked. Those that fail he can send again, because a photo may exist nowhere else. Returns whether all have arrived. */
export async function sendPicked(files: readonly PickedAttachment[], send: Send, again = false): Promise<boolean> {
  const failed = await send(files, again);
  if (failed.length === 0) return true;
  return await open('erroriAllegati', failed) === true && sendPicked(files.filter(({ path }) => failed.some((one) => one.path === path)), send, true);
}

/** Lets the user attach files. The result is false if he cancels. */
export async function addAttachments(db: Sql, { area, codDoc, company, add }: Pick<AttachmentOwner, 'area' | 'codDoc' | 'company' | 'add'>): Promise<boolean> {
  const files = await all_selezionaAllegato(db, { area, codDoc, company, most: 5 });
  if (files.length > 0) await sendPicked(files, add!).catch(refused);
  return files.length > 0;
}

/** Changes an attachment as the user wishes. The result is false if nothing has changed, because he has cancelled or there is no network. */
export async function changeAttachment(db: Sql, owner: AttachmentOwner, entry: AttachmentListEntry, change: Change): Promise<boolean> {
  if ((change === 'send' || !entry.offline) && !idDev_checkNetwork()) {
    await tell(text('mob.G_NoConnAlert'));
    return false;
  }
  if (change === 'remove') {
    const isSure = await askToDestroy('', text('mob.All_ConfermaElimAllegato'), text('mob.All_CancellaAllegato'));
    if (isSure) await owner.remove!(entry);
    return isSure;
  }
  if (change === 'replace') {
    const [file] = await all_selezionaAllegato(db, { area: owner.area, codDoc: owner.codDoc, company: owner.company, type: entry.tipo_tp ?? undefined, description: entry.desc });
    if (file) await sendPicked([file], () => owner.replace!(entry, file)).catch(refused);
    return Boolean(file);
  }
  const description = await describe(entry);
  if (description === undefined || (change === 'describe' && description === (entry.desc ?? ''))) return false;
  await owner[change]!(await current(owner, entry), description).catch(refused);
  return true;
}

/** An attachment as the server has it now. Its name is sent with the description, and others may have changed it since the list was loaded. */
const current = async (owner: AttachmentOwner, entry: AttachmentListEntry): Promise<AttachmentListEntry> =>
  (entry.offline ? entry : (await owner.list()).find(({ id_allegato }) => id_allegato === entry.id_allegato) ?? entry);

/** Asks for another description. The result is undefined when the user cancels. */
async function describe(entry: AttachmentListEntry): Promise<string | undefined> {
  const { tipo_tp, name, desc, mime_type } = entry;
  const file = { id_tipo_allegato: tipo_tp ?? 0, path: '', nome: name, mime_type: mime_type ?? '', descrizione: desc ?? '' };
  const [described] = await open('allegatoDescrPanel', { files: [file], address: await pictureOf(entry) }) ?? [];
  return described?.descrizione;
}

/** The address of a picture. Other files have none. The size makes it another address when the picture was replaced: otherwise the old one would be shown. */
export const pictureOf = async ({ name, path, offline, dim_kb }: AttachmentListEntry): Promise<string | undefined> => {
  if (!path || !all_isImmagine(all_getEstensioneFile(name))) return undefined;
  return offline ? documentsFolder.url(path).catch(() => undefined) : `${address.value}${path}${path.includes('?') ? '&' : '?'}${encodeURIComponent(dim_kb ?? '')}`;
};

/** Opens an attachment in another app. */
export async function openAttachment({ name, path, mime_type, offline }: Pick<AttachmentListEntry, 'name' | 'path' | 'mime_type' | 'offline'>): Promise<void> {
  if (!path) throw new Failure(text('mob.G_DownloadFallito'));
  await (offline ? all_apriFile(await documentsFolder.url(path), mime_type ?? '', name) : all_apriAllegato(address.value + path, name, mime_type ?? ''));
}
