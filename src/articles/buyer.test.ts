import { expect, test } from 'vitest';
import type { Party, SubjectData } from '#contacts/subject.ts';
import { company } from '#core/company/company.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idO_preparaListiniPerInsArt } from './buyer.ts';

test.each<[who: string, Party, object]>([
  ['a customer', { subject: { tipo: 'S', id_sogg: '7', rag_soc_ric: 'Rossi', ctsc: 'C1' } as SubjectData, terms: { sogivid: '3' } }, { name: 'Rossi', ctsc: 'C1', vat: '3' }],
  ['a prospect like its reference customer', { subject: { tipo: 'P', id_qel: 9, rag_soc_ric: 'Verdi' } as SubjectData, terms: { idsgg: '7' } }, { name: 'Verdi', ctsc: '', vat: null }],
])('%s buys with the currency, the flags and the unit of the first price list', async (_, party, expected) => {
  const db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  await insert(db, 'sog_listini', [[1, '5', 2], [1, '4', 1], [1, '3', 0], [2, '6', 1]].map(([id_az_mrv, id_listino, progressivo]) =>
    ({ id_soggetto: '7', id_az_mrv: Number(id_az_mrv), id_listino: String(id_listino), progressivo: Number(progressivo) })));
  await insert(db, 'listini', [
    { id_listino: 4, id_ditta: 1, cod_divisa: 'USD', sn_iva: 'S', fl_scon: 'S', tpum: 'S' }, { id_listino: 4, id_ditta: 2, cod_divisa: 'CHF' },
  ]);
  expect(await idO_preparaListiniPerInsArt(db, party)).toEqual({ customer: '7', list: '4', currency: 'USD', vatIncluded: true, listDiscounts: true, unit: '2', ...expected });
});
