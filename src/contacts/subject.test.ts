/*
 * Runs the storing and reading of people and their terms against a fresh in-memory database.
 * Before each test it is filled with two companies that share ids, so a query that forgets the
 * company returns a wrong row. Writes go through `storePeople` and `device_inserisciSogAddInfo`,
 * and the functions of `subject.ts` read the result back. The current company is shared state: the
 * setup sets it to 1, and a test may switch it before it reads again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import type { Person } from './person.ts';
import { idRubr_calcolaRagSocRic } from './record.ts';
import { idRub_scriviSogRif, referenceCustomers } from './reference-customers.ts';
import {
  idExt_caricaInfoComSogPerId, idExt_caricaListaEmail, idRub_controllaSogRif, idRubr_getAnagrafica, idRubr_getDestinatariSoggetto, idRubr_localizzaAnagrafica,
} from './subject.ts';
import { storePeople } from './store.ts';
import { device_inserisciSogAddInfo, termsRecord } from './terms.ts';

/**
 * The two discounts differ on purpose: `st1` is a text and is kept, while the number 0 in `st2`
 * means no discount, so the member disappears.
 */
const terms = termsRecord({
  idsgg: '104', cdp: 'RB30', ddp: 'RiBa 30 gg', blocco: 'S', st1: '10', st2: 0,
  cdplv: [{ cdp: 'RB60', ddp: 'RiBa 60 gg', dtd: 'Settore', ded: 'Ferramenta' }],
  scttlv: [{ ist: 3, dst: 'Primavera', ded: 'Ferramenta', psclvt: { p1: 10, p2: 5, p3: 2, descsconto: '10+5+2' } }],
}, console.warn)!;

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  company.value = { ...company.value, id: 1, settings: { SOGPR: '104, 105' } };
  for (const id of [1, 2]) {
    // The price lists are given as 2, 1, so that only sorting by `progressivo` can return them as
    // 1, 2.
    await storePeople(db, [{ ti: 'S', ids: '104', idc: 71, fn: `Ditta ${id}`, lis: [{ prg: 2, idl: '2' }, { prg: 1, idl: '1' }], lstem: [{ email: 'info@a.example' }] }], id);
  }
  // Shares the number 71 with customer 104, so a lookup by `id_qel` alone would mix the two up.
  await storePeople(db, [{ ti: 'P', idc: 71, fn: 'Prospect', idsrd: '104', lis: [{ prg: 1, idl: '1' }, { prg: 2, idl: '2' }] }], 1);
  await storePeople(db, [{ ti: 'C', idc: 9, fn: 'Zoe', ln: 'Rossi', mis: '104', em: 'zoe@a.example' }, { ti: 'C', idc: 10, fn: 'Ada', mi: 71, em: 'ada@b.example' }], 1);
  await device_inserisciSogAddInfo(db, 1, [terms], [{ idsgg: '104', iddest: [{ idd: 7, rs1: 'Magazzino' }] }]);
  // The prospect's copy also names customer 104. It is stored under `idProsp`, so it neither
  // replaces the customer's row nor is read in its place.
  await device_inserisciSogAddInfo(db, 1, [{ ...terms, idProsp: 71, blocco: 'N' }]);
  await device_inserisciSogAddInfo(db, 2, [{ idsgg: '104', cdp: 'CONT', blocco: 'N' }]);
  await db.runMany('INSERT INTO sog_age (id_ditta, tp_anag, id_anag, cod_age) VALUES (?, ?, ?, ?)', [[1, 'S', '104', 'A1'], [1, 'P', '71', 'A2'], [2, 'S', '104', 'A3']]);
  // A3 gets no row here, and A1 has another name in company 2. The join must therefore compare the
  // company and still keep an agent without a name.
  await db.runMany('INSERT INTO agenti (id_ditta, codice, ragsoc) VALUES (?, ?, ?)', [[1, 'A1', 'Bruni'], [2, 'A1', 'Un altro'], [1, 'A2', 'Denti']]);
  await db.runMany('INSERT INTO listini (id_ditta, id_listino, cod_listino, des_listino) VALUES (?, ?, ?, ?)', [[1, 1, 'L1', 'Base'], [1, 2, 'L2', 'Rivenditori'], [2, 1, 'M1', 'Altro']]);
});
// The database is new for each test but these files are not, and leftovers would change the exact
// list of names expected below.
afterEach(() => dataFolder.remove('Rubrica'));

test('a customer has the terms of this company', async () => {
  const { subject, terms: own } = await idExt_caricaInfoComSogPerId(db, '104', 'S');
  expect(subject).toMatchObject({ rag_soc_1: 'Ditta 1', manager_name: '', listaEmail: [{ email: 'info@a.example' }] });
  expect(own).toMatchObject(terms);
  // `toMatchObject` ignores extra members, so their absence needs a check of its own.
  for (const missing of ['st2', 'sctrlv']) expect(own).not.toHaveProperty(missing);
  expect(own.agerif).toEqual([{ cod: 'A1', rs1: 'Bruni' }]);
  expect(own.listini!.map(({ descr, codlis }) => [descr, codlis])).toEqual([['L1', 'Base'], ['L2', 'Rivenditori']]);
  // The company is a default parameter, evaluated at each call, so the same call now reads company
  // 2.
  company.value = { ...company.value, id: 2 };
  expect(await idExt_caricaInfoComSogPerId(db, '104', 'S')).toMatchObject({ terms: { cdp: 'CONT', blocco: 'N', agerif: [{ cod: 'A3', rs1: null }] } });
});

test('a prospect has the terms and price lists of a customer, but not its dispute, and agents of its own', async () => {
  const { terms: { idsgg, cdp, blocco, agerif, listini, cls } } = await idExt_caricaInfoComSogPerId(db, 71, 'P');
  expect([idsgg, cdp, blocco, agerif, listini!.length, cls]).toEqual(['104', 'RB30', 'N', [{ cod: 'A2', rs1: 'Denti' }], 2, null]);
});

// An empty id must fail before the query, because `idRubr_getAnagrafica` takes it as "no filter"
// and the first customer would be returned.
test.each(['', '105'])('nobody has the id "%s"', async (id) => {
  await expect(idExt_caricaInfoComSogPerId(db, id, 'S')).rejects.toThrow(`${text('mob.G_ErrSogNonInAnag')} (id: ${id} - S - 0)`);
});

test('mail addresses, also of a prospect with the number of a customer, consignees and the people of a kind', async () => {
  const mails = async (idSogg: string | null, idQel: number) => (await idExt_caricaListaEmail(db, { idSogg, idQel, company: 1 }, true)).map(({ email, nota }) => [email, nota]);
  expect(await mails('104', 0)).toEqual([['info@a.example', null], ['zoe@a.example', 'Rossi Zoe']]);
  // The id "0" counts as no customer. Customer 104 has `id_qel` 71 too, but its address stays out
  // because its `id_sogg` is filled.
  expect(await mails('0', 71)).toEqual([['ada@b.example', 'Ada']]);
  expect((await idRubr_getDestinatariSoggetto(db, '104', 1)).map(({ ragsoc_1 }) => ragsoc_1)).toEqual(['Magazzino']);
  expect((await idRubr_getAnagrafica(db, 'C', '', 1)).map(({ manager_name }) => manager_name)).toEqual(['Ditta 1', 'Prospect']);
});

test('a new prospect gets the terms of the usual reference customer; without one it can have no documents', async () => {
  await storePeople(db, [{ ti: 'P', idc: -8, fn: 'Nuovo' }], 1);
  const { terms: none } = await idExt_caricaInfoComSogPerId(db, -8, 'P');
  await expect(idRub_controllaSogRif(none)).rejects.toThrow(text('mob.Doc_NessunSogRiferimento'));
  await idRub_scriviSogRif(12, [{ ids: '104', infocom: { cdp: 'X' } }]);
  await idRub_scriviSogRif(1, [{ ids: '106', infocom: {} }]);
  // This second write for company 1 removes 106 but leaves the file of company 12. The customers
  // are written as 105, 104 and come back in the order of the `SOGPR` setting.
  await idRub_scriviSogRif(1, [{ ids: '105', infocom: { idsgg: '105' } }, { ids: '104', infocom: { idsgg: '104', cdp: 'RB30', agerif: [{ cod: 'A1', rs1: '' }] } }]);
  expect((await dataFolder.list('Rubrica/SoggRif')).map(({ name }) => name).sort()).toEqual(['12_104.json', '1_104.json', '1_105.json']);
  expect((await referenceCustomers()).map(({ ids }) => ids)).toEqual(['104', '105']);
  // The reference customer's agent A1 is not passed on: agents and price lists are emptied.
  expect(await idRub_controllaSogRif(none)).toEqual({ idsgg: '104', cdp: 'RB30', agerif: [], listini: [], cls: null });
});

test('terms replace only those of the same subject in the same company; discounts without an id are left out', async () => {
  // The discount without `ist` is dropped, and `p2` and `p3` are filled with 0. An empty `iddest`
  // still deletes the consignees stored earlier, since its `idsgg` is in the delete list.
  await device_inserisciSogAddInfo(db, 1, [{ idsgg: '104', cdp: 'BB30', scttlv: [{ ist: 4, psclvt: { p1: 1 } }, { dst: 'Senza id' }] }], [{ idsgg: '104', iddest: [] }]);
  expect(await db.select(sql`SELECT id_ditta, idProsp, cod_pagamento FROM info_com ORDER BY 1, 2`)).toEqual([
    { id_ditta: 1, idProsp: null, cod_pagamento: 'BB30' }, { id_ditta: 1, idProsp: 71, cod_pagamento: 'RB30' }, { id_ditta: 2, idProsp: null, cod_pagamento: 'CONT' },
  ]);
  expect(await db.select(sql`SELECT id_sconto_testa, p1, p2, p3 FROM sco_t_ven`)).toEqual([{ id_sconto_testa: 4, p1: 1, p2: 0, p3: 0 }]);
  expect([await db.select(sql`SELECT * FROM cod_pag_ven`), await idRubr_getDestinatariSoggetto(db, '104', 1)]).toEqual([[], []]);
});

// A contact person is found by surname first, a customer or prospect by its names in the given
// order. The placeholder "--" and outer spaces are dropped, and accents survive the capitals.
test.each([['Mario', 'Rossi', 'C', 'ROSSI MARIO'], ['--', 'Acmè', 'S', 'ACMÈ'], [' Ada ', null, 'U', 'ADA'], ['Bar', 'Sport', 'P', 'BAR SPORT']] as const)(
  '%s, %s of kind %s is found as %s', (first, second, kind, found) => {
    expect(idRubr_calcolaRagSocRic(first, second, kind)).toBe(found);
  });

test('the map searches for a prospect without the code of its country', async () => {
  const opened = vi.fn<(url: string) => void>();
  vi.stubGlobal('open', opened);
  await idRubr_localizzaAnagrafica({ tipo: 'P', indirizzo: 'Via Roma 1', localita: 'Modena', provincia: 'ITMO' } as Person);
  // "ITMO" is shortened to "MO". The pattern is tied only to the end of the address, so it checks
  // the search words and not the map service.
  expect(opened.mock.calls[0]![0]).toMatch(/=Via\+Roma\+1\+Modena\+MO$/);
});
