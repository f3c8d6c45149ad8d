import { expect, test } from 'vitest';
import type { QuestionariRow, QuestScelteRow } from '#database/rows.ts';
import { closingOf, freeName, problemOf, scoreOf, type Answer } from './compilation.ts';
import { qst_getTipoDatiAttrPerTipoAttr } from './storage-kind.ts';

const choice = (id_scelta: number, note_obbl: string, punteggio: number | null = null) => ({ id_scelta, note_obbl, punteggio }) as QuestScelteRow;
const question = { id_domanda: 5, scelte: [choice(1, 'N', 10), choice(2, 'S'), choice(3, 'C', 7)] };

test.each<[Answer, string | undefined]>([
  [{ note: 'x' }, 'mob.Qst_RispATutteDom'],
  [{ choice: 1, note: '' }, undefined],
  [{ choice: 2, note: ' ' }, 'mob.Qst_NotaObblMancante'],
  [{ choice: 2, note: 'worn' }, undefined],
  [{ choice: 3, note: '12,5' }, undefined],
  [{ choice: 3, note: '12.5' }, undefined],
  [{ choice: 3, note: '12 mm' }, 'mob.Qst_NotaNonValidaNum'],
])('the answer %o is refused with %s', (answer, problem) => expect(problemOf(question, { 5: answer })).toBe(problem));

test.each([
  [40, 70, [39, 40, 69, 70], [1, 2, 2, 3]],
  [null, 50, [49, 50], [1, 3]],
  [0, 0, [10], [undefined]],
  [30, 0, [29, 30], [1, 3]],
])('with the limits %s and %s the scores %o lead to the messages %o', (num_soglia_1, num_soglia_2, scores, messages) => {
  const questionnaire = { num_soglia_1, num_soglia_2, msg_quest_1: '1', msg_quest_2: '2', msg_quest_3: '3', colore_quest_1: 'red;x', font_s_quest_1: '20', font_s_quest_3: '0' } as QuestionariRow;
  expect(scores.map((score) => closingOf(questionnaire, score)?.message)).toEqual(messages.map((message) => message && String(message)));
  expect(closingOf(questionnaire, -1)).toEqual(messages[0] && { message: '1', font: null, colour: null, size: '20' });
  expect(closingOf(questionnaire, 100)).toEqual(messages[0] && { message: '3', font: null, colour: null, size: null });
});

test('an answer without a score counts as 0', () => {
  expect(scoreOf([question, { ...question, id_domanda: 6 }], { 5: { choice: 3, note: '' }, 6: { choice: 2, note: '' } })).toBe(7);
});

test('two files never get the same name', () => {
  expect([freeName('foto.jpg', []), freeName('Foto.jpg', ['foto.JPG', 'foto_1.jpg']), freeName('scan', ['scan'])]).toEqual(['foto.jpg', 'Foto_2.jpg', 'scan_1']);
});

test('values are stored by the kind of their attribute', () => {
  expect(['M', 'H', 'A', 'B', '', undefined].map(qst_getTipoDatiAttrPerTipoAttr)).toEqual(['N', 'D', 'A', 'C', 'C', 'C']);
});
