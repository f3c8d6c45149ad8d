import { beforeEach, expect, test } from 'vitest';
import { big, rounded } from '#base/amount.ts';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { insert } from '#database/insert.ts';
import { idDec_getCodDecadi, idDec_ricalcolaDecadiRigaTC, idDec_searchDateDisponibili } from './delivery-dates.ts';

const day = (date: number): number => new Date(2026, 4, date).getTime();

let db: Database;
/**
 * Document type OC has table A. Deliveries: A on the 10th and 20th (closed on the 15th), B on the 25th, C never. A needs account K and is replaced by B;
 * C and D replace each other. In account K there are 5 pieces of article 1 and, of article 2 in red, 9 of size S and 1 of size M.
 */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '001', settings: {} };
  await insert(db, 'ord_tp_dec', [
    { cod_doc: 'OC', cod_ditta: '002', cod_tab_consegne: 'X' }, { cod_doc: 'OC', cod_ditta: '001', cod_tab_consegne: 'A', tp_priorita: 'V' },
    { cod_doc: 'OF', cod_ditta: '001', cod_tab_consegne: 'A', tp_priorita: '' },
  ]);
  await insert(db, 'art_tp_dec', [
    { id_articolo: '3', cod_tab_consegne: 'OLD', whenlog: 1 }, { id_articolo: '3', cod_tab_consegne: 'B', whenlog: 2 }, { id_articolo: '4', cod_tab_consegne: '' },
  ]);
  await insert(db, 'art_tp_dec_col', [{ id_articolo: '3', id_colore: '7', cod_tab_consegne: 'C' }]);
  await insert(db, 'tab_decadi', [
    { cod_decade: 'A', cod_ditta: '001', cod_campo_cont: 'K', cod_tab_cons_alt: 'B' }, { cod_decade: 'A', cod_ditta: '002', cod_campo_cont: '' },
    { cod_decade: 'C', cod_ditta: '001', cod_campo_cont: 'K', cod_tab_cons_alt: 'D' },
    { cod_decade: 'D', cod_ditta: '001', cod_campo_cont: 'K', cod_tab_cons_alt: 'C' },
  ]);
  await insert(db, 'ord_decadi', [['A', 20, 'A'], ['A', 10, 'A'], ['A', 15, 'C'], ['B', 25, 'A'], ['D', 12, 'A']].map(([table, date, stato]) =>
    ({ cod_tab_consegne: String(table), cod_ditta: '001', d_consegna: day(Number(date)), descrizione: String(date), stato: String(stato) })));
  const stock = { id_az_mrv: 1, cod_dep: '*', cod_cont: 'K' };
  await insert(db, 'magazzino', [
    { ...stock, id_articolo: '1', cod_dep: '01', valore: rounded(big(99)) }, { ...stock, id_articolo: '1', valore: rounded(big(5)) },
    { ...stock, id_articolo: '2', id_colore: '31', id_taglia: 'S', valore: rounded(big(9)) },
    { ...stock, id_articolo: '2', id_colore: '31', id_taglia: 'M', valore: rounded(big(1)) },
    ...[-2, 9].map((valore, i) => ({ ...stock, id_articolo: '2', id_colore: '33', id_taglia: 'SM'[i]!, valore: rounded(big(valore)) })),
  ]);
});

test.each([
  ['OC', {}, 'A'],
  ['XX', { article: '3', colour: '7' }, ''],
  ['OC', { article: '3', colour: '7' }, 'C'],
  ['OC', { article: '3', colour: '8' }, 'B'],
  ['OF', { article: '3', colour: '7' }, 'B'],
  ['OC', { article: '4' }, 'A'],
])('in documents of type %s, %j has the delivery table "%s"', async (type, wanted, table) => {
  expect(await idDec_getCodDecadi(db, type, wanted)).toBe(table);
});

test('the delivery table that an article has in another company does not count', async () => {
  await insert(db, 'ord_decadi', ['B', 'E'].map((table) => ({ cod_tab_consegne: table, cod_ditta: '002', d_consegna: day(5), stato: 'A' })));
  await insert(db, 'art_tp_dec', ['3', '5'].map((id_articolo) => ({ id_articolo, cod_tab_consegne: 'E', whenlog: 3 })));
  await insert(db, 'art_tp_dec_col', [{ id_articolo: '3', id_colore: '8', cod_tab_consegne: 'E' }]);
  const tables = [{ article: '3' }, { article: '3', colour: '8' }, { article: '5' }].map((wanted) => idDec_getCodDecadi(db, 'OC', wanted));
  expect(await Promise.all(tables)).toEqual(['B', 'B', 'A']);
});

test.each([
  ['A', {}, 'A 10 20'],
  ['A', { article: '1', quantity: 5 }, 'A 10 20'],
  ['A', { article: '1', quantity: 6 }, 'B 25'],
  ['A', { article: '2', colour: '31', sizes: { S: { qta: 9 }, M: { qta: 0 } }, quantity: 9 }, 'A 10 20'],
  ['A', { article: '2', colour: '31', sizes: { S: { qta: 2 }, M: { qta: 3 } }, quantity: 5 }, 'B 25'],
  ['A', { article: '2', colour: '33', quantity: 1 }, 'A 10 20'], // size S is sold out, but M isn't
  ['A', { article: '2', colour: '32', sizes: { S: { qta: 2 } }, quantity: 2 }, 'B 25'],
  ['C', { article: '1', quantity: 6 }, ''],
  ['', {}, ''],
])('table "%s" offers for %j the dates "%s"', async (table, wanted, dates) => {
  const { decadi, cod_decadi } = await idDec_searchDateDisponibili(db, table, day(1), wanted);
  expect([cod_decadi, ...decadi.map(({ descr }) => descr)].join(' ')).toBe(dates);
});

test('a colour keeps the chosen date as long as its table stays the same', async () => {
  const entry = { id_colore: '31', qtaTot: 1, taglie: { S: { qta: 1 } }, cod_decadi: 'A' };
  const on = (changes: Partial<typeof entry>, date: number) => idDec_ricalcolaDecadiRigaTC(db, { cod_doc: 'OC' }, { article: '2', entry: { ...entry, ...changes }, from: day(date) });
  expect(await on({}, 20)).toEqual({ dt_cons: day(20) });
  expect(await on({ taglie: { S: { qta: 10 } } }, 20)).toMatchObject({ cod_decadi: 'B', dt_cons: day(25) });
  expect(await on({ taglie: { S: { qta: 10 } } }, 26)).toMatchObject({ cod_decadi: 'B', dt_cons: null });
});
