/*
 * Checks which packagings are read for an article and in which order, first through the query
 * alone and then through `packagingsFor` with a document. Each row has a one-letter code, so a
 * string such as ECBA states both the choice and the order.
 */
import { expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { headerWith } from '../../test/order.ts';
import { idO_getDatiConfezioni, packagingsFor } from './packagings.ts';

test('the default packaging comes first, then those of the customer', async () => {
  const db = await memoryDatabase();
  company.value = { ...company.value, code: '01' };
  const pack = { cod_ditta: '01', id_art_conf: '1', id_articolo: '1', des_conf: '', tp_conf: 'Specifica', tp_um_mov: 'V' };
  // Each row names only what sets it apart from `pack`; A is `pack` itself.
  const rows: Record<string, NewRow<'confezioni'>> = {
    A: {}, B: { id_soggetto: 7 }, C: { sn_default: 'S' }, D: { id_soggetto: 8 }, E: { id_soggetto: 7, sn_default: 'S' }, F: { tp_um_mov: 'A' },
    G: { id_articolo: '2' }, H: { cod_ditta: '02' }, I: { tp_conf: 'Generica', id_articolo: '' },
  };
  await insert(db, 'confezioni', Object.entries(rows).map(([cod_conf, row]) => ({ ...pack, cod_conf, ...row })));
  const codes = async (terms: Partial<Parameters<typeof idO_getDatiConfezioni>[2]>) =>
    (await idO_getDatiConfezioni(db, '1', { customer: '7', TRECONF: 'ART', tp_art_conf: 'V', ...terms })).map(({ cod_conf }) => cod_conf).join('');
  expect(await codes({})).toBe('ECBA');
  // A null customer matches no customer's row, and an empty movement adds no condition, so F
  // appears.
  expect(await codes({ customer: null, tp_art_conf: '' })).toBe('CAF');
  expect(await codes({ TRECONF: '' })).toBe('I');

  const article = { id_articolo: '1', tp_qta: 'C', um_v: 'PZ', um2_v: null, um_a: null, um2_a: null, um_i: null, um2_i: null };
  const offered = async (cod_conf: string | null) =>
    (await packagingsFor(db, headerWith({ GUMIS: '1C', TRECONF: 'ART', tp_art_conf: 'V' }), { ...article, cod_conf })).map(({ cod_conf }) => cod_conf).join('');
  expect([await offered(null), await offered('A'), await offered('I')]).toEqual(['ECBA', 'ECBA', 'ECBAI']); // a catalogue proposes those for all articles, too
});
