// The files that belong to a filled-in questionnaire.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { deleteFiles } from '#database/delete-files.ts';
import { insert, update } from '#database/insert.ts';
import type { QuestCompilaAllRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { cacheFolder, dataFolder } from '#device/files.ts';
import { triedCompilations, triedFiles, whenSent } from './in-use.ts';
import { freeName } from './rules/compilation.ts';

const folderOf = (compilation: number): string => `Questionari/${compilation}`;

type Place = Pick<QuestCompilaAllRow, 'id_quest_compila' | 'nome_file'>;
export const pathOf = ({ id_quest_compila, nome_file }: Place): string => `${folderOf(id_quest_compila)}/${nome_file}`;

/** An attachment whose file is in its folder. Without an id it has no row yet. */
export type Attachment = Place & Pick<QuestCompilaAllRow, 'id_tipo_allegato' | 'descrizione' | 'dimensione'> & Partial<Pick<QuestCompilaAllRow, 'id_quest_compila_all'>>;

interface Picked { readonly id_tipo_allegato: number; readonly path: string; readonly nome: string; readonly descrizione: string }

/** Copies a file that was just picked into the folder of a questionnaire, under a name that no other file there has. */
export async function keepFile(id_quest_compila: number, { id_tipo_allegato, path, nome, descrizione }: Picked): Promise<Attachment> {
  const failed = worded((reason) => `${text('mob.Qst_ErroreSalvataggioAllegato')} : ${reason}`);
  const nome_file = freeName(nome, (await dataFolder.list(folderOf(id_quest_compila))).map(({ name }) => name));
  const content = await cacheFolder.file(path).catch(failed);
  await dataFolder.write(pathOf({ id_quest_compila, nome_file }), content).catch(failed);
  return { id_quest_compila, id_tipo_allegato, nome_file, descrizione, dimensione: content.size };
}

/** Stores which attachments a questionnaire has, and deletes the files of those that it has no longer. */
export async function storeAttachments(db: Sql, id: number, attachments: readonly Attachment[]): Promise<void> {
  const known = attachments.filter(({ id_quest_compila_all }) => id_quest_compila_all);
  const removed = await db.select<Place>(sql`
    DELETE FROM quest_compila_all WHERE id_quest_compila = ${id} AND id_quest_compila_all NOT IN ${oneOf(known.map(({ id_quest_compila_all }) => id_quest_compila_all!))}
    RETURNING id_quest_compila, nome_file`);
  for (const { id_quest_compila_all, descrizione } of known) await update(db, 'quest_compila_all', { descrizione }, sql`id_quest_compila_all = ${id_quest_compila_all!}`);
  await insert(db, 'quest_compila_all', attachments.filter((one) => !known.includes(one)).map((one) => (
    { id_quest_compila: id, id_tipo_allegato: one.id_tipo_allegato, nome_file: one.nome_file, descrizione: one.descrizione, dimensione: one.dimensione, whenlog: Date.now(), inviato: 'N' })));
  await removeFiles(db, removed);
}

/** Deletes those files that no row names any more. Some may have theirs: the phone can close the app right after a save, before the form has noted it. */
export async function removeFiles(db: Sql, places: readonly Place[]): Promise<void> {
  const named = await db.select<Place>(sql`
    SELECT id_quest_compila, nome_file FROM quest_compila_all WHERE id_quest_compila IN ${oneOf(places.map(({ id_quest_compila }) => id_quest_compila))}`);
  const needed = named.map(pathOf);
  await deleteFiles(db, places.map(pathOf).filter((path) => !needed.includes(path)).map((path) => `data/${path}` as const));
}

/** Refuses to change an attachment that the server has or may have. One that is on its way arrives first. */
export async function checkUnsent(db: Sql, { id_quest_compila_all, id_quest_compila }: QuestCompilaAllRow): Promise<void> {
  await whenSent(id_quest_compila);
  const [sent] = await db.select(sql`SELECT 1 FROM quest_compila_all WHERE id_quest_compila_all = ${id_quest_compila_all} AND inviato = 'S'`);
  if (sent) throw new Failure(text('mob.Doc_inviato'));
  if (triedFiles.mayHaveArrived(id_quest_compila_all)) throw new Failure(text('mob.Qst_MayHaveArrived'));
}

/** Deletes an attachment with its file. */
export async function qst_deleteAllegatoQuestionario(db: Sql, attachment: QuestCompilaAllRow): Promise<void> {
  await checkUnsent(db, attachment);
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM quest_compila_all WHERE id_quest_compila_all = ${attachment.id_quest_compila_all}`);
    await removeFiles(db, [attachment]);
  }).catch(worded((reason) => `${text('mob.Qst_ImpossibileElimAllegato')} : ${reason}`));
}

/** Deletes a filled-in questionnaire with everything that belongs to it, unless the server may have it. */
export async function qst_eliminaCompilazioneQst(db: Sql, id: number): Promise<void> {
  await whenSent(id);
  const [sent] = await db.select(sql`SELECT 1 FROM quest_compila WHERE id_quest_compila = ${id} AND id_comp_mrv IS NOT NULL`);
  if (sent) throw new Failure(text('mob.Doc_inviato'));
  if (triedCompilations.mayHaveArrived(id)) throw new Failure(text('mob.Qst_MayHaveArrived'));
  await db.transaction(async (db) => {
    for (const table of [sql`pratica_quest`, sql`quest_compila_attr`, sql`quest_compila_all`, sql`quest_compila_r`, sql`quest_compila`]) {
      await db.run(sql`DELETE FROM ${table} WHERE id_quest_compila = ${id}`);
    }
    await deleteFiles(db, [`data/${folderOf(id)}`]);
  }).catch(worded((reason) => `${text('mob.Qst_ImpElimQuestionario')}\n${reason}`));
}
