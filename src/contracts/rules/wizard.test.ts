/*
 * Runs the rules of the contract wizard on plain objects, without a database. A test builds
 * contract data with `contract`, hands it to a rule, mostly together with the shared `setup`, and
 * compares what comes back. Several tests pass the same object to a rule more than once, so they
 * rely on rules that return changed copies and leave their input alone.
 */
import { expect, test } from 'vitest';
import type { VsgAnasogRow } from '#database/rows.ts';
import type { PerHlvMatriceRow } from '../schema/rows.ts';
import { emptyCompletion, hasReferral, opened, sharedOut, withSplit } from './completion.ts';
import type { ContractData } from './contract.ts';
import { withPact } from './pact.ts';
import { isHolderBilled, livesThere, withCorrected, withHolder, withHolderBilled, withoutPayer, withPayer } from './parties.ts';
import { bought, euros, sale, traded } from './price/sample.ts';
import { withOperation, withoutQuota } from './quotas.ts';
import { withContractNumber, withTerms } from './resolution.ts';
import { checkNextAbilitato, roadOf } from './road.ts';
import { hotelsForSale, hotelsForTrade, isPermutaRichiesta, type Setup } from './setup.ts';

/** H1 and H3 sell, H1 also in exchange for H2. H1 and H2 sign the same document. */
const setup: Setup = {
  matrix: [['H1', 'VEN', 'N'], ['H1', 'PER', 'H2'], ['H3', 'PER', 'H2'], ['H3', 'PER', 'N'], ['H2', 'RIV', 'N']]
    .map(([prodotto, cod_ope, prod_permuta]) => ({ prodotto, cod_ope, prod_permuta }) as PerHlvMatriceRow),
  hotels: ['H1', 'H2', 'H3'].map((cod) => ({ cod, desc: cod })), payments: [], operations: [],
  documents: [['H1', 'CVN'], ['H2', 'CVN'], ['H3', 'OTHER']].map(([cod_prodotto, doc_VN]) => ({ id_per_hlv_doc: 1, cod_prodotto: cod_prodotto!, doc_VN: doc_VN!, doc_RN: null, doc_RR: null })),
  countries: [], provinces: [], hasProvince: (country) => country !== 'DE',
};

/**
 * `fields` come last, so a case can also take a default away, as the mandates do with `hotel:
 * null`.
 */
const contract = (fields: Partial<ContractData> = {}): ContractData => sale([], [], { hotel: 'H1', step: 1, ...fields });
/**
 * Names a holder but nobody to bill, so that holder and payer differ. This is what brings step 6
 * into the road below.
 */
const someone: Partial<ContractData> = { id_intest: '1', tp_intest: 'S' };

// A trade-in adds steps 2 and 9 to those of a plain sale. Either the operation or a quota left in
// `righeVen` is enough for that, so the user can still get at a quota that must be removed. A
// mandate has step 2 without step 9, and lacks 4 and 8. `toEqual` also checks the order.
test.each<[string, ContractData, number[]]>([
  ['a sale', contract(), [1, 3, 4, 5, 7, 8, 10, 11]],
  ['a sale with a trade-in', contract({ operazione: 'PER' }), [1, 2, 3, 4, 5, 7, 8, 9, 10, 11]],
  ['a sale with a trade-in that is no longer taken', contract({ righeVen: [traded(1)] }), [1, 2, 3, 4, 5, 7, 8, 9, 10, 11]],
  ['another one pays', contract(someone), [1, 3, 4, 5, 6, 7, 8, 10, 11]],
  ['a mandate', contract({ tipo_vendita: 'M', operazione: 'RIV', hotel: null, hotel_perm: 'H2' }), [1, 2, 3, 5, 7, 10, 11]],
])('the steps of %s', (_, contract, steps) => expect(roadOf(contract, setup)).toEqual(steps));

test('a trade-in is needed unless the matrix rules it out', () => {
  const needs = (operazione: string, hotel: string | null) => isPermutaRichiesta(contract({ operazione, hotel }), setup);
  // Only H1 with VEN gives false: its one row in the matrix has "N". H2 has no row for VEN, and H3
  // has a row with H2 beside the one with "N", so neither rules a trade-in out. Without a hotel
  // the answer is true as well.
  expect([needs('VEN', 'H1'), needs('VEN', 'H2'), needs('PER', 'H3'), needs('VEN', null)]).toEqual([false, true, true, true]);
});

/**
 * Has just the columns that the cases need, hence the cast. `tel2` is the only phone number, so a
 * case that clears it leaves the holder with none.
 */
const known = { tipo: 'S', id_sogg: '1', cod_fisc: 'X', indirizzo: 'Via 1', provincia: 'MI', localita: 'Milano', cap: '20100', tel2: '02', email: 'a@b.it' } as VsgAnasogRow;
/**
 * The photo has to be one of the holder: with `FAT_1_X.jpg` in its place, a case below can't go
 * on.
 */
const holder = { ...withHolder(contract({ step: 5 }), known), photos: ['INT_1_X.jpg'] };
const resolved = { num_contr_perm: 'C-1', tot_contr_perm: euros(1), risol_contr_perm: 'T', data_contr_perm: 1 };
/**
 * The "S" in `taa_con_rid` is what asks for an account here. With "N" the account can still be
 * needed, if `risc_bonifico` is "S" and the plan has a transfer.
 */
const bank: Partial<ContractData> = { step: 7, patto_riacq: 'N', taa_con_rid: 'S' };
const account: Partial<ContractData> = { iban: 'I', dban: 'B', agenzia: 'A', indir_banca: 'V' };

// The `step` of a contract selects what is checked, so each case is complete or incomplete for its
// own step only. The same quotas can give both answers: at step 2, one bought and one traded quota
// pass with PER, but not without it, because the traded one must then go first. At step 7 a
// partial pact with no quota ticked stops the user only if `cod_patto_riacq` names a form.
test.each<[string, ContractData, boolean]>([
  ['nothing is chosen', contract({ operazione: null }), false],
  ['a sale has no quota yet', contract(), false],
  ['a trade-in can be chosen first', contract({ operazione: 'PER' }), true],
  ['only the trade-in is chosen', contract({ step: 2, righeVen: [traded(1)] }), false],
  ['both are chosen', contract({ step: 2, operazione: 'PER', righeAcq: [bought(1)], righeVen: [traded(1)] }), true],
  ['the trade-in is no longer taken', contract({ step: 2, righeAcq: [bought(1)], righeVen: [traded(1)] }), false],
  ['it is removed', contract({ step: 2, righeAcq: [bought(1)] }), true],
  ['there is no payment code', contract({ step: 3 }), false],
  ['the holder is complete', holder, true],
  ['his photo is missing', { ...holder, photos: ['FAT_1_X.jpg'] }, false],
  ['his residence is incomplete', { ...holder, CAP_resid_intest: null }, false],
  ['he has no province', withHolder(holder, { ...known, provincia: null }), false],
  ['he lives in a country without provinces', withHolder(holder, { ...known, nazione: 'DE', provincia: null }), true],
  ['he has no phone', withHolder(holder, { ...known, tel2: null }), false],
  ['the account for a direct debit is missing', contract(bank), false],
  ['it is complete', contract({ ...bank, ...account }), true],
  ['transfers are collected without an account', contract({ ...bank, taa_con_rid: 'N', risc_bonifico: 'S', righePag: [{ dscadmilli: 1, iscad: euros(1), cod_tp_pag: 'BN', cod_tp_pag_orig: 'BN' }] }), false],
  ['a pact about some quotas names none', contract({ step: 7, patto_riacq: 'P', cod_patto_riacq: 'PRQ', righeAcq: [bought(1), bought(2)] }), false],
  ['there is no form for a pact', contract({ step: 7, patto_riacq: 'P', righeAcq: [bought(1), bought(2)] }), true],
  ['the first consent is refused', contract({ step: 8, informativa1: 'N' }), false],
  ['an earlier contract has no date', contract({ step: 9, righeVen: [traded(1, { ...resolved, data_contr_perm: null })] }), false],
  ['it has everything', contract({ step: 9, righeVen: [traded(1, resolved)] }), true],
])('whether the user can go on: %s', (_, contract, can) => expect(checkNextAbilitato(contract, setup, emptyCompletion)).toBe(can));

test('only hotels that suit the chosen quotas are offered', () => {
  // Joins the codes in the order in which they are offered, so a hotel that came twice would show.
  // H3 has two rows for PER in the matrix and must still appear once.
  const codes = (hotels: readonly { cod: string | null }[]) => hotels.map(({ cod }) => cod).join();
  const trade = { operazione: 'PER', righeVen: [traded(1)] };
  expect(['VEN', 'PER'].map((operazione) => codes(hotelsForSale(contract({ operazione }), setup)))).toEqual(['H1', 'H1,H3']);
  expect(codes(hotelsForSale(contract(trade), setup))).toBe('H1,H3');
  // With a bought quota the document is settled. H3 has `OTHER` where H1 has `CVN`, so it drops
  // out. The line before shows that a traded quota alone doesn't narrow the choice.
  expect(codes(hotelsForSale(contract({ ...trade, righeAcq: [bought(1)], tipo_doc: 'VN', cod_doc: 'CVN' }), setup))).toBe('H1');
  // For an exchange the matrix names the hotel in `prod_permuta`, and for a mandate in `prodotto`
  // of the RIV row. Both lead to H2.
  expect(codes(hotelsForTrade(contract({ operazione: 'PER' }), setup))).toBe('H2');
  expect(codes(hotelsForTrade(contract({ tipo_vendita: 'M', operazione: 'RIV', hotel: null }), setup))).toBe('H2');
});

test('with another operation a contract or mandate keeps its hotel only if this sells then, too', () => {
  // H3 has rows for PER but none for VEN, so the change to VEN clears it.
  expect(['PER', 'VEN'].map((operation) => withOperation(contract({ operazione: 'PER', hotel: 'H3' }), operation, setup).hotel)).toEqual(['H3', null]);
  const mandate = contract({ tipo_vendita: 'M', operazione: 'RIV', hotel: null, hotel_perm: 'H2' });
  expect(['RIV', 'VEN'].map((operation) => withOperation(mandate, operation, setup).hotel_perm)).toEqual(['H2', null]);
});

test('a contract needs another number once it has another form', () => {
  // The shared matrix names no forms, so each row gets its operation as the code of its form. The
  // contract begins with the form `PER`: the same operation keeps the number, VEN brings another
  // form, and the empty operation matches no row. Both of these clear the number.
  const forms = { ...setup, matrix: setup.matrix.map((row) => ({ ...row, cod_contratto: row.cod_ope })) };
  const numbered = contract({ cod_contratto: 'PER', operazione: 'PER', nr_doc_web: '00072026000' });
  expect(['PER', 'VEN', ''].map((operation) => withOperation(numbered, operation, forms).nr_doc_web)).toEqual(['00072026000', null, null]);
});

test('the hotel of a contract is that of its last quota', () => {
  const rows = [bought(1), bought(2, { cod_hotel: 'H3' })];
  const two = contract({ operazione: 'PER', hotel: 'H3', righeAcq: rows });
  // Without the first quota the one in H3 is left, and without the second the one in H1.
  expect(rows.map((row) => withoutQuota(two, row, setup).hotel)).toEqual(['H3', 'H1']);
});

test('without its quotas a contract has neither a document nor the plan that the user made for them', () => {
  // The plan starts as an empty list and must end as null. The two differ: null means that there
  // is no plan.
  const one = contract({ righeAcq: [bought(1)], cod_doc: 'CVN', cod_pag: 'PERS', righePag: [] });
  expect(withoutQuota(one, one.righeAcq[0]!, setup)).toMatchObject({ righeAcq: [], cod_doc: null, cod_pag: null, righePag: null });
});

test('another holder starts without the data of the former one, and gets the invoices unless someone else does', () => {
  const first = { ...holder, profes_intest: 'Baker', num_doc_id_intest: '7' };
  // The same `id_sogg` means the same holder, so what was entered about him stays.
  expect(withHolder(first, known)).toMatchObject({ profes_intest: 'Baker' });
  const other = withHolder(first, { ...known, id_sogg: '2', iban: 'I2' });
  expect(other).toMatchObject({ profes_intest: null, num_doc_id_intest: null, photos: [], id_sogfat: '2', iban: 'I2' });
  // `I2` came with the former holder and must not pass to the next one, who has no account in the
  // address book. `TYPED` below came from no holder, so it stays.
  expect(withHolder(other, { ...known, id_sogg: '3' })).toMatchObject({ iban: null, dban: null });
  expect(withHolder(contract({ iban: 'TYPED' }), known).iban).toBe('TYPED');
  // The id of a prospect is taken from `id_qel`, here 2, and not from `id_sogg`. The holder is
  // customer "2", so the ids are equal and only the kind tells the two apart. A comparison of ids
  // alone would take the holder for the payer.
  const payer = withPayer(withoutPayer(other), { ...known, tipo: 'P', id_qel: 2 });
  expect([isHolderBilled(other), isHolderBilled(payer), isHolderBilled(withHolderBilled(payer))]).toEqual([true, false, true]);
  expect(withHolder(payer, known)).toMatchObject({ id_intest: '1', id_sogfat: '2', tp_sogfat: 'P' });
});

test('a holder still lives at home when the contract is opened again, and when the prospect has become a customer', () => {
  // The prospect has the province as `ITMI` and the customer as `MI`, and the missing postcode is
  // once null and once an empty text. Neither difference may count as a move. Another street does.
  const prospect = withHolder(contract(), { ...known, tipo: 'P', provincia: 'ITMI', cap: '' });
  const reopened = { ...prospect, CAP_resid_intest: null, dati_intest: { ...known, cap: '' } };
  expect([reopened, { ...reopened, indir_resid_intest: 'Elsewhere' }].map(livesThere)).toEqual([true, false]);
});

test('corrected data: a new account replaces that of the contract, and a new address is also the residence', () => {
  const own = { ...holder, iban: 'OLD', dban: 'Bank', agenzia: 'Centro' };
  const corrected = withCorrected(own, 'INT', { ...known, indirizzo: 'Via 2', iban: 'NEW', dban: 'Other' });
  // `Centro` belonged to the old account, so it goes when the new one names another bank. The
  // holder is also billed, so `dati_sogfat` gets the new address, too.
  expect(corrected).toMatchObject({ indir_resid_intest: 'Via 2', iban: 'NEW', dban: 'Other', agenzia: null, dati_sogfat: { indirizzo: 'Via 2' } });
  expect(withCorrected(own, 'INT', { ...known, iban: 'NEW' }).dban).toBe('Bank');
  // A residence that already differed from the address book was entered on purpose for this
  // contract and stays.
  expect(withCorrected({ ...holder, indir_resid_intest: 'Elsewhere' }, 'INT', { ...known, indirizzo: 'Via 2' }).indir_resid_intest).toBe('Elsewhere');
});

test('what is entered about an earlier contract holds for all of its quotas', () => {
  const rows = contract({ righeVen: [traded(1, resolved), traded(2, { num_contr_perm: 'C-1' }), traded(3, { num_contr_perm: 'C-2' })] });
  const types = ({ righeVen }: ContractData) => righeVen.map(({ risol_contr_perm }) => risol_contr_perm);
  // The positions count from 0. Row 1 has the number `C-1`, so row 0 changes with it, and row 2
  // with `C-2` doesn't.
  expect(types(withTerms(rows, 1, { risol_contr_perm: 'P' }))).toEqual(['P', 'P', undefined]);
  // Row 2 takes over `T` from row 0, which has the same number. Row 1 had that number already and
  // isn't filled in.
  expect(types(withContractNumber(rows, 2, 'C-1'))).toEqual(['T', undefined, 'T']);
});

test('a pact covers all quotas, those that are ticked, or a single one', () => {
  const covered = (rows: number, kind: string) => withPact(contract({ righeAcq: Array.from({ length: rows }, () => bought(1)) }), kind).righeAcq.map((row) => row.patto_riacq).join('');
  // A partial pact leaves two quotas at "N" until the user ticks some. With a single quota there
  // is nothing to choose, so it is covered at once.
  expect([covered(2, 'T'), covered(2, 'P'), covered(1, 'P')]).toEqual(['SS', 'NN', 'S']);
});

test('the shares of the agents, also of those that are hidden; a friend who has sent the customer must be known', () => {
  const first = opened(emptyCompletion, contract(), 'Anna');
  const two = { ...first, agents: [{ name: 'Anna', share: euros(60) }, { name: 'Ugo', share: euros(40) }] };
  // With "N" Anna has the full 100 again, and the 40 of Ugo still count: 140. With "S" only his 40
  // are left. The sum thus shows shares that must be corrected even if their agents are hidden.
  expect([first, two, withSplit(two, 'N', 'Anna'), withSplit(two, 'S', 'Anna')].map(sharedOut)).toEqual([100, 100, 140, 40]);
  // Without a referral nothing is required. With one, a friend whose name is only a blank doesn't
  // count, even if hotel and fee are there.
  expect([first, { ...first, referred: 'S' as const }, { ...first, referred: 'S' as const, friend: ' ', hotel: 'H1', fee: '1' }].map(hasReferral)).toEqual([true, false, false]);
});
