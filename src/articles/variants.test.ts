import { expect, test } from 'vitest';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idArt_estraiColore, idArt_estraiTaglia, writeSizes } from './variants.ts';

test.each([
  ['its id, even if its code is another size', { idt: '12', ctg: '41' }, '12'],
  ['its code, which two sizes have: the first one counts', { ctg: '41' }, '11'],
  ['its position as a barcode has it', { pos: '09' }, '11'],
  ['an unknown id', { idt: '99', ctg: '41' }, undefined],
  ['nothing', { idt: null, ctg: '', pos: null }, undefined],
])('a size is found by %s', async (_, known, expected) => {
  await writeSizes(1, 'SHOE', [{ idt: '12', ctg: '42', pos: '10' }, { idt: '13', ctg: '41', pos: '11' }, { idt: '11', ctg: '41', pos: '9' }]);
  expect((await idArt_estraiTaglia(1, 'SHOE', known))?.idt).toBe(expected);
  expect(await idArt_estraiTaglia(2, 'SHOE', known)).toBeUndefined();
});

test('a colour is found by its id or, if that is not known, by its code', async () => {
  const db = await memoryDatabase();
  await insert(db, 'colori', [{ id_colore: '5', id_az_mrv: 2, cod_colore: 'RED' }, { id_colore: '7', id_az_mrv: 1, cod_colore: 'RED', des_colore: 'Red' }]);
  const red = { id_colore: '7', cod_colore: 'RED', des_colore: 'Red' };
  expect(await idArt_estraiColore(db, 1, { id_colore: '7' })).toEqual(red);
  expect(await idArt_estraiColore(db, 1, { cod_colore: 'RED' })).toEqual(red);
  expect(await idArt_estraiColore(db, 1, { id_colore: '5', cod_colore: 'RED' })).toBeUndefined();
  expect(await idArt_estraiColore(db, 1, {})).toBeUndefined();
});
