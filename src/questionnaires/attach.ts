// The attachments of filled-in questionnaires on the device.
import type { PickedAttachment } from '#attachments/picked.ts';
import { all_getEstensioneFile, all_isImmagine } from '#attachments/rules/file-kinds.ts';
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert, update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { mimeTypeOf } from '#device/file-types.ts';
import { cacheFolder, dataFolder } from '#device/files.ts';
import { all_apriFile } from '#device/open-file.ts';
import { open } from '#ui/stack.ts';
import { pathOf } from './files.ts';
import type { CompilationAttachment } from './questionnaires.ts';
import { freeName } from './rules/compilation.ts';

/** A file in the form of a questionnaire. One without a row is not stored yet. */
export interface FormFile { readonly row?: CompilationAttachment; readonly picked: PickedAttachment; readonly address?: string | undefined }

const isPicture = (name: string): boolean => all_isImmagine(all_getEstensioneFile(name));

/** A stored attachment as the form shows it. */
export async function storedFile(row: CompilationAttachment): Promise<FormFile> {
  const { id_tipo_allegato, nome_file, descrizione } = row;
  const nome = nome_file ?? '';
  const picked = { id_tipo_allegato, path: '', nome, mime_type: mimeTypeOf(nome), descrizione: descrizione ?? '' };
  return { row, picked, address: await dataFolder.url(pathOf(row)).catch(() => undefined) };
}

/** Files that were just picked, under names that the others don't have. */
export async function newFiles(picked: readonly PickedAttachment[], others: readonly FormFile[]): Promise<FormFile[]> {
  const names = others.map(({ picked }) => picked.nome);
  return Promise.all(picked.map((file) => {
    const nome = freeName(file.nome, names);
    names.push(nome);
    return cacheFolder.url(file.path).then((address) => ({ picked: { ...file, nome }, address }));
  }));
}

export const thumbnailOf = ({ picked, address }: FormFile): string | undefined => (isPicture(picked.nome) ? address : undefined);

/** Shows a picture, or opens another file in another app. */
export const showFile = async ({ picked: { nome, mime_type }, address = '' }: FormFile): Promise<void> =>
  (isPicture(nome) ? open('pictures', { pictures: [address] }) : all_apriFile(address, mime_type, nome));

const notSaved = worded((reason) => `${text('mob.Qst_ErroreSalvataggioAllegato')} : ${reason}`);

/** Stores a new file, or another description of one that is stored. The file is there before its row. */
export async function storeFile(db: Sql, id_quest_compila: number, { row, picked }: FormFile): Promise<void> {
  const { id_tipo_allegato, path, nome: nome_file, descrizione } = picked;
  if (row) {
    if (row.descrizione !== descrizione) await update(db, 'quest_compila_all', { descrizione }, sql`id_quest_compila_all = ${row.id_quest_compila_all}`).catch(notSaved);
    return;
  }
  const content = await cacheFolder.file(path).catch(notSaved);
  await dataFolder.write(pathOf({ id_quest_compila, nome_file }), content).catch(notSaved);
  await insert(db, 'quest_compila_all', [{ id_quest_compila, id_tipo_allegato, nome_file, descrizione, dimensione: content.size, whenlog: Date.now(), inviato: 'N' }]).catch(notSaved);
}

/** Puts another file in the place of an attachment. The old one goes when the new one is there. */
export async function replaceFile(db: Sql, row: CompilationAttachment, { path, nome, descrizione }: PickedAttachment, others: readonly string[]): Promise<void> {
  const { id_quest_compila, id_quest_compila_all } = row;
  const failed = worded((reason) => `${text('mob.G_ImpossibileSostituireAllegato')} : ${reason}`);
  const nome_file = freeName(nome, others);
  await dataFolder.write(pathOf({ id_quest_compila, nome_file }), await cacheFolder.file(path).catch(failed)).catch(failed);
  await update(db, 'quest_compila_all', { nome_file, descrizione }, sql`id_quest_compila_all = ${id_quest_compila_all}`).catch(failed);
  await dataFolder.remove(pathOf(row)).catch(console.warn);
}

/** Asks for another description. The result is undefined when the user cancels. */
export async function describeFile({ picked, address }: FormFile): Promise<string | undefined> {
  const [described] = await open('allegatoDescrPanel', { files: [{ ...picked, path: '' }], address: isPicture(picked.nome) ? address : undefined }) ?? [];
  return described?.descrizione;
}
