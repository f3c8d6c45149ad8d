// The questionnaires of the server, and the rows that store them.
import { among, asCode, asFlag, asNumber, asText, asValue, listOf, needed, only, recordOf, type Read } from '#base/reading.ts';
import type { NewRow } from '#database/insert.ts';

const choiceRecord = recordOf({
  id_scelta: needed(asNumber),
  ord_scel: asNumber,
  punteggio: asNumber,
  scelt_colore: asCode,
  scelt_testo: asValue,
  /** Whether it needs a note: none (N), a text (S) or a number (C). */
  note_obbl: among('N', 'S', 'C'),
});

const questionColumns = { id_domanda: needed(asNumber), ord_r: asNumber, punt_risp_migli: asNumber, punt_risp_pegg: asNumber, testo_r: asText };
const questionRecord = recordOf({ ...questionColumns, scelt: listOf(choiceRecord, 'id_scelta') });

const questionnaireColumns = {
  id_questionario: needed(asNumber),
  titolo: asText,
  testo: asText,
  titolo_note: asText,
  totale_val: asText,
  id_attr_cfg: asNumber,
  /** The messages for a low, middle and high score, each with its look, and the scores between them. */
  msg_quest_1: asText,
  msg_quest_2: asText,
  msg_quest_3: asText,
  font_f_quest_1: asText,
  font_f_quest_2: asText,
  font_f_quest_3: asText,
  colore_quest_1: asCode,
  colore_quest_2: asCode,
  colore_quest_3: asCode,
  font_s_quest_1: asCode,
  font_s_quest_2: asCode,
  font_s_quest_3: asCode,
  num_soglia_1: asNumber,
  num_soglia_2: asNumber,
  vedi_punteggio: asFlag,
};

/** A questionnaire with its questions, and with the workflows of cases that need it. */
const questionnaireRecord = recordOf({
  ...questionnaireColumns,
  vedi_qst_note: asFlag,
  vedi_btn_all: asFlag,
  lay_testa: asText,
  lay_corpo: asText,
  lay_piede: asText,
  tipo_firma: asCode,
  domand: listOf(questionRecord, 'id_domanda'),
  /** If this is missing, the workflows stay as they were. */
  workflow: listOf(asNumber),
});
export const questionnaireRecords = listOf(questionnaireRecord, 'id_questionario');
export type QuestionnaireRecord = Read<typeof questionnaireRecord>;

const attributeColumns = {
  id_attr_cfg: needed(asNumber),
  /** "N" if it can have several values. */
  tipo_relaz: asCode,
  codice: asCode,
  titolo: asText,
  tipo_dato: asCode,
  id_cfg_tab_def: asCode,
  segno: asCode,
  formato: asCode,
  numero_livelli: asNumber,
};

/** An attribute that a questionnaire asks for, with the table of its values. */
const attributeRecord = recordOf({
  ...attributeColumns,
  cfg_tab: listOf(recordOf({ id_cfg_tab: needed(asNumber), codice: asCode, descrizione: asValue, id_padre: asNumber, data_fine_v: asNumber }), 'id_cfg_tab'),
});
export const attributeRecords = listOf(attributeRecord, 'id_attr_cfg');
export type AttributeRecord = Read<typeof attributeRecord>;

export const questionnaireRow = (id_ditta: number, record: QuestionnaireRecord): NewRow<'questionari'> => ({
  ...only(record, questionnaireColumns), id_ditta, layout_testa: record.lay_testa, layout_corpo: record.lay_corpo, layout_piede: record.lay_piede, firma: record.tipo_firma,
  vedi_qst_note: record.vedi_qst_note ?? 'S', vedi_btn_all: record.vedi_btn_all ?? 'S',
});

export const questionRows = ({ id_questionario, domand = [] }: QuestionnaireRecord): NewRow<'quest_domande'>[] =>
  domand.map((question) => ({ ...only(question, questionColumns), id_questionario }));

export const choiceRows = ({ domand = [] }: QuestionnaireRecord): NewRow<'quest_scelte'>[] =>
  domand.flatMap(({ id_domanda, scelt = [] }) => scelt.map((choice) => ({ ...choice, id_domanda, note_obbl: choice.note_obbl ?? 'N' })));

export const attributeRow = (id_ditta: number, record: AttributeRecord): NewRow<'attr_questionari'> => ({ ...only(record, attributeColumns), id_ditta });

export const valueRows = (id_ditta: number, { id_cfg_tab_def, cfg_tab = [] }: AttributeRecord): NewRow<'cfg_tab'>[] =>
  cfg_tab.map((value) => ({ ...value, id_ditta, id_cfg_tab_def }));
