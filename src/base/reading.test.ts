import { expect, test } from 'vitest';
import { among, asAmount, asCode, asFlag, asId, asNumber, asText, asValue, jsonOf, listOf, mapOf, needed, parseJson, readOrLeave, recordOf } from './reading.ts';

const article = recordOf({
  id: needed(asCode), name: asText, price: asAmount, since: asNumber, colour: asId, kind: among('A', 'B'), hidden: asFlag,
  sizes: listOf(recordOf({ size: needed(asCode), pieces: asNumber }), 'size'),
  names: jsonOf(mapOf(asText)),
});

const read = (sent: unknown) => {
  const odd: string[] = [];
  const found = readOrLeave(listOf(article, 'id'), sent, (member, example) => odd.push(`${member}: ${example}`));
  return { found, odd };
};

test('whatever type the server chose, a value has its own; what is empty or unknown is missing', () => {
  const tidy = { id: '7', name: ' Bolt ', price: 12.5, since: 1766448000000, colour: '3', kind: 'A', hidden: 'S', sizes: [{ size: '40', pieces: 2 }], names: { en: 'Bolt' } };
  expect(read([{ id: 7, name: ' Bolt ', price: '12.50', since: '1766448000000', colour: 3, kind: 'a ', hidden: 's', sizes: [{ size: ' 40 ', pieces: '2' }], names: '{"en":"Bolt"}' }]))
    .toEqual({ found: [tidy], odd: [] });
  expect(read([{ id: 7, name: '', price: null, since: ' ', colour: '0', kind: '', hidden: null, sizes: '', names: ' ', weight: 3 }])).toEqual({ found: [{ id: '7' }], odd: [] });
  expect(read([{ id: null, errmsg: null }])).toEqual({ found: [], odd: [] });
  expect(read(undefined)).toEqual({ found: undefined, odd: [] });
});

test('0 is no id and no text, but an id can look like it, and a value can be 0', () => {
  const kinds = [asId, asText, asValue].map((kind) => listOf(kind));
  expect(kinds.map((kind) => kind([0, '0', '00', '0E1', 0.5], expect.fail))).toEqual([['00', '0E1', '0.5'], ['0', '00', '0E1', '0.5'], ['0', '0', '00', '0E1', '0.5']]);
});

test('what cannot be read is reported and left out, and the rest is there', () => {
  const { found, odd } = read([
    { name: 'Without id' }, 'nonsense', { id: 1, price: '12,50', since: 'ieri', kind: 'X', name: 'Nut' }, { id: 2, sizes: [{ pieces: 3 }, { size: 'S' }], names: '<html>' },
    { id: 'x'.repeat(300) }, { id: '1 ', price: 3 }, { id: 3, sizes: 'none' },
  ]);
  expect(found).toEqual([{ id: '1', price: 3 }, { id: '2', sizes: [{ size: 'S' }] }, { id: '3' }]);
  expect(odd).toHaveLength(9);
  expect(odd).toContain('price: "12,50" in {"id":1,"price":"12,50","since":"ieri","kind":"X","name":"Nut"}');
  expect(odd).toContain('id: {"name":"Without id"}');
});

test('of records with the same ids only the last one counts; an id in one member is not the same as in another, and 0 is none', () => {
  const document = recordOf({ server: asNumber, erp: asNumber, name: asText });
  const sent = [{ server: 12, name: 'old' }, { erp: 12 }, { server: 12 }, { server: 0, erp: 0, name: 'a' }, { server: 0, erp: 0, name: 'b' }];
  expect(readOrLeave(listOf(document, 'server', 'erp'), sent, expect.fail)).toEqual([{ server: 12 }, ...sent.filter(({ server }) => !server)]);
});

test('JSON can be read although its texts contain line breaks and tabs, but not if a part of it is missing', () => {
  const sent = '{\r\n\t"note": "C:\\\\",\n\t"more": "\\"a\\"\r\n\tb\\n\0"\n}';
  expect(parseJson(sent)).toEqual({ note: 'C:\\', more: '"a"\r\n\tb\n\0' });
  expect(() => parseJson(sent.slice(0, -1))).toThrow(SyntaxError);
});
