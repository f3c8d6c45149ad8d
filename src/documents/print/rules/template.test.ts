import { expect, test } from 'vitest';
import { filled, rowTemplate } from './template.ts';

test('values are text, wherever they come from, and are not searched for places', () => {
  const values = { name: '<b>Rossi & C.</b> "$&" ($firma$) ($price$)', price: 0, note: null, table: { markup: '<td>1</td>' } };
  expect(filled('($name$)', values)).toBe('&lt;b&gt;Rossi &amp; C.&lt;/b&gt; &quot;$&amp;&quot; ($firma$) ($price$)');
  expect(filled('($price$)|($note$)|($table$)|($other$)', values)).toBe('0||<td>1</td>|($other$)');
  expect(filled('($note$)', { note: '2 red\r\n3 blue' })).toBe('2 red<br>3 blue'); // as it was typed
  expect(filled('<td>($firma$)</td>', values)).toBe('<td><span data-signature>($firma$)</span></td>');
});

test.each([
  ['<table><thead>H</thead><tbody><tr></tr></tbody></table>', ['<table><thead>H</thead><tbody>', '<tr></tr>', '</tbody></table>']],
  ['<TBODY class="a">\n<table><tbody>x</tbody></table>\n</TBODY>', ['<TBODY class="a">', '\n<table><tbody>x</tbody></table>\n', '</TBODY>']],
  ['<p>no table</p>', undefined],
])('%s has a template for its rows', (body, expected) => {
  const found = rowTemplate(body);
  expect(found && [found.before, found.row, found.after]).toEqual(expected);
});
