import { beforeEach, expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { ArtAltRow, CfgBcodeRow } from '#database/rows.ts';
import { articleWith } from './find.ts';

let db: Sql;

/** Three articles with the codes A1 to A3, and a fourth that no screen shows. */
beforeEach(async () => {
  db = await memoryDatabase();
  await insert(db, 'articoli', ['1', '2', '3', '4'].map((id) => ({
    id_articolo: id, id_az_mrv: 1, cod_art: `A${id}`, descr_art: '', um_v: 'PZ', visibile_sn: id === '4' ? 'N' : 'S', cod_tp_taglia: id === '1' ? 'SHOE' : '',
  })));
});

const code = (id_articolo: string, tipo: string, cod_alternativo: string, more: Partial<ArtAltRow> = {}) => ({ id_articolo, id_az_mrv: 1, tipo, cod_alternativo, ...more });
const use = (BCODE: 'S' | 'N'): void => { company.value = { ...company.value, id: 1, settings: { BCODE } }; };

test.each<[string, ReturnType<typeof code>[], string | undefined]>([
  ['the code of another customer', [code('1', 'U', 'X', { id_soggetto: '8' })], undefined],
  ['the code of another company', [code('1', 'U', 'X', { id_az_mrv: 2 })], undefined],
  ['that of an article that nobody sees', [code('4', 'U', 'X')], undefined],
  ['of several types', [code('1', 'E', 'X'), code('2', 'S', 'X'), code('3', 'I', 'X')], '2'],
  ['of a type without a rank, which comes first', [code('1', 'U', 'X'), code('2', 'G', 'X')], '2'],
  ['an older code of the same type, which may be withdrawn', [code('1', 'U', 'X'), code('3', 'U', 'X'), code('2', 'U', 'X')], '2'],
  ['a code of the customer and a general one', [code('1', 'U', 'X'), code('2', 'U', 'X', { id_soggetto: '7' })], '2'],
])('a barcode can be %s', async (_, codes, expected) => {
  use('N');
  await insert(db, 'art_alt', codes);
  expect((await articleWith(db, { code: 'X', customer: '7' }))?.article.id_articolo).toBe(expected);
});

const layout = (n_priorita: number, lungh: number, more: Partial<CfgBcodeRow> = {}) => ({ id_az_mrv: 1, n_priorita, lungh, ...more });
const code3 = { alter_in: 1, alter_fi: 3 };

test.each<[string, ReturnType<typeof layout>[], string, object | undefined]>([
  ['none has this length', [layout(1, 9, code3)], '123', undefined],
  ['the article, its size and a quantity', [layout(1, 7, { ...code3, n_tag_in: 4, n_tag_fi: 5, qta_in: 6, qta_fi: 9 })], '1230712', { id: '1', n_tag: '07', qta: '12' }],
  ['the first one finds no article', [layout(2, 6, code3), layout(1, 6, { alter_in: 4, alter_fi: 6 })], '123999', { id: '1' }],
  ['two have the same priority', [layout(1, 7, { ...code3, s_cfg_bcode: 9 }), layout(1, 7, { alter_in: 4, alter_fi: 7, s_cfg_bcode: 8 })], '123COAT', { id: '2' }],
  ['the article has another size type', [layout(1, 7, { ...code3, t_tag_in: 4, t_tag_fi: 7 }), layout(2, 0, { alter_in: 4, alter_fi: 7 })], '123COAT', { id: '2' }],
  ['the whole code is that of an article', [layout(999, 0, { txt_parametri: 'A' })], 'A3', { id: '3' }],
  ['the whole code is one for other customers, too', [layout(999, 0, { txt_parametri: 'AE' })], '555', { id: '3' }],
  ['a code is shorter than its place', [layout(1, 7, { alter_in: 1, alter_fi: 5, n_tag_in: 6, n_tag_fi: 7 })], '123  07', { id: '1', n_tag: '07' }],
  ['the scanner adds a line break', [layout(999, 0, { txt_parametri: 'A' })], 'A3\r\n', { id: '3' }],
  ['the whole code has another type', [layout(999, 0, { txt_parametri: 'AI' })], '123', undefined],
])('layouts of a company: %s', async (_, layouts, read, expected) => {
  use('S');
  await insert(db, 'cfg_bcode', layouts);
  await insert(db, 'art_alt', [code('1', 'U', '123'), code('2', 'U', 'COAT'), code('3', 'E', '555', { id_soggetto: '8' })]);
  const found = await articleWith(db, { code: read, customer: '7' });
  expect(found && { id: found.article.id_articolo, n_tag: found.reading.n_tag, qta: found.reading.qta }).toEqual(expected);
});
