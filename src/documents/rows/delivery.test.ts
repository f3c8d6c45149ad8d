import { beforeEach, expect, test } from 'vitest';
import { dayOf, daysAfter } from '#base/dates.ts';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { headerWith } from '../../../test/order.ts';
import type { DocumentHeader } from '../header.ts';
import { idO_calcolaDtConsegnaNuovaRiga } from './delivery.ts';

const today = dayOf(Date.now());
const inDays = (days: number): number => daysAfter(today, days);

let db: Database;
/** Orders are delivered on the dates of table A, and the bolt on those of B. */
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, code: '01', settings: { GEDEC: 'S' } };
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'OC', cod_ditta: '01', cod_tab_consegne: 'A' }]);
  await insert(db, 'art_tp_dec', [{ id_articolo: 'bolt', cod_tab_consegne: 'B' }]);
  await insert(db, 'ord_decadi', ([['A', -5], ['A', 5], ['A', 15], ['A', 25], ['B', 18]] as const).map(([cod_tab_consegne, days]) =>
    ({ cod_tab_consegne, cod_ditta: '01', d_consegna: inDays(days), stato: 'A' })));
});

test.each<[what: string, changes: Partial<DocumentHeader>, article: string, days: number | null]>([
  ['the date of the document', { dt_cons: inDays(9) }, 'nail', 9],
  ['the first possible one', { dt_ord: today, DTCLC: 3 }, 'nail', 3],
  ['none if the company doesn\'t plan them', { dt_ord: today, DTCLC: 3, DTCON: 'N' }, 'nail', null],
  ['today, if the others are past', { dt_cons: inDays(-30), DTCLC: 3 }, 'nail', 0],
  ['the date of the document, which is open', { dt_cons: inDays(15), DTCLC: 3, decadi_attive: true }, 'nail', 15],
  ['the next one that is open for its article', { dt_cons: inDays(15), DTCLC: 3, decadi_attive: true }, 'bolt', 18],
  ['the first open one that is possible', { dt_ord: today, DTCLC: 8, decadi_attive: true }, 'nail', 15],
  ['none if the article is no longer delivered', { dt_cons: inDays(25), decadi_attive: true }, 'bolt', null],
])('a new row gets as its date of delivery %s', async (_, changes, article, days) => {
  const { dt_consegna } = await idO_calcolaDtConsegnaNuovaRiga(db, headerWith({ DTCON: 'S', ...changes }), { article });
  expect(dt_consegna).toBe(days === null ? null : inDays(days));
});
