// Everything that the form of a questionnaire shows.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idPra_recuperoConfigurazione } from '#cases/settings.ts';
import type { Settings } from '#core/setting-codes.ts';
import type { Sql } from '#database/database.ts';
import type { QuestCompilaRow, QuestionariRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import {
  qst_getAllegatiQuestCompila, qst_getAttributoQuestionario, qst_getDomandeQuest, type CompilationAttachment, type QuestionnaireAttribute, type QuestionnaireQuestion,
} from './questionnaires.ts';
import type { Answer } from './rules/compilation.ts';
import type { Draft } from './save.ts';

/** The case that a questionnaire is filled in for. */
export interface QuestionnaireCase { readonly id: number; readonly subject: number | null; readonly isOffline: boolean }

export interface Content {
  readonly questionnaire: QuestionariRow;
  /** Those of its company, which need not be the current one. */
  readonly settings: Settings;
  readonly questions: readonly QuestionnaireQuestion[];
  readonly attribute: QuestionnaireAttribute | undefined;
  readonly attachments: readonly CompilationAttachment[];
  /** What was entered before. */
  readonly draft: Draft;
  readonly compilation: QuestCompilaRow | undefined;
}

/** Reads a questionnaire, and what was entered in one that was filled in. */
export async function readContent(db: Sql, id: number, filledIn?: number): Promise<Content> {
  const [questionnaire] = await db.select<QuestionariRow>(sql`SELECT * FROM questionari WHERE id_questionario = ${id}`);
  if (!questionnaire) throw new Failure(text('mob.G_NoData'));
  const [[compilation], settings, questions, attribute, attachments, answers] = await Promise.all([
    db.select<QuestCompilaRow>(sql`SELECT * FROM quest_compila WHERE id_quest_compila = ${filledIn ?? null}`),
    idPra_recuperoConfigurazione(db, questionnaire.id_ditta),
    qst_getDomandeQuest(db, id, filledIn),
    qst_getAttributoQuestionario(db, questionnaire, filledIn),
    filledIn ? qst_getAllegatiQuestCompila(db, filledIn) : [],
    step('SELQSTDOM', db.select<{ id_domanda: number; id_scelta: number; note: string | null }>(sql`
      SELECT id_domanda, r.id_scelta, note FROM quest_compila_r r JOIN quest_scelte s ON s.id_scelta = r.id_scelta WHERE id_quest_compila = ${filledIn ?? null}`)),
  ]);
  const { note, dt_lavorazione = null, note_lavorazione } = compilation ?? {};
  const given = answers.map(({ id_domanda, id_scelta, note }): [number, Answer] => [id_domanda, { choice: id_scelta, note: note ?? '' }]);
  const draft = { answers: Object.fromEntries(given), note: note ?? '', dt_lavorazione, note_lavorazione: note_lavorazione ?? '' };
  return { questionnaire, settings, questions, attribute, attachments, draft, compilation };
}
