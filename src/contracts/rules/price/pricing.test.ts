/*
 * Checks what a contract costs and what pricing it anew changes in it. Most cases build a contract
 * and a configuration, pass both to priced and compare the total, the shares of the trade-ins or
 * the payment code that is left. Others reckon a total from sumsOf and toPay, which must agree
 * with priced, or check that asSigned adds only the differences.
 */
import { expect, test } from 'vitest';
import { priced, asSigned, sumsOf, toPay } from './pricing.ts';
import { allowing, bought, euros, sale, traded } from './sample.ts';

const code = { cod_pag: 'R3', p_sco1: euros(0) };

// With all discounts 10,000 becomes 9500, 8550 and then 8122.5. A hotel_perm alone doesn't narrow
// the matrix, because conditionsOf looks at the quotas in righeVen.
test.each([
  ['the trade-in is taken off', sale([bought(10_000)], [traded(4000)]), allowing(), 6000],
  ['a trade-in worth more than the sale leaves nothing to pay', sale([bought(800)], [traded(900)]), allowing(), 0],
  ['all discounts that are allowed', sale([bought(10_000, { p1: 10 })], [], { ...code, p_sco1: euros(5), p_sco2: euros(5), CANTHV: 'Milano', sco_max_cant: euros(5) }),
    allowing(), 8122.5],
  ['the same once none is allowed', sale([bought(10_000, { p1: 10 })], [], { ...code, p_sco1: euros(5), p_sco2: euros(5), CANTHV: 'Milano', sco_max_cant: euros(0) }),
    allowing({ hotel: 0, payment: 'N' }), 10_000],
  ['a hotel that was chosen for a trade-in without a quota of it', sale([bought(10_000, { p1: 10 })], [], { hotel_perm: 'H2' }), allowing(), 9000],
  ['a discount that leaves a fraction of a cent', sale([bought(9999.99)], [], { ...code, p_sco1: euros(3) }), allowing(), 9699.99],
])('to pay: %s', (_, contract, configuration, expected) => {
  const { tot_imp, totDelta } = priced(contract, configuration);
  expect(tot_imp).toBe(expected);
  // The difference must be in whole cents. The comparison is approximate because a binary product
  // such as this can be off by a tiny fraction.
  expect(Number(totDelta) * 100).toBeCloseTo(Math.round(Number(totDelta) * 100), 6);
});

// Half of 10,000 recognises 5000 of the 6000 traded in. The first share, 5000 * 4000 / 6000 =
// 3333.33, is lowered to 3300, and the last one takes 1700. With 14,000 the limit of 7000 is above
// the trade-in, so there are no shares.
test.each([
  ['up to half of the taxable sale', [bought(10_000)], { delta: 0.5 }, [3300, 1700], 5000],
  ['in full once more is bought', [bought(10_000), bought(4000)], { delta: 0.5 }, [null, null], 8000],
  ['not at all for a sale without taxable amount', [bought(10_000, { imponib_immob: 0 })], { delta: 0.5 }, [0, 0], 10_000],
  ['up to a multiple of 50', [bought(11_000)], { delta: 0.35 }, [2550, 1300], 7150],
  ['in full without a limit', [bought(10_000)], { delta: 1 }, [null, null], 4000],
])('a trade-in is recognised %s', (_, quotas, rules, shares, expected) => {
  // Shares from an earlier pricing are there at the start, so the cases also show that they are
  // replaced, or cleared to null once all is recognised.
  const before = [traded(4000, { prezzo_abbattuto: 3300 }), traded(2000, { prezzo_abbattuto: 1700 })];
  const contract = priced(sale(quotas, before), allowing(rules));
  expect(contract.righeVen.map(({ prezzo_abbattuto }) => prezzo_abbattuto)).toEqual(shares);
  expect(contract.tot_imp).toBe(expected);
});

test.each([
  ['a trade-in of 4000', [traded(4000)], null, 5, 5500],
  ['no discount instead of that of the payment code', [], null, 0, 10_000],
  ['a limited trade-in', [traded(6000)], 0.53, 5, 4500],
])('a plan and the contract have the same total: %s', (_, trades, delta, discount, expected) => {
  const configuration = allowing({ delta });
  const contract = priced(sale([bought(10_000)], trades, { ...code, p_sco1: euros(3) }), configuration);
  // The sums leave out the 3 percent of the payment code, so toPay applies only the discount given
  // here. That discount also lowers the limit: 9500 * 0.53 = 5035, lowered to 5000, leaves 4500.
  const value = toPay(sumsOf(contract, delta === null ? null : euros(delta)), euros(discount));
  expect(value).toBe(expected);
  expect(priced({ ...contract, cod_pag: 'PERS', p_sco1: euros(discount) }, configuration).tot_imp).toBe(expected);
});

test('a payment code that is no longer offered is removed, and so is a plan for another total; a contract whose documents are made keeps both', () => {
  // Three times 3000 fits only a total of 9000, which is 10,000 less the hotel's 10 percent. At 5
  // percent the total is 9500 and the plan goes.
  const righePag = [1, 2, 3].map((month) => ({ dscadmilli: Date.UTC(2025, month), iscad: euros(3000), cod_tp_pag: 'BN', cod_tp_pag_orig: 'BN' }));
  const contract = sale([bought(10_000, { p1: 10 })], [], { ...code, tot_imp: euros(9000), righePag });
  const without = allowing({ codes: {}, hotel: 0 });
  expect(priced(contract, without)).toMatchObject({ cod_pag: null, righePag: null, tot_imp: 10_000 });
  expect(priced(contract, allowing())).toMatchObject({ cod_pag: 'R3', righePag, tot_imp: 9000 });
  expect(priced(contract, allowing({ hotel: 5 }))).toMatchObject({ cod_pag: 'R3', righePag: null, tot_imp: 9500 });
  expect(priced({ ...contract, cod_pag: 'PERS', p_sco1: euros(5), tot_imp: euros(8550) }, allowing({ hotel: 5 }))).toMatchObject({ cod_pag: null, p_sco1: 0, tot_imp: 9500 });
  expect(asSigned(contract)).toEqual({ ...contract, totDelta: 9000, totDelta2: 'Non Calcolabile' });
});

test('the difference to the traded-in contracts is known only with the net amount of each', () => {
  const net = (...amounts: (number | null)[]) =>
    asSigned(sale([bought(10_000)], amounts.map((amount) => traded(1000, { imp_ctr_netto: amount === null ? null : euros(amount) })))).totDelta2;
  // Without trade-ins no net amount is missing, but their sum is 0, which also counts as unknown.
  expect([net(3000, 2000), net(3000, null), net()]).toEqual([5000, 'Non Calcolabile', 'Non Calcolabile']);
});

test('only payments that end before the quotas are offered, if the matrix says so', () => {
  const until = (...notes: string[]) => priced(sale(notes.map((note) => bought(100, { note })), [], code), allowing({ kind: 'VL' })).cod_pag;
  // The quota that ends first decides: 6 months still admit the code, 2 don't. An empty note gives
  // no months and so sets no bound.
  expect([until('XX12', 'XX06'), until('XX12', 'XX02'), until('')]).toEqual(['R3', null, 'R3']);
});
