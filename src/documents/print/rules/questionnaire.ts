// What the print of a filled-in questionnaire says.
import { dateText, minutesOf, timeText } from '#base/dates.ts';
import type { QuestCompilaRow, QuestionariRow, QuestScelteRow } from '#database/rows.ts';
import { filled, rowTemplate, type Markup, type Values } from './template.ts';

export interface FilledIn {
  readonly questionnaire: QuestionariRow;
  /** The text above its questions. */
  readonly introduction: Markup;
  readonly compilation: QuestCompilaRow;
  /** The customer that it is about, or else the company. */
  readonly subject: Readonly<Record<'code' | 'name' | 'indirizzo' | 'localita' | 'cap' | 'provincia' | 'nazione', string | null>>;
  readonly answers: readonly Answer[];
  readonly attribute?: Attribute | undefined;
  /** The table of the installations that its case is about. */
  readonly equipment: Markup;
  /** Who has filled it in. */
  readonly user: string;
}

interface Answer extends Pick<QuestScelteRow, 'note_obbl'> {
  readonly question: Markup;
  readonly answer: string | null;
  readonly score: number | null;
  readonly note: string | null;
}

export interface Attribute {
  readonly codice: string | null;
  readonly titolo: string | null;
  readonly isNumber: boolean;
  /** Its values as they are shown. */
  readonly values: readonly string[];
}

const attributeText = ({ titolo, isNumber, values }: Attribute): string => (titolo ? values.map((value) => `${isNumber ? '  ' : ' '}${value}`).join('') : '');

/** The parts of the page. The first and the last are repeated on each page. */
export interface Parts { readonly header: string; readonly html: string; readonly footer: string }

/** Fills the layouts of a questionnaire. Without a table for the answers there are none. */
export function questionnairePage({ questionnaire, introduction, compilation, subject, answers, attribute, equipment, user }: FilledIn): Parts {
  const { layout_testa, layout_corpo, layout_piede, titolo, titolo_note, totale_val } = questionnaire;
  const { dt_compilazione, note, dt_lavorazione, note_lavorazione } = compilation;
  const common: Values = {
    nome_cognome_utente: user, attributi: attribute ? attributeText(attribute) : '', questCompNote: note, dataCompilazione: dt_compilazione && dateText(dt_compilazione),
  };
  const head: Values = {
    ...common, questTesto: introduction, questTitolo: titolo, questTitoloNote: titolo_note, questTotaleVal: totale_val,
    codiceSoggetto: subject.code, ragioneSociale: subject.name, indirizzo: subject.indirizzo, localita: subject.localita, cap: subject.cap, provincia: subject.provincia,
    nazione: subject.nazione, oraCompilazione: dt_compilazione && timeText(minutesOf(dt_compilazione)), dataLavorazione: dt_lavorazione && dateText(dt_lavorazione), noteLavorazione: note_lavorazione,
    codiceAttributo: attribute?.codice, descrizioneAttributo: attribute?.titolo, tabellaImpianto: equipment, nomeCompilatore: user,
  };
  const body = rowTemplate(layout_corpo ?? '');
  const rows = answers.map(({ question, answer, score, note, note_obbl }) => filled(body?.row ?? '', {
    nome_cognome_utente: user, rispDomanda: question, rispRisposta: answer, rispPunteggio: score, rispPunteggioRisposteMigliori: '',
    rispNote: note_obbl === 'C' ? note?.replace('.', ',') : note, // a number is stored with a point
  }));
  const around = { nome_cognome_utente: user };
  return {
    header: filled(layout_testa ?? '', head),
    html: body ? filled(body.before, around) + rows.join('') + filled(body.after, around) : filled(layout_corpo ?? '', around),
    footer: filled(layout_piede ?? '', common),
  };
}
