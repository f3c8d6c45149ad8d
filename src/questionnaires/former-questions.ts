// Questions that the server has changed since they were answered. They stay on the device until the answers are sent; their ids and those of their choices are negative.
import { unsent } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import { sql, type Query } from '#database/sql.ts';
import { choiceRows, questionRows, type QuestionnaireRecord } from './rules/definitions.ts';

const waiting = sql`SELECT id_quest_compila FROM quest_compila WHERE ${unsent.quest_compila.is}`;

/** The questions that a filled-in questionnaire was answered with, or those for a new one. */
export const areQuestionsOf = (compilation: number | undefined): Query =>
  sql`(id_domanda < 0) = EXISTS (SELECT 1 FROM quest_compila_r WHERE id_quest_compila = ${compilation ?? null} AND id_scelta < 0)`;

/** What the user reads and answers. */
const textOf = (questions: readonly NewRow<'quest_domande'>[], choices: readonly NewRow<'quest_scelte'>[]): string => JSON.stringify([
  questions.map(({ id_domanda, testo_r = null }) => [id_domanda, testo_r]),
  choices.map(({ id_scelta, id_domanda, scelt_testo = null, punteggio = null, note_obbl }) => [id_scelta, id_domanda, scelt_testo, punteggio, note_obbl]),
]);

/** Sets questions aside that have changed, if there are unsent answers to them. Those of which former ones are aside already can't be: their ids are returned. */
export async function setAsideChanged(db: Sql, records: readonly QuestionnaireRecord[]): Promise<number[]> {
  await forgetSent(db);
  const answered = await db.select<{ id: number; hasFormer: 0 | 1 }>(sql`
    SELECT DISTINCT id_questionario AS id, EXISTS (SELECT 1 FROM quest_domande d WHERE d.id_questionario = c.id_questionario AND id_domanda < 0) AS hasFormer
    FROM quest_compila c JOIN quest_compila_r USING (id_quest_compila) WHERE id_quest_compila IN (${waiting}) AND id_scelta > 0`);
  const stuck: number[] = [];
  for (const { id, hasFormer } of answered) {
    const record = records.find(({ id_questionario }) => id_questionario === id);
    if (!record) continue;
    const own = sql`SELECT id_domanda FROM quest_domande WHERE id_questionario = ${id} AND id_domanda > 0`;
    const before = textOf(
      await db.select(sql`SELECT * FROM quest_domande WHERE id_domanda IN (${own}) ORDER BY rowid`), await db.select(sql`SELECT * FROM quest_scelte WHERE id_domanda IN (${own}) ORDER BY rowid`));
    if (before === textOf(questionRows(record), choiceRows(record))) continue;
    if (hasFormer) stuck.push(id);
    else {
      await db.run(sql`
        UPDATE quest_compila_r SET id_scelta = -id_scelta WHERE id_quest_compila IN (SELECT id_quest_compila FROM quest_compila WHERE id_questionario = ${id}) AND id_quest_compila IN (${waiting})`);
      await db.run(sql`UPDATE quest_scelte SET id_scelta = -id_scelta, id_domanda = -id_domanda WHERE id_domanda IN (${own})`);
      await db.run(sql`UPDATE quest_domande SET id_domanda = -id_domanda WHERE id_domanda IN (${own})`);
    }
  }
  return stuck;
}

/** Deletes the former questions whose answers are sent. */
async function forgetSent(db: Sql): Promise<void> {
  await db.run(sql`UPDATE quest_compila_r SET id_scelta = -id_scelta WHERE id_scelta < 0 AND id_quest_compila NOT IN (${waiting})`);
  const needed = sql`SELECT id_questionario FROM quest_compila JOIN quest_compila_r USING (id_quest_compila) WHERE id_scelta < 0`;
  await db.run(sql`DELETE FROM quest_domande WHERE id_domanda < 0 AND id_questionario NOT IN (${needed})`);
  await db.run(sql`DELETE FROM quest_scelte WHERE id_domanda < 0 AND id_domanda NOT IN (SELECT id_domanda FROM quest_domande)`);
}
