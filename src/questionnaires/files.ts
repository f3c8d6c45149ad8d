// The files that belong to a filled-in questionnaire.
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaAllRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';

export const folderOf = (compilation: number): string => `Questionari/${compilation}`;

export const pathOf = ({ id_quest_compila, nome_file }: Pick<QuestCompilaAllRow, 'id_quest_compila' | 'nome_file'>): string => `${folderOf(id_quest_compila)}/${nome_file}`;

/** Deletes an attachment with its file. */
export async function qst_deleteAllegatoQuestionario(db: Sql, attachment: Pick<QuestCompilaAllRow, 'id_quest_compila_all' | 'id_quest_compila' | 'nome_file'>): Promise<void> {
  const failed = worded((reason) => `${text('mob.Qst_ImpossibileElimAllegato')} : ${reason}`);
  await db.run(sql`DELETE FROM quest_compila_all WHERE id_quest_compila_all = ${attachment.id_quest_compila_all}`).catch(failed);
  await dataFolder.remove(pathOf(attachment)).catch(failed);
}

/** Deletes a filled-in questionnaire with everything that belongs to it. */
export async function qst_eliminaCompilazioneQst(db: Sql, id: number): Promise<void> {
  await db.transaction(async (db) => {
    for (const table of [sql`pratica_quest`, sql`quest_compila_attr`, sql`quest_compila_all`, sql`quest_compila_r`, sql`quest_compila`]) {
      await db.run(sql`DELETE FROM ${table} WHERE id_quest_compila = ${id}`);
    }
  }).catch(worded((reason) => `${text('mob.Qst_ImpElimQuestionario')}\n${reason}`));
  dataFolder.remove(folderOf(id)).catch(console.warn); // a file that is left over disturbs nobody
}
