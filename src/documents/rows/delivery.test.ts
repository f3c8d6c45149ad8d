import { expect, test } from 'vitest';
import { dayOf, daysAfter } from '#base/dates.ts';
import { headerWith } from '../../../test/order.ts';
import type { DocumentHeader } from '../header.ts';
import { idO_calcolaDtConsegnaNuovaRiga } from './delivery.ts';

const today = dayOf(Date.now());

test.each<[what: string, Partial<DocumentHeader>, expected: number]>([
  ['the date of the document', { dt_cons: daysAfter(today, 9) }, 9],
  ['the first possible one', { dt_ord: today, DTCLC: 3 }, 3],
  ['today, if the others are past', { dt_cons: daysAfter(today, -30), DTCLC: 3 }, 0],
])('a row without a date of delivery gets %s', (_, changes, days) => {
  const header = headerWith({ DTCON: 'S', ...changes });
  expect(idO_calcolaDtConsegnaNuovaRiga(header, { dt_consegna: null }).dt_consegna).toBe(daysAfter(today, days));
  expect(idO_calcolaDtConsegnaNuovaRiga(header, { dt_consegna: 5 }).dt_consegna).toBe(5);
});
