import { expect, test } from 'vitest';
import type { QuestCompilaAttrRow, QuestCompilaRow, QuestionariRow } from '#database/rows.ts';
import { questionnairePage, type Attribute, type FilledIn } from './questionnaire.ts';

const value = (of: Partial<QuestCompilaAttrRow & { descrizione: string }>) => of as Attribute['values'][number];

const filledIn = (layouts: Partial<QuestionariRow>, more: Partial<FilledIn> = {}) => questionnairePage({
  questionnaire: layouts as QuestionariRow,
  compilation: { dt_compilazione: new Date(2026, 0, 5, 9, 7).getTime(), note: 'Done' } as QuestCompilaRow,
  subject: { code: 'C1', name: 'Rossi & C.', indirizzo: '', localita: '', cap: '', provincia: '', nazione: '' },
  answers: [{ question: 'Clean?', answer: 'Yes', score: 0, note: null }, { question: 'Safe?', answer: 'No', score: null, note: 'Stairs' }],
  equipment: { markup: '<td>Boiler</td>' }, user: 'Anna Bianchi', ...more,
});

test('the layouts of a questionnaire are filled with its answers', () => {
  expect(filledIn({
    layout_testa: '($ragioneSociale$) ($dataCompilazione$) ($oraCompilazione$) ($tabellaImpianto$)',
    layout_corpo: '<table><tbody>[($rispDomanda$) ($rispRisposta$) ($rispPunteggio$) ($rispNote$)]</tbody></table>($nome_cognome_utente$)',
    layout_piede: '($questCompNote$)',
  })).toEqual({
    header: 'Rossi &amp; C. 05/01/2026 09:07 <td>Boiler</td>',
    html: '<table><tbody>[Clean? Yes 0 ][Safe? No  Stairs]</tbody></table>Anna Bianchi',
    footer: 'Done',
  });
});

test('the values of the attribute stand one after the other', () => {
  const attribute = (kind: Attribute['kind'], ...values: Attribute['values']) => ({ attribute: { codice: 'A', titolo: 'Floor', kind, values } });
  const layout = { layout_piede: '[($attributi$)]' };
  expect(filledIn(layout, attribute('A', value({ descrizione: 'First' }), value({ descrizione: 'Second' }))).footer).toBe('[ First Second]');
  expect(filledIn(layout, attribute('N', value({ valore_n: 1 }), value({ valore_n: 2 }))).footer).toBe('[  1  2]');
  expect(filledIn(layout).footer).toBe('[]');
});
