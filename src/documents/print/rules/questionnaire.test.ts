import { expect, test } from 'vitest';
import type { QuestCompilaRow, QuestionariRow } from '#database/rows.ts';
import { questionnairePage, type FilledIn } from './questionnaire.ts';

const filledIn = (layouts: Partial<QuestionariRow>, more: Partial<FilledIn> = {}) => questionnairePage({
  questionnaire: layouts as QuestionariRow, introduction: { markup: 'For <b>all</b>' },
  compilation: { dt_compilazione: new Date(2026, 0, 5, 9, 7).getTime(), dt_lavorazione: new Date(2026, 0, 4).getTime(), note: 'Done' } as QuestCompilaRow,
  subject: { code: 'C1', name: 'Rossi & C.', indirizzo: '', localita: '', cap: '', provincia: '', nazione: '' },
  answers: [
    { question: { markup: '<i>Clean?</i>' }, answer: 'Yes', score: 0, note: null, note_obbl: 'N' },
    { question: { markup: 'Safe?' }, answer: 'No <1', score: null, note: 'Stairs, 2. floor', note_obbl: 'S' },
    { question: { markup: 'Pressure?' }, answer: 'Bar', score: null, note: '12.7', note_obbl: 'C' },
  ],
  equipment: { markup: '<td>Boiler</td>' }, user: 'Anna Bianchi', ...more,
});

test('the layouts of a questionnaire are filled with its answers', () => {
  expect(filledIn({
    layout_testa: '($ragioneSociale$) ($questTesto$) ($dataCompilazione$) ($oraCompilazione$) ($dataLavorazione$) ($tabellaImpianto$)',
    layout_corpo: '<table><tbody>[($rispDomanda$) ($rispRisposta$) ($rispPunteggio$) ($rispNote$)]</tbody></table>($nome_cognome_utente$)',
    layout_piede: '($questCompNote$)',
  })).toEqual({
    header: 'Rossi &amp; C. For <b>all</b> 05/01/2026 09:07 04/01/2026 <td>Boiler</td>',
    html: '<table><tbody>[<i>Clean?</i> Yes 0 ][Safe? No &lt;1  Stairs, 2. floor][Pressure? Bar  12,7]</tbody></table>Anna Bianchi',
    footer: 'Done',
  });
});

test('the values of the attribute stand one after the other', () => {
  const attribute = (isNumber: boolean, ...values: string[]) => ({ attribute: { codice: 'A', titolo: 'Floor', isNumber, values } });
  const layout = { layout_piede: '[($attributi$)]' };
  expect(filledIn(layout, attribute(false, 'First', 'Second')).footer).toBe('[ First Second]');
  expect(filledIn(layout, attribute(true, '1', '2')).footer).toBe('[  1  2]');
  expect(filledIn(layout).footer).toBe('[]');
});
