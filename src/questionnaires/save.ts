// Stores a questionnaire that was filled in.
import { worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update } from '#database/insert.ts';
import type { QuestCompilaAttrRow, QuestionariRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { QuestionnaireQuestion } from './questionnaires.ts';
import { chosenOf, neededNote, noteNumber, type Answers } from './rules/compilation.ts';
import { qst_getTipoDatiAttrPerTipoAttr } from './rules/storage-kind.ts';

/** What the user enters. */
export interface Draft {
  readonly answers: Answers;
  readonly note: string;
  readonly dt_lavorazione: number | null;
  readonly note_lavorazione: string;
}

/** A value as the field of an attribute returns it. */
interface Value { readonly id_cfg_tab: number | null; readonly valore: string | number | null }

interface Saved {
  readonly questionnaire: QuestionariRow;
  readonly questions: readonly QuestionnaireQuestion[];
  readonly draft: Draft;
  /** The attribute with its values, if the questionnaire asks for one. */
  readonly attribute?: { readonly id_attr_cfg: number; readonly tipo_dato: string; readonly values: readonly Value[] } | undefined;
  /** The one that is changed. Without it a new one is stored. */
  readonly id?: number | undefined;
  /** Whether its entries are still the same. Then signed prints stay valid. */
  readonly isSame?: boolean;
  readonly caseId?: number | undefined;
  readonly subject?: number | null | undefined;
}

/** Stores a questionnaire with its answers, and returns its id. The earlier answers are replaced. */
export const saveCompilation = (db: Sql, saved: Saved): Promise<number> => db.transaction(async (db) => {
  if (saved.id && saved.isSame) return saved.id;
  const { questionnaire: { id_questionario, firma }, draft: { note, dt_lavorazione, note_lavorazione }, attribute, id: known, caseId, subject = null } = saved;
  const row = { id_questionario, id_soggetto: subject, dt_compilazione: Date.now(), note: note || null, dt_lavorazione, note_lavorazione: note_lavorazione || null };
  const id = known ?? await insertOne(db, 'quest_compila', { ...row, firma });
  if (known) await update(db, 'quest_compila', row, sql`id_quest_compila = ${known}`);
  else if (caseId) await link(db, caseId, id_questionario, id);
  for (const table of [sql`quest_compila_r`, sql`quest_compila_attr`]) await db.run(sql`DELETE FROM ${table} WHERE id_quest_compila = ${id}`);
  await insert(db, 'quest_compila_r', answerRows(saved, id));
  if (attribute) await insert(db, 'quest_compila_attr', attribute.values.map((value) => valueRow(id, attribute, value)));
  return id;
}).catch(worded((reason) => `${text('mob.Qst_ImpSalvareQst')} ( ${reason} )`));

const answerRows = ({ questions, draft: { answers } }: Saved, id_quest_compila: number) => questions.map((question) => {
  const [choice, note] = [chosenOf(question, answers)!, answers[question.id_domanda]!.note];
  return { id_quest_compila, id_scelta: choice.id_scelta, note: (neededNote(choice) === 'C' ? noteNumber(note) : note) || null };
});

function valueRow(id_quest_compila: number, { id_attr_cfg, tipo_dato }: NonNullable<Saved['attribute']>, { id_cfg_tab, valore }: Value): QuestCompilaAttrRow {
  const kind = qst_getTipoDatiAttrPerTipoAttr(tipo_dato);
  const only = <T>(wanted: typeof kind, value: T): T | null => (kind === wanted ? value : null);
  return {
    id_quest_compila, id_attr_cfg, id_cfg_tab: only('A', id_cfg_tab), valore_c: only('C', valore as string), valore_n: only('N', Number(valore)), valore_d: only('D', Number(valore)),
  };
}

/** Links a new questionnaire to its case. If the case was waiting for it, it is no longer due. */
async function link(db: Sql, id_pratica: number, id_questionario: number, id: number): Promise<void> {
  const linked = await db.run(sql`UPDATE pratica_quest SET id_quest_compila = ${id} WHERE id_pratica = ${id_pratica} AND id_questionario = ${id_questionario} AND id_quest_compila IS NULL`);
  if (linked === 0) await insert(db, 'pratica_quest', [{ id_pratica, id_questionario, id_quest_compila: id }]);
}
