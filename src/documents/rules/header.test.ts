import { expect, test } from 'vitest';
import type { PaymentTerms, Season } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { seasonsFor, withDelivery, withPayment, withSeason, withUsualDelivery } from './header-changes.ts';
import { refusedDelivery } from './header-delivery.ts';
import { paymentChoices } from './payment.ts';
import { subjectDiscounts } from './subject-discounts.ts';
import { documentVat } from './vat.ts';

const day = (month: number, date: number): number => new Date(2026, month - 1, date).getTime();
const header = (changes: Partial<DocumentHeader> = {}): DocumentHeader =>
  ({ nuovoDoc: true, dt_ord: day(3, 10), dt_cons: null, VICOS: 'N', DTNOW: 'N', DTCON: 'S', tp_num: 'E', id_ese_stag: null, ...changes }) as DocumentHeader;

const summer = { id_ese_stag: '7', VICOS: 'S', dt_ini_cons: day(6, 1), dt_fi_cons: day(8, 31) };

test.each<[what: string, Partial<DocumentHeader>, wanted: number, first: number | undefined, refusal: [message: string, instead: number | null] | undefined]>([
  ['after the time that the goods need', {}, day(3, 13), day(3, 13), undefined],
  ['before that', {}, day(3, 12), day(3, 13), ['(Min: 13/03/2026) (1)', day(3, 13)]],
  ['on the day of the order, which is allowed', { DTNOW: 'S' }, day(3, 10), day(3, 13), undefined],
  ['between the order and the first day', { DTNOW: 'S' }, day(3, 11), day(3, 13), ['(Min: 13/03/2026) (1)', day(3, 13)]],
  ['at any time', {}, day(3, 1), undefined, undefined],
  ['in the season', summer, day(8, 31), day(3, 13), undefined],
  ['before the season', summer, day(5, 1), day(3, 13), ['(Min: 01/06/2026) (2)', day(6, 1)]],
  ['before the season, whose first days are too early', summer, day(5, 1), day(6, 9), ['(Min: 09/06/2026) (2)', day(6, 9)]],
  ['after the season', summer, day(9, 1), day(3, 13), ['(Max: 31/08/2026) (2)', day(8, 31)]],
  ['in a season that ends too early', summer, day(8, 1), day(9, 9), ['(Min: 09/09/2026) (1)', null]],
  ['after a season that has no end', { ...summer, dt_fi_cons: null }, day(9, 1), undefined, undefined],
  ['outside a season that doesn\'t matter', { ...summer, VICOS: 'N' }, day(9, 1), undefined, undefined],
])('goods are wanted %s', (_, changes, wanted, first, refusal) => {
  const refused = refusedDelivery(header(changes), wanted, first);
  expect(refused && [refused.message.slice(refused.message.indexOf('(')), refused.instead]).toEqual(refusal);
});

test('a season and a delivery date that exclude each other don\'t stay together', () => {
  const season: Season = { ide: '7', idi: '26', cdi: 'Summer', tpi: 'E', sn: 'S', dini: day(1, 1), dfine: day(12, 31), dic: day(6, 1), dfc: day(8, 31) };
  const choose = (VICOS: string, dt_cons: number) => withSeason(header({ VICOS, dt_cons }), season);
  expect(choose('S', day(5, 1))).toMatchObject({ id_ese_stag: '7', cod_ese_stag: '26', dt_cons: null });
  expect(choose('S', day(7, 1)).dt_cons).toBe(day(7, 1));
  expect(choose('N', day(5, 1)).dt_cons).toBe(day(5, 1));

  const seasons = (VICOS: string, dt_cons: number | null) => seasonsFor(header({ VICOS, dt_cons }), [season], day(3, 10)).length;
  expect([seasons('C', null), seasons('C', day(7, 1)), seasons('C', day(5, 1)), seasons('S', null)]).toEqual([0, 1, 0, 1]);
  expect(withDelivery(choose('C', day(7, 1)), null)).toMatchObject({ id_ese_stag: null, nr_doc_web: null });
  expect(withDelivery(choose('S', day(7, 1)), null).id_ese_stag).toBe('7');
  const later = (VICOS: string, nuovoDoc = true) => withDelivery({ ...choose(VICOS, day(7, 1)), nuovoDoc, nr_doc_web: 3 }, day(9, 11));
  for (const VICOS of ['S', 'C']) expect(later(VICOS)).toMatchObject({ id_ese_stag: null, dt_fi_cons: null, nr_doc_web: null, dt_cons: day(9, 11) });
  expect([later('N'), later('S', false)].map(({ id_ese_stag, nr_doc_web }) => [id_ese_stag, nr_doc_web])).toEqual([['7', 3], ['7', 3]]);
});

test.each<[what: string, Partial<DocumentHeader>, open: number[] | undefined, date: number | null]>([
  ['the first possible day', {}, undefined, day(3, 13)],
  ['the day that it has', { dt_cons: day(4, 1) }, undefined, day(4, 1)],
  ['none if the user has to choose one', { VICOS: 'S' }, undefined, null],
  ['none if the company plans no deliveries', { DTCON: 'N' }, undefined, null],
  ['the first open date', { VICOS: 'S' }, [day(3, 20), day(3, 31)], day(3, 20)],
  ['the first possible day if no date is open', {}, [], day(3, 13)],
])('a document is delivered at first on %s', (_, changes, open, date) => {
  expect(withUsualDelivery(header(changes), day(3, 13), open?.map((data) => ({ data }))).dt_cons).toBe(date);
});

test('the payments of the customer can be chosen in any case, and the usual one is marked once', () => {
  const [cash, bank, card] = [{ cdp: 'A', ddp: 'Cash' }, { cdp: 'B', ddp: 'Bank' }, { cdp: 'C', ddp: 'Card' }];
  const choices = (offered: typeof cash[], usual?: typeof cash, others: typeof cash[] = []) => paymentChoices({ offered, usual, others }).map(({ ddp }) => ddp);
  expect(choices([cash, bank], bank, [bank, card, card])).toEqual(['Cash', 'Bank (Default)', 'Card']);
  expect(choices([], bank)).toEqual(['Bank (Default)']);
  expect(choices([cash])).toEqual(['Cash']);
  const terms = [{ ...cash, psm: '5;;2' }] as PaymentTerms[];
  expect(withPayment(header(), cash, terms)).toMatchObject({ cod_pag: 'A', des_pag: 'Cash', pag_sco1: 5, pag_sco2: 0, pag_sco3: 2 });
});

test('the discounts for a division of the company replace the general ones', () => {
  expect(subjectDiscounts({ st1: ' 5 ', sr1: '3', sr2: '2' })).toEqual({ p_sco1: '5', p_sco2: '', p_sco3: '', r_sco1: '3', r_sco2: '2', r_sco3: '' });
  expect(subjectDiscounts({ st1: '5', sr1: '3', scttlv: [{ ist: 1, psclvt: { p2: 7 } }], sctrlv: [{ isr: 1 }] })).toEqual({ p_sco1: '', p_sco2: '7', p_sco3: '', r_sco1: '', r_sco2: '', r_sco3: '' });
});

test.each([
  ['3', '5', false, '3'], ['@SOG', '5', false, '5'], ['@SOGFAT', null, false, '-1'], ['', '5', false, '5'], [null, '', false, '-1'], ['3', '5', true, '5'],
])('with the VAT %s of its type and %s of its customer, a document has %4$s (always that of the customer: %3$s)', (ofType, ofCustomer, always, id) => {
  expect(documentVat(ofType, ofCustomer, always)).toBe(id);
});
