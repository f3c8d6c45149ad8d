// Stores a questionnaire that was filled in.
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update } from '#database/insert.ts';
import type { QuestCompilaAttrRow, QuestCompilaRow, QuestionariRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { storeAttachments, type Attachment } from './files.ts';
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
export interface Value { readonly id_cfg_tab: number | null; readonly valore: string | number | null }

interface Saved {
  readonly questionnaire: QuestionariRow;
  readonly questions: readonly QuestionnaireQuestion[];
  readonly draft: Draft;
  /** The attribute with its values, if the questionnaire asks for one. */
  readonly attribute?: { readonly id_attr_cfg: number; readonly tipo_dato: string; readonly values: readonly Value[] } | undefined;
  /** The attachments, which have their files already. */
  readonly attachments?: readonly Attachment[];
  /** The one that is changed, or the id that was reserved for a new one. */
  readonly id?: number | undefined;
  /** Whether its entries are still the same. Then signed prints stay valid. */
  readonly isSame?: boolean;
  readonly caseId?: number | undefined;
  readonly subject?: number | null | undefined;
}

/** An id for a new questionnaire, which no other one gets. Its attachments are copied to their place before it is stored. */
export const reserveId = (db: Sql): Promise<number> => db.transaction(async (db) => {
  const id = await insertOne(db, 'quest_compila', { id_questionario: 0 });
  await db.run(sql`DELETE FROM quest_compila WHERE id_quest_compila = ${id}`);
  return id;
});

/** Stores a questionnaire with its answers and attachments, all or nothing, and returns its id. What it had before is replaced. */
export const saveCompilation = (db: Sql, saved: Saved): Promise<number> => db.transaction(async (db) => {
  const id = await storeEntries(db, saved);
  if (saved.attachments) await storeAttachments(db, id, saved.attachments);
  return id;
}).catch(worded((reason) => `${text('mob.Qst_ImpSalvareQst')} ( ${reason} )`));

async function storeEntries(db: Sql, saved: Saved): Promise<number> {
  const { questionnaire: { id_questionario, firma }, draft: { note, dt_lavorazione, note_lavorazione }, attribute, caseId, subject = null } = saved;
  const [known] = await db.select<QuestCompilaRow>(sql`SELECT * FROM quest_compila WHERE id_quest_compila = ${saved.id ?? null}`);
  if (known?.id_comp_mrv) throw new Failure(text('mob.Doc_inviato'));
  if (known && saved.isSame) return known.id_quest_compila;
  const row = { id_questionario, dt_compilazione: Date.now(), note: note || null, dt_lavorazione, note_lavorazione: note_lavorazione || null };
  const id = known?.id_quest_compila ?? await insertOne(db, 'quest_compila', { ...row, id_quest_compila: saved.id, id_soggetto: subject, firma });
  if (known) await update(db, 'quest_compila', row, sql`id_quest_compila = ${id}`);
  else if (caseId) await link(db, caseId, id_questionario, id);
  for (const table of [sql`quest_compila_r`, sql`quest_compila_attr`]) await db.run(sql`DELETE FROM ${table} WHERE id_quest_compila = ${id}`);
  await insert(db, 'quest_compila_r', answerRows(saved, id));
  if (attribute) await insert(db, 'quest_compila_attr', attribute.values.map((value) => valueRow(id, attribute, value)));
  return id;
}

const answerRows = ({ questionnaire, questions, draft: { answers } }: Saved, id_quest_compila: number) => questions.map((question) => {
  const [choice, { note }] = [chosenOf(question, answers)!, answers[question.id_domanda]!];
  const needed = neededNote(choice);
  const shown = questionnaire.vedi_qst_note === 'S' || needed ? note : ''; // a note that another answer needed is no longer on the screen
  return { id_quest_compila, id_scelta: choice.id_scelta, note: (needed === 'C' ? noteNumber(shown) : shown) || null };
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
