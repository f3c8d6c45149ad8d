// A questionnaire while it is filled in.
import { colourOf } from '#base/colour.ts';
import type { TextKey } from '#base/texts.ts';
import type { QuestionariRow, QuestScelteRow } from '#database/rows.ts';

export interface Answer { readonly choice?: number; readonly note: string }
/** The answers by the ids of their questions. */
export type Answers = Readonly<Record<number, Answer>>;

interface Question { readonly id_domanda: number; readonly scelte: readonly QuestScelteRow[] }

export const chosenOf = ({ id_domanda, scelte }: Question, answers: Answers): QuestScelteRow | undefined =>
  scelte.find(({ id_scelta }) => id_scelta === answers[id_domanda]?.choice);

/** Whether the chosen answer needs a note: a text (S) or a number (C). */
export const neededNote = (choice?: QuestScelteRow): 'S' | 'C' | undefined => (choice?.note_obbl === 'S' || choice?.note_obbl === 'C' ? choice.note_obbl : undefined);

/** A number as it is stored. The keyboards of some languages have only a comma. */
export const noteNumber = (note: string): string => note.trim().replace(',', '.');

/** What is wrong with an answer. */
export function problemOf(question: Question, answers: Answers): TextKey | undefined {
  const choice = chosenOf(question, answers);
  if (!choice) return 'mob.Qst_RispATutteDom';
  const [needed, note] = [neededNote(choice), answers[question.id_domanda]!.note];
  if (needed && !note.trim()) return 'mob.Qst_NotaObblMancante';
  return needed === 'C' && Number.isNaN(Number(noteNumber(note))) ? 'mob.Qst_NotaNonValidaNum' : undefined;
}

export const scoreOf = (questions: readonly Question[], answers: Answers): number =>
  questions.reduce((sum, question) => sum + (chosenOf(question, answers)?.punteggio ?? 0), 0);

/** Whether a questionnaire can be printed. */
export const hasLayouts = ({ layout_testa, layout_corpo, layout_piede }: QuestionariRow): boolean => Boolean(layout_testa && layout_corpo && layout_piede);

/** The number of the message that ends a questionnaire: for a low, middle or high score. */
function closingNumber({ num_soglia_1, num_soglia_2 }: Pick<QuestionariRow, 'num_soglia_1' | 'num_soglia_2'>, score: number): 1 | 2 | 3 | undefined {
  const [first, second] = num_soglia_1 ? [num_soglia_1, num_soglia_2] : [num_soglia_2, null];
  if (!first) return undefined;
  return score < first ? 1 : second && score < second ? 2 : 3;
}

export interface Closing { readonly message: string; readonly font: string | null; readonly colour: string | null; readonly size: string | null }

/** The message that ends a questionnaire, with its look. */
export function closingOf(questionnaire: QuestionariRow, score: number): Closing | undefined {
  const number = closingNumber(questionnaire, score);
  const message = number && questionnaire[`msg_quest_${number}`];
  if (!message) return undefined;
  const [font, colour, size] = [questionnaire[`font_f_quest_${number}`], questionnaire[`colore_quest_${number}`], questionnaire[`font_s_quest_${number}`]];
  const safe = (value: string | null, form: RegExp): string | null => (value && form.test(value) ? value : null);
  return { message, font: safe(font, /^[\w ,'"-]+$/), colour: colourOf(colour), size: safe(size, /^[1-9]\d?$/) };
}

/** A name that no other file has: "photo_1.jpg" beside "photo.jpg". Some devices don't distinguish capital letters. */
export function freeName(name: string, others: readonly string[]): string {
  const taken = new Set(others.map((other) => other.trim().toLowerCase()));
  const end = name.includes('.') ? name.lastIndexOf('.') : name.length;
  let free = name;
  for (let n = 1; taken.has(free.trim().toLowerCase()); n++) free = `${name.slice(0, end)}_${n}${name.slice(end)}`;
  return free;
}
