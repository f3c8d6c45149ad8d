// The questionnaires of the demo companies, which share an attribute, a table of values and a type of attachments.
import { workflowOf } from '../cases/workflow.ts';

const [green, yellow, red] = ['#2e9e5b', '#e5b300', '#d03a3a'];

/** A possible answer: its text, its score, its colour, and whether it needs a note (S) or a number (C). */
type Answer = readonly [text: string, score: number, colour?: string, note?: 'S' | 'C'];
const yesNo: readonly Answer[] = [['Sì', 10, green], ['No', 0, red, 'S']];

interface Questionnaire { readonly id: number; readonly titolo: string; readonly questions: readonly (readonly [text: string, answers: readonly Answer[]])[]; readonly [field: string]: unknown }

const lift: Questionnaire['questions'] = [
  ['Il locale macchina è pulito e chiuso a chiave?', yesNo],
  ['Stato delle funi di trazione', [['Buono', 20, green], ['Usura entro i limiti', 10, yellow], ['Da sostituire subito', 0, red]]],
  ['Diametro misurato della fune più consumata', [['Misurato', 10, undefined, 'C'], ['Non misurabile', 0]]],
  ['Il citofono di emergenza in cabina risponde entro 30 secondi, anche senza tensione di rete?', yesNo],
  ['Quante fermate sono state provate?', [['Nessuna', 0, red], ['Alcune', 5, yellow], ['Tutte', 20, green]]],
];
const parts = ['la cabina', 'le porte di piano', 'il quadro di manovra', 'la fossa', 'il vano corsa', 'le guide'];
const checks = ['Pulizia', 'Fissaggi', 'Usura', 'Illuminazione', 'Segnaletica'];
const everything: Questionnaire['questions'] = parts.flatMap((part) => checks.map((check) => [`${check}: ${part}`, yesNo] as const));

const layouts = {
  lay_testa: '<h2>($questTitolo$)</h2><p>($ragioneSociale$), ($localita$) &middot; ($dataCompilazione$) ($oraCompilazione$)</p>',
  lay_corpo: '<table style="width: 100%"><tbody><tr><td><b>($rispDomanda$)</b></td><td>($rispRisposta$) ($rispNote$)</td></tr></tbody></table>',
  lay_piede: '<p>Firma del cliente</p><div style="width: 200px; height: 60px">($firma$)</div>',
};
const closing = {
  num_soglia_1: 30, num_soglia_2: 50, msg_quest_1: '<b>Impianto da fermare.</b> Avvisare subito il responsabile.', msg_quest_2: 'Impianto da rivedere entro un mese.', msg_quest_3: 'Impianto a posto.',
  colore_quest_1: red, font_s_quest_1: '20', colore_quest_3: green,
};

const all = (workflow: number): Questionnaire[] => [
  { id: 1, titolo: 'Verifica semestrale ascensori e montacarichi', testo: 'Da compilare in presenza del manutentore, per ogni impianto.', questions: lift, id_attr_cfg: 81, titolo_note: 'Osservazioni del cliente', vedi_punteggio: 'S', ...closing },
  { id: 2, titolo: 'Controllo completo', questions: everything, workflow: [workflow] },
  { id: 3, titolo: 'Consegna chiavi', questions: [['Le chiavi sono state consegnate?', yesNo]], workflow: [workflow], vedi_qst_note: 'N' },
  { id: 4, titolo: 'Nota libera', questions: [], titolo_note: 'Testo' },
  { id: 5, titolo: 'Rapporto firmato sul dispositivo', questions: everything, tipo_firma: 'C', ...layouts },
  { id: 6, titolo: "Rapporto firmato in un'altra app", questions: lift.slice(0, 2), tipo_firma: 'L', ...layouts },
  { id: 7, titolo: 'Rapporto con firma grafometrica', questions: lift.slice(0, 2), tipo_firma: 'G', ...layouts },
];

/** Is offered only once: later downloads no longer have it. */
const withdrawn: Questionnaire = { id: 8, titolo: "Indagine d'autunno", questions: [['Conosce il nostro numero di emergenza?', yesNo]] };

/** The questionnaires that the cases of a company need. */
export const neededIn = (company: number): number[] => [2, 3].map((id) => company * 1000 + id);

/** The questionnaires of a company, as they are downloaded. */
export const questionnairesOf = (company: number, isFirst: boolean): object[] => [...all(workflowOf(company).id_wf_t), ...isFirst ? [withdrawn] : []].map(({ id, questions, ...fields }) => {
  const id_questionario = company * 1000 + id;
  return {
    id_questionario, id_attr_cfg: 0, ...fields, domand: questions.map(([testo_r, answers], q) => {
      const id_domanda = id_questionario * 100 + q;
      return {
        id_domanda, ord_r: q + 1, testo_r, scelt: answers.map(([scelt_testo, punteggio, scelt_colore, note_obbl], a) =>
          ({ id_scelta: id_domanda * 10 + a, ord_scel: a + 1, scelt_testo, punteggio, scelt_colore, note_obbl })),
      };
    }),
  };
});

const installations = [['Padiglione D, ala ovest', 'Scala A', 'Scala B'], ['Ingresso', 'Magazzino']].map((names, i) =>
  names.map((descrizione, n) => ({ id_cfg_tab: 810 + 10 * i + n, codice: `IMP${n + 1}`, descrizione, id_padre: 0 })));

/** Both companies have this attribute and its table, with other values. */
export const attributesOf = (company: number): object[] =>
  [{ id_attr_cfg: 81, tipo_relaz: 'N', codice: 'IMP', titolo: 'Impianto', tipo_dato: 'A', id_cfg_tab_def: 'IMPQ', cfg_tab: installations[company - 1] ?? [] }];

const type = (id_tipo_all: number, desc: string, more: object = {}) => ({ id_tipo_all, desc, dimmax: 5000, esten: '', ...more });

/** Cases have other types with the same ids. */
export const typesOf = (company: number): object[] =>
  [type(1, 'Foto', { esten: 'jpg,jpeg,png', ottimizza_img: 'S' }), ...company === 1 ? [type(2, 'Verbali firmati', { esten: 'pdf' })] : [type(3, 'Altro')]];
