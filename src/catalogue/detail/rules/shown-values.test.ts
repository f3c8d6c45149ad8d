import { expect, test } from 'vitest';
import type { AttributiRow } from '#database/rows.ts';
import { classList } from '../../record.ts';
import { inLines, shownValues } from './shown-values.ts';

const value = (cod_cls: string, fields: Partial<AttributiRow>): AttributiRow =>
  ({ cod_cls, des_cls: `Class ${cod_cls}`, tipo_cnd: 'V', codice: '1', descrizione: null, descrizione_n: null, descrizione_d: null, id_classif: null, ...fields }) as AttributiRow;

const values = [
  value('USE', { descrizione: 'Workshop', id_classif: '71' }), value('USE', { descrizione: 'Garden', codice: ' 2 ', id_classif: '72' }),
  value('KG', { tipo_cnd: 'N', descrizione_n: 2.5 as never }), value('NEW', { tipo_cnd: 'D', descrizione_d: new Date(2024, 2, 5).getTime() }),
  value('OLD', { tipo_cnd: 'D', descrizione_d: 0 }),
];

/** The lines that a catalogue shows to which the server has sent these definitions. */
const lines = (sent: readonly object[]): string[] => inLines(shownValues(classList(sent, () => {})!, values))
  .map((line) => `${line[0]!.title}: ${line.map(({ text, codice, isPicture, markup, icon }) => markup || icon || (isPicture ? `picture ${codice}` : text)).join(', ')}`);

test.each<[string, object[], string[]]>([
  ['values in the order of the catalogue', [{ cdt: 'NEW', ord: 10 }, { cdt: 'KG', ord: 9, dlt: 'Weight' }], ['Weight: 2,5', 'Class NEW: 05/03/2024']],
  ['the values of a class in one line', [{ cdt: 'USE' }], ['Class USE: Workshop, Garden']],
  ['all values of a class if no condition is set', [{ cdt: 'USE', idcls: 0, valn: 0, vald: 0 }], ['Class USE: Workshop, Garden']],
  ['no day where the server has sent 0 for it', [{ cdt: 'OLD' }], ['Class OLD: ']],
  ['pictures', [{ cdt: 'USE', img: 'S' }], ['Class USE: picture 1, picture 2']],
  ['markup for a value with this id', [{ cdt: 'USE', idcls: '72', htm: '<b>Green</b>', img: 'S' }], ['Class USE: <b>Green</b>']],
  ['an icon for a number', [{ cdt: 'KG', valn: 2.5, ico: 'light.png' }], ['Class KG: light.png']],
  ['the value itself if the catalogue has nothing in its place', [{ cdt: 'USE', valc: 'Garden' }], ['Class USE: Garden']],
  ['nothing of a value that is another one', [{ cdt: 'USE', valc: 'Kitchen', htm: 'x' }, { cdt: 'KG', valn: 3, htm: 'x' }, { cdt: 'ELSE' }], []],
])('the details show %s', (_, definitions, expected) => {
  expect(lines(definitions)).toEqual(expected);
});
