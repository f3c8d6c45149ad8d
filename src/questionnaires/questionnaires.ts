// Reads questionnaires with their questions, and those that were filled in.
import { step } from '#base/failure.ts';
import { canBeEntered, type Attribute, type AttributeValue, type TableValue, type ValueSearch } from '#core/attributes/attribute.ts';
import { valueText } from '#core/attributes/rules/value-text.ts';
import type { Sql } from '#database/database.ts';
import type { AttrQuestionariRow, QuestCompilaAllRow, QuestCompilaRow, QuestDomandeRow, QuestionariRow, QuestScelteRow } from '#database/rows.ts';
import { every, oneOf, sql, type Query } from '#database/sql.ts';
import { isLike } from '#database/text-search.ts';
import { lastDownload } from './download.ts';
import { areQuestionsOf } from './former-questions.ts';
import { qst_getTipoDatiAttrPerTipoAttr } from './rules/storage-kind.ts';

/** The questionnaires that the server still offers, by title. */
const offered = (db: Sql, company: number, condition: Query): Promise<QuestionariRow[]> => {
  const ids = lastDownload(company).value?.offered;
  return step('SELQSTCOMPPRA', db.select(sql`
    SELECT * FROM questionari q WHERE ${every([sql`id_ditta = ${company}`, ids && sql`id_questionario IN ${oneOf(ids)}`, condition])} ORDER BY titolo, id_questionario`));
};

const ofWorkflow = sql`SELECT 1 FROM workflow_t_quest w WHERE w.id_questionario = q.id_questionario`;

/** The questionnaires that can be filled in for a case. */
export const qst_getQuestCompilabiliPerPratica = (db: Sql, company: number, id: number): Promise<QuestionariRow[]> =>
  offered(db, company, sql`EXISTS (${ofWorkflow} AND id_workflow_t = (SELECT id_workflow FROM pratiche_t WHERE id_pratica_t = ${id}))`);

/** The questionnaires that belong to no case. */
export const qst_getQuestCompilabiliNoWorkflow = (db: Sql, company: number): Promise<QuestionariRow[]> => offered(db, company, sql`NOT EXISTS (${ofWorkflow})`);

/** A questionnaire in a list: filled in, or one that a case still needs. */
export interface CompilationRow extends Pick<QuestionariRow, 'id_questionario' | 'titolo' | 'vedi_punteggio'>,
  Readonly<Pick<QuestCompilaRow, 'dt_compilazione' | 'note' | 'note_lavorazione' | 'id_comp_mrv'>> {
  readonly id_quest_compila: number | null;
  /** The sum of the scores of its answers. */
  readonly punteggio: number | null;
  readonly nr_allegati: number;
  /** 1 if it can be printed. */
  readonly has_layouts: 0 | 1;
}

/** Whether the company of a questionnaire lets the user see the notes of the work. */
const maySeeWork = sql`EXISTS (SELECT 1 FROM cfg_prop WHERE id_az_mrv = q.id_ditta AND codice = '-AMMQU' AND valore = 'S')`;

/** Whether a questionnaire can be printed, and thus be signed. */
export const canBePrinted = sql`(ifnull(q.layout_testa, '') <> '' AND ifnull(q.layout_corpo, '') <> '' AND ifnull(q.layout_piede, '') <> '')`;

/** The columns of a list. The sums are reckoned only for the rows that are returned. */
const columns = sql`
  q.id_questionario, q.titolo, q.vedi_punteggio, c.id_quest_compila, c.dt_compilazione, c.note, iif(${maySeeWork}, c.note_lavorazione, NULL) AS note_lavorazione, c.id_comp_mrv,
  (SELECT sum(punteggio) FROM quest_compila_r r JOIN quest_scelte s ON s.id_scelta = r.id_scelta WHERE r.id_quest_compila = c.id_quest_compila) AS punteggio,
  (SELECT count(*) FROM quest_compila_all a WHERE a.id_quest_compila = c.id_quest_compila) AS nr_allegati,
  ${canBePrinted} AS has_layouts`;

/** The questionnaires of a case, by title. */
export const qst_getQuestionariPratica = (db: Sql, id: number): Promise<CompilationRow[]> => step('SELQSTPRA', db.select(sql`
  SELECT ${columns} FROM pratica_quest p JOIN questionari q ON q.id_questionario = p.id_questionario LEFT JOIN quest_compila c ON c.id_quest_compila = p.id_quest_compila
  WHERE p.id_pratica = ${id} ORDER BY ifnull(q.titolo, '') = '', q.titolo, c.id_quest_compila`));

/** A page of the questionnaires that were filled in for no case, the latest first. Those that can't be sent with their case, because it is no longer on the device, are here, too. */
export const qst_getQuestionariCompilati = (db: Sql, company: number, offset: number, limit: number): Promise<CompilationRow[]> => step('SELQSTPRACOMP', db.select(sql`
  SELECT ${columns} FROM (
    SELECT c.* FROM quest_compila c
    WHERE id_questionario IN (SELECT id_questionario FROM questionari WHERE id_ditta = ${company}) AND NOT EXISTS (
      SELECT 1 FROM pratica_quest p WHERE p.id_quest_compila = c.id_quest_compila
      AND (c.id_comp_mrv IS NOT NULL OR EXISTS (SELECT 1 FROM pratiche_t t WHERE t.id_pratica_t = p.id_pratica)))
    ORDER BY dt_compilazione DESC, id_quest_compila DESC LIMIT ${limit} OFFSET ${offset}
  ) c JOIN questionari q ON q.id_questionario = c.id_questionario AND q.id_ditta = ${company} ORDER BY c.dt_compilazione DESC, c.id_quest_compila DESC`));

/** A question with its possible answers, in their order. */
export interface QuestionnaireQuestion extends QuestDomandeRow { readonly scelte: readonly QuestScelteRow[] }

/** The questions of a questionnaire, in their order. One that was filled in keeps its own until it is sent. */
export async function qst_getDomandeQuest(db: Sql, questionnaire: number, compilation?: number): Promise<QuestionnaireQuestion[]> {
  const questions = await step('SELQSTDOM', db.select<QuestDomandeRow>(sql`
    SELECT * FROM quest_domande WHERE id_questionario = ${questionnaire} AND ${areQuestionsOf(compilation)} ORDER BY ord_r, abs(id_domanda)`));
  const choices = await step('SELQSTDOM', db.select<QuestScelteRow>(sql`
    SELECT * FROM quest_scelte WHERE id_domanda IN ${oneOf(questions.map(({ id_domanda }) => id_domanda))} ORDER BY ord_scel, abs(id_scelta)`));
  return questions.map((question) => ({ ...question, scelte: choices.filter(({ id_domanda }) => id_domanda === question.id_domanda) })).filter(({ scelte }) => scelte.length > 0);
}

/** The attribute that a questionnaire asks for, with the values of one that was filled in. */
export interface QuestionnaireAttribute { readonly attribute: Attribute & Pick<AttrQuestionariRow, 'codice'>; readonly values: readonly AttributeValue[] }

interface StoredValue { readonly id_cfg_tab: number | null; readonly valore_c: string | null; readonly valore_n: number | null; readonly valore_d: number | null; readonly codice: string | null; readonly descrizione: string | null }

export async function qst_getAttributoQuestionario(db: Sql, { id_attr_cfg, id_ditta }: QuestionariRow, compilation?: number): Promise<QuestionnaireAttribute | undefined> {
  const [found] = await step('SELATTRQ', db.select<AttrQuestionariRow & { hasValues: 0 | 1 }>(sql`
    SELECT *, EXISTS (SELECT 1 FROM cfg_tab t WHERE t.id_ditta = a.id_ditta AND t.id_cfg_tab_def = a.id_cfg_tab_def) AS hasValues
    FROM attr_questionari a WHERE id_attr_cfg = ${id_attr_cfg} AND id_ditta = ${id_ditta}`));
  if (!found) return undefined;
  const { hasValues, ...row } = found;
  const stored = compilation ? await step('SELCOMPATT', db.select<StoredValue>(sql`
    SELECT a.*, codice, descrizione FROM quest_compila_attr a LEFT JOIN cfg_tab t ON t.id_cfg_tab = a.id_cfg_tab AND t.id_ditta = ${id_ditta}
      AND t.id_cfg_tab_def = ${row.id_cfg_tab_def} WHERE id_quest_compila = ${compilation} AND id_attr_cfg = ${id_attr_cfg}`)) : [];
  const values = stored.map((value) => valueOf(value, row.tipo_dato));
  return {
    attribute: { ...row, obbligatorio: canBeEntered(row.tipo_dato) && (row.tipo_dato !== 'A' || hasValues === 1) } as QuestionnaireAttribute['attribute'],
    values: values.map((value) => ({ ...value, descrizione: valueText(row.tipo_dato ?? '', value) })),
  };
}

function valueOf({ id_cfg_tab, codice, descrizione, valore_c, valore_n, valore_d }: StoredValue, dataType: string | null): AttributeValue {
  switch (qst_getTipoDatiAttrPerTipoAttr(dataType)) {
    case 'A': return { id_cfg_tab, codice, descrizione };
    case 'N': return { codice: valore_n };
    case 'D': return { codice: valore_d };
    case 'C': return { codice: valore_c };
  }
}

const PAGE = 50;

/** Finds values for the attribute of a questionnaire. "*" stands for any letters. */
export const qst_getCfgTabQuestionario = (db: Sql, { id_attr_cfg, id_ditta }: QuestionariRow): ValueSearch => async (typed, page) => {
  const wanted = typed.replaceAll('*', '%');
  const pattern = wanted.includes('%') ? wanted : `%${wanted}%`;
  const records = await step('SELATTRQ', db.select<TableValue>(sql`
    SELECT t.*, iif(EXISTS (SELECT 1 FROM cfg_tab c WHERE c.id_cfg_tab_def = t.id_cfg_tab_def AND c.id_padre = t.id_cfg_tab AND c.id_ditta = t.id_ditta), 'S', 'N') AS sn_has_figli
    FROM cfg_tab t WHERE id_ditta = ${id_ditta} AND id_cfg_tab_def = (SELECT id_cfg_tab_def FROM attr_questionari WHERE id_attr_cfg = ${id_attr_cfg} AND id_ditta = ${id_ditta})
    AND (${isLike(sql`codice`, pattern)} OR ${isLike(sql`descrizione`, pattern)}) ORDER BY descrizione, codice, id_cfg_tab LIMIT ${PAGE} OFFSET ${page * PAGE}`));
  return { records, last: records.length < PAGE };
};

/** An attachment with the name of its type. */
export interface CompilationAttachment extends QuestCompilaAllRow { readonly allegato_tipo: string | null }

export const qst_getAllegatiQuestCompila = (db: Sql, compilation: number): Promise<CompilationAttachment[]> => db.select(sql`
  SELECT *, (SELECT descrizione FROM allegato_tipo t WHERE t.id_tipo_allegato = a.id_tipo_allegato AND area_allegato = 'QUEST') AS allegato_tipo FROM quest_compila_all a
  WHERE id_quest_compila = ${compilation} ORDER BY allegato_tipo, id_quest_compila_all`);
