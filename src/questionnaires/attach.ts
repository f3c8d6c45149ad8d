// The attachments of filled-in questionnaires as the user sees them.
import type { PickedAttachment } from '#attachments/picked.ts';
import { all_getEstensioneFile, all_isImmagine } from '#attachments/rules/file-kinds.ts';
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { mimeTypeOf } from '#device/file-types.ts';
import { dataFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';
import { open } from '#ui/stack.ts';
import { checkUnsent, keepFile, pathOf, removeFiles, type Attachment } from './files.ts';
import type { CompilationAttachment } from './questionnaires.ts';

/** An attachment with the address of its file. A file that is lost has none. */
export interface ShownFile extends Attachment { readonly address: string | undefined }

export const shownFile = async (attachment: Attachment): Promise<ShownFile> => ({ ...attachment, address: await dataFolder.url(pathOf(attachment)).catch(() => undefined) });

export const nameOf = ({ nome_file }: Attachment): string => nome_file ?? '';
const isPicture = (file: Attachment): boolean => all_isImmagine(all_getEstensioneFile(nameOf(file)));

export const thumbnailOf = (file: ShownFile): string | undefined => (isPicture(file) ? file.address : undefined);

/** Shows a picture, or opens another file in another app. */
export const showFile = async (file: ShownFile): Promise<void> => {
  const { address = '' } = file;
  await (isPicture(file) ? open('pictures', { pictures: [address] }) : all_apriFile(address, mimeTypeOf(nameOf(file)), nameOf(file)));
};

/** Asks for another description. The result is undefined when the user cancels. */
export async function describeFile(file: ShownFile): Promise<string | undefined> {
  const described = { id_tipo_allegato: file.id_tipo_allegato, path: '', nome: nameOf(file), mime_type: mimeTypeOf(nameOf(file)), descrizione: file.descrizione ?? '' };
  return (await open('allegatoDescrPanel', { files: [described], address: thumbnailOf(file) }))?.[0]?.descrizione;
}

const change = (db: Sql, { id_quest_compila_all }: CompilationAttachment, changes: { readonly nome_file?: string | null; readonly descrizione: string | null }): Promise<number> =>
  update(db, 'quest_compila_all', changes, sql`id_quest_compila_all = ${id_quest_compila_all}`);

/** Stores another description of an attachment. */
export async function redescribe(db: Sql, row: CompilationAttachment, descrizione: string): Promise<void> {
  await checkUnsent(db, row);
  await change(db, row, { descrizione }).catch(worded((reason) => `${text('mob.G_ImpossibileModificareAllegato')} : ${reason}`));
}

/** Puts another file in the place of an attachment. The old one goes when the new one is there. */
export async function replaceFile(db: Sql, row: CompilationAttachment, picked: PickedAttachment): Promise<void> {
  await checkUnsent(db, row);
  const { nome_file, descrizione } = await keepFile(row.id_quest_compila, picked);
  await db.transaction(async (db) => {
    await change(db, row, { nome_file, descrizione });
    await removeFiles(db, [row]);
  }).catch(worded((reason) => `${text('mob.G_ImpossibileSostituireAllegato')} : ${reason}`));
}
