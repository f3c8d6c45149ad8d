// Turns the questionnaires of the server into rows.
import type { AttrQuestionariRow, CfgTabRow, QuestDomandeRow, QuestionariRow, QuestScelteRow } from '#database/rows.ts';

type Sent<T> = { readonly [K in keyof T]?: T[K] | null };

type Renamed = 'id_ditta' | 'layout_testa' | 'layout_corpo' | 'layout_piede' | 'firma';

/** A questionnaire with its questions, and with the workflows of cases that need it. */
export interface QuestionnaireRecord extends Sent<Omit<QuestionariRow, Renamed | 'id_questionario'>> {
  readonly id_questionario: number;
  readonly lay_testa?: string | null;
  readonly lay_corpo?: string | null;
  readonly lay_piede?: string | null;
  readonly tipo_firma?: string | null;
  readonly domand?: readonly QuestionRecord[] | null;
  /** If this is missing, the workflows stay as they were. */
  readonly workflow?: readonly number[] | null;
}

interface QuestionRecord extends Sent<Omit<QuestDomandeRow, 'id_domanda' | 'id_questionario'>> {
  readonly id_domanda: number;
  readonly scelt?: readonly (Sent<Omit<QuestScelteRow, 'id_domanda' | 'id_scelta'>> & Pick<QuestScelteRow, 'id_scelta'>)[] | null;
}

/** An attribute that a questionnaire asks for, with the table of its values. */
export interface AttributeRecord extends Sent<Omit<AttrQuestionariRow, 'id_ditta'>> {
  readonly cfg_tab?: readonly Sent<Omit<CfgTabRow, 'id_ditta' | 'id_cfg_tab_def'>>[] | null;
}

/** The columns that the server sends under the same name. */
const columns = {
  questionnaire: [
    'id_questionario', 'titolo', 'testo', 'titolo_note', 'totale_val', 'id_attr_cfg', 'msg_quest_1', 'msg_quest_2', 'msg_quest_3', 'font_f_quest_1', 'font_f_quest_2',
    'font_f_quest_3', 'colore_quest_1', 'colore_quest_2', 'colore_quest_3', 'font_s_quest_1', 'font_s_quest_2', 'font_s_quest_3', 'num_soglia_1', 'num_soglia_2', 'vedi_punteggio',
  ],
  question: ['id_domanda', 'ord_r', 'punt_risp_migli', 'punt_risp_pegg', 'testo_r'],
  choice: ['id_scelta', 'ord_scel', 'punteggio', 'scelt_colore', 'scelt_testo'],
  attribute: ['id_attr_cfg', 'tipo_relaz', 'codice', 'titolo', 'tipo_dato', 'id_cfg_tab_def', 'segno', 'formato', 'numero_livelli'],
  value: ['id_cfg_tab', 'codice', 'descrizione', 'id_padre', 'data_fine_v'],
} as const;

const picked = (record: object, kind: keyof typeof columns): any =>
  Object.fromEntries(columns[kind].map((column) => [column, (record as Record<string, unknown>)[column] ?? null]));

export const questionnaireRow = (company: number, record: QuestionnaireRecord): QuestionariRow => ({
  ...picked(record, 'questionnaire'), id_ditta: company, layout_testa: record.lay_testa ?? null, layout_corpo: record.lay_corpo ?? null, layout_piede: record.lay_piede ?? null,
  firma: record.tipo_firma ?? null, vedi_qst_note: record.vedi_qst_note ?? 'S', vedi_btn_all: record.vedi_btn_all ?? 'S',
});

export const questionRows = ({ id_questionario, domand }: QuestionnaireRecord): QuestDomandeRow[] =>
  (domand ?? []).map((question) => ({ ...picked(question, 'question'), id_questionario }));

export const choiceRows = ({ domand }: QuestionnaireRecord): QuestScelteRow[] => (domand ?? []).flatMap(({ id_domanda, scelt }) =>
  (scelt ?? []).map((choice) => ({ ...picked(choice, 'choice'), id_domanda, note_obbl: choice.note_obbl ?? 'N' })));

export const attributeRow = (company: number, record: AttributeRecord): AttrQuestionariRow => ({ ...picked(record, 'attribute'), id_ditta: company });

export const valueRows = (company: number, { id_cfg_tab_def, cfg_tab }: AttributeRecord): CfgTabRow[] =>
  (cfg_tab ?? []).map((value) => ({ ...picked(value, 'value'), id_ditta: company, id_cfg_tab_def: id_cfg_tab_def ?? null }));
