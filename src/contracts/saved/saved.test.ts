/*
 * Saves, opens, lists and deletes contracts in a database in memory that is filled with the demo
 * configuration and catalogue. Most tests save a `draft`, change tables, settings or the company
 * behind its back, and then check what `loadContract` makes of the stored rows. Up to step 9 a
 * contract is priced anew when it opens, and from step 10 on it comes back as signed, so the
 * `step` of a draft decides which of the two ways a test takes.
 */
import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { unsentWork } from '#core/company/unsent.ts';
import type { SubjectKey } from '#core/of-person.ts';
import { findDeviceNumber } from '#core/server/device-number.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { allOf } from '#ui/source.ts';
import { catalogue } from '../../../backoffice/contracts/catalogue.ts';
import { configuration } from '../../../backoffice/contracts/configuration.ts';
import { importCatalogue } from '../download/catalogue.ts';
import { storeConfiguration } from '../download/configuration.ts';
import { idContrHlv_getContrattiHlv, type SortedBy } from '../list/list.ts';
import { follow, unsentOf } from '../of-person.ts';
import { allContracts, type ContractFilter } from '../rules/contract-filter.ts';
import type { ContractData } from '../rules/contract.ts';
import { withHolder } from '../rules/parties.ts';
import { bought, euros, sale, traded } from '../rules/price/sample.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import { signedFolder } from './folders.ts';
import { loadContract } from './load.ts';
import { deleteContract, idContHlv_salvaContratto } from './save.ts';

/**
 * A date with a time but no zone is read as local time. The date alone would be read as UTC, and
 * could fall on the day before or start at another hour.
 */
const day = (text: string): number => new Date(`${text}T00:00`).getTime();

let db: Database;
// The device number and the company live outside the database, and tests overwrite both: one
// empties the number, another switches to company 4. They are set again here so that no test
// depends on the one before it.
beforeEach(async () => {
  db = await memoryDatabase();
  deviceNumber.value = '7';
  await idAggContr_checkDbVer(db);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  // `A7` in this setting is the agent's code that the first test expects in `cod_agente`.
  company.value = { ...company.value, id: 3, code: 'HV3', settings: { UTEFI: 'AGE_A7_Anna Rossi' } };
  await storeConfiguration(db, 3, configuration);
  await importCatalogue(db, 3, catalogue('small'));
  // Customer 104 exists in two companies under different names. A query that forgets the company
  // would find "Rossi 1" or list a contract twice.
  for (const id_az_mrv of [3, 1]) await insert(db, 'anasog', [{ id_az_mrv, tipo: 'S', id_sogg: '104', rag_soc_1: `Rossi ${id_az_mrv}`, rag_soc_ric: `ROSSI ${id_az_mrv}` }]);
});

/** The hotels of the demo catalogue take turns, so the first suite is in the one that sells, and the second one in the one that is traded in. */
const [first, second] = ['9001', '9002'];
/**
 * The three amounts add up to 9000, which is the price of 10,000 in `draft` less its discount of
 * 10 percent. They fall due on the first of February, March and April.
 */
const plan = [2700, 2700, 3600].map((amount, month) => ({ dscadmilli: day(`2025-0${month + 2}-01`), iscad: euros(amount), cod_tp_pag: 'BN', cod_tp_pag_orig: 'BN' }));
/**
 * Has no `id_app`, so each save of a draft stores another contract. It names no `cod_contratto`
 * either: tests about numbers pass one, because a contract gets its number only once its form is
 * known.
 */
const draft = (fields: Partial<ContractData> = {}): ContractData => sale(
  [bought(10_000, { id_articolo: first, cod_art: 'H1.10.A1', qta: euros(1), p1: 10, data_inizio_per: day('2025-02-20'), data_fine_per: day('2025-02-27') })],
  [], { operazione: 'VEN', hotel: 'H1', dt_ord: day('2025-01-15'), cod_pag: 'R3', tot_imp: euros(9000), righePag: plan, id_intest: '104', tp_intest: 'S', step: 4, ...fields });

test('a contract opens as it was saved, with what the catalogue and the configuration say about it', async () => {
  const { id_app } = await idContHlv_salvaContratto(db, draft());
  const opened = await loadContract(db, id_app!);
  expect(opened).toMatchObject({
    id_ditta: 3, step: 4, stato: 'N', tot_imp: 9000, cod_pag: 'R3', luogo: 'Milano', informativa1: 'N', des_operazione: 'Vendita', cod_contratto: 'CV1',
    intestatario: 'ROSSI 3', dati_intest: { rag_soc_1: 'Rossi 3' }, cod_agente: 'A7', CANTHV: 'Milano',
    righeAcq: [{ cod_hotel: 'H1', des_hotel: 'Alfa', prezzo: 10_000, p1: 10, prezzo_originale: 10_000, anno_prima_consegna: 2026, patto_riacq: 'N' }],
  });
  // The plan is read by date within the down payments and the rest. None of these rows is a down
  // payment, so the order of the dates decides.
  expect(opened.righePag!.map(({ iscad }) => iscad)).toEqual([2700, 2700, 3600]);

  // This time the contract has an id, so its header is updated and its quotas and plan are deleted
  // and written again. A plan of null writes no rows and must come back as null, not as an empty
  // list. The count of one below shows that no second contract was made.
  await idContHlv_salvaContratto(db, { ...opened, righePag: null, step: 3 });
  expect(await loadContract(db, id_app!)).toMatchObject({ step: 3, righePag: null, tot_imp: 9000, righeAcq: [{ id_articolo: first }] });
  expect(await db.select(sql`SELECT id_app FROM contratti_hlv`)).toHaveLength(1);
});

test('a holder who lives where the address book says moves with it, and one who lives elsewhere does not', async () => {
  const known = { indirizzo: 'Via Roma 1', localita: 'Milano', cap: '20100', provincia: 'MI' };
  const [home, away] = [{ ...known, tipo: 'S', id_sogg: '104' } as VsgAnasogRow, { indir_resid_intest: 'Via Verdi 2' }];
  // The second contract gets another street after `withHolder` has filled in the residence, so it
  // no longer agrees with the address book.
  const saved = [await idContHlv_salvaContratto(db, withHolder(draft(), home)), await idContHlv_salvaContratto(db, { ...withHolder(draft(), home), ...away })];
  // Only the address book changes. The first contract can show the new street only if opening
  // takes the residence from there. The second must keep all of its own, also "Milano", although
  // just its street differed.
  await db.run(sql`UPDATE anasog SET indirizzo = 'Via Nuova 3', localita = 'Lodi'`);
  const residences = await Promise.all(saved.map(async ({ id_app }) => {
    const { indir_resid_intest, localit_resid_intest } = await loadContract(db, id_app!);
    return [indir_resid_intest, localit_resid_intest];
  }));
  expect(residences).toEqual([['Via Nuova 3', 'Lodi'], ['Via Verdi 2', 'Milano']]);
});

test('the first contract after an upgrade goes on after those of the older version, which counted elsewhere', async () => {
  const [year, sold] = [new Date().getFullYear(), { operazione: 'VEN', hotel: 'H1', tipo_vendita: 'C' }];
  // Four digits for the device, then the year, then a count of three digits.
  const number = (count: string) => `0007${year}${count}`;
  const numbered = async (cod_contratto: string) => (await idContHlv_salvaContratto(db, draft({ cod_contratto }))).nr_doc_web;
  expect(await numbered('CV1')).toBe(number('000'));
  // These rows bypass `idContHlv_salvaContratto`, so no counter knows them. Device 8 and the year
  // before have a higher count of 50, which must not matter: only numbers that begin with this
  // device and this year are looked at.
  await insert(db, 'contratti_hlv', [
    { ...sold, nr_doc_web: number('004') }, { ...sold, nr_doc_web: `0008${year}050` }, { ...sold, nr_doc_web: `0007${year - 1}050` },
    { ...sold, operazione: 'PER', nr_doc_web: number('009') },
  ]);
  // The highest count is 9, in a contract of another kind, so the next one is 10. `CP1` then gets
  // 12 and not 0, because all kinds share one sequence. The saves must run one after the other, as
  // each count depends on those stored before.
  expect([await numbered('CV1'), await numbered('CV1'), await numbered('CP1')]).toEqual([number('010'), number('011'), number('012')]);
});

test('no two contracts of a device have the same number: not of another kind, of another company, or of a deleted one that may be signed', async () => {
  const year = new Date().getFullYear();
  const save = (cod_contratto: string) => idContHlv_salvaContratto(db, draft({ cod_contratto }));
  const [sold, exchanged] = [await save('CV1'), await save('CP1')];
  await deleteContract(db, exchanged);
  // Only count 0 is left in the table, which would lead to 1 again. The counter of `CP1` still
  // remembers the deleted contract, so this one gets 2.
  const after = await save('CV1');
  company.value = { ...company.value, id: 4 };
  // The counters are asked for the company in use, but the stored numbers are searched across all
  // companies. Count 2 is found there and leads to 3.
  const elsewhere = await save('CV1');
  const again = await idContHlv_salvaContratto(db, elsewhere);
  expect([sold, exchanged, after, elsewhere, again].map(({ nr_doc_web }) => nr_doc_web)).toEqual([0, 1, 2, 3, 3].map((count) => `0007${year}00${count}`));
});

test('a device without a number numbers no contract, and tells why; older contracts tell its number', async () => {
  deviceNumber.value = '';
  const sold = draft({ cod_contratto: 'CV1' });
  await findDeviceNumber(db);
  // The draft needs a `cod_contratto`, or it would be saved without a number and without this
  // check. The user must get this message, which tells the reason, and not just the general one
  // about a failed save.
  await expect(idContHlv_salvaContratto(db, sold)).rejects.toThrow(text('mob.G_NoDeviceNumber'));
  expect(await db.select(sql`SELECT id_app FROM contratti_hlv`)).toEqual([]);
  // This row tells the device number in `id_mob_crea` but has no contract number itself, so the
  // count still starts at 000.
  await insert(db, 'contratti_hlv', [{ id_mob_crea: 7 }]);
  await findDeviceNumber(db);
  expect((await idContHlv_salvaContratto(db, sold)).nr_doc_web).toBe(`0007${new Date().getFullYear()}000`);
});

test('a contract keeps its price when its quotas leave the catalogue, and what is printed about them', async () => {
  const exchange = { operazione: 'PER', hotel_perm: 'H2', righeVen: [traded(8000, { id_articolo: second, cod_art: 'H2.10.A2' })] };
  // These values are stored with the quota. The catalogue comes first when a contract is opened,
  // and they step in once it no longer has the quota.
  const printed = { posti_letto: euros(4), des_tipo_suite: 'Bilocale', prezzo_alberghiero: euros(350) };
  const { id_app } = await idContHlv_salvaContratto(db, draft({ ...exchange, righeAcq: [{ ...draft().righeAcq[0]!, ...printed }] }));
  const { tot_imp } = await loadContract(db, id_app!);
  await db.run(sql`DELETE FROM articoli`);
  // The contract is at step 4, so it is priced anew even without the catalogue, and must reach the
  // same total. "Alfa" is found through `H1`, the part of `cod_art` before the first dot.
  expect(await loadContract(db, id_app!)).toMatchObject({ tot_imp, righeAcq: [{ p1: 10, des_hotel: 'Alfa', ...printed }], righeVen: [{ prezzo_abbattuto: 4500 }] });
});

test('a quota is once in its contract, whatever the company lists twice', async () => {
  const { id_app } = await idContHlv_salvaContratto(db, draft());
  // Each attribute gets a twin with another `id_cls`, and the next statement stores the period of
  // the quota twice. Joins then yield several rows for one quota, which `loadContract` groups by
  // `id_rigo_app`. `toMatchObject` compares the length of a list, so a second quota would fail
  // here.
  await db.run(sql`INSERT INTO attributi (id_az_mrv, area, id_oggetto, cod_cls, id_cls, codice) SELECT id_az_mrv, area, id_oggetto, cod_cls, 77, codice FROM attributi`);
  await db.run(sql`INSERT INTO per_hlv_holval (id_articolo, data_inizio_per, data_fine_per) SELECT id_articolo, data_inizio_per, data_fine_per FROM contratti_hlv_r, (VALUES (1), (2))`);
  expect(await loadContract(db, id_app!)).toMatchObject({ tot_imp: 9000, righeAcq: [{ id_articolo: first, cod_hotel: 'H1' }] });
});

test('what the customer has signed stays, whatever the configuration and the catalogue say later', async () => {
  const { id_app } = await idContHlv_salvaContratto(db, draft({ step: 10 }));
  await storeConfiguration(db, 3, {});
  await db.run(sql`DELETE FROM articoli`);
  const opened = await loadContract(db, id_app!);
  expect(opened).toMatchObject({ cod_pag: 'R3', tot_imp: 9000, totDelta: 9000, righeAcq: [{ id_articolo: first, p1: 10 }] });
  expect(opened.righePag).toHaveLength(3);
  // One step back, the same rows are priced anew. The configuration is empty by now, so the
  // payment code is dropped and the total is 10,000 without the discount. This shows that only the
  // step protected the signed figures above.
  await db.run(sql`UPDATE contratti_hlv SET step = 9`);
  expect(await loadContract(db, id_app!)).toMatchObject({ cod_pag: null, tot_imp: 10_000 });
});

test('a share of 0 in the trade-in is saved as 0', async () => {
  // A test for truth instead of null would store these zeros as none. Step 11 keeps the pricing
  // from replacing them when the contract is opened. Both quotas are the same article and must
  // stay two rows.
  const rows = [4000, 2000].map((price) => traded(price, { id_articolo: second, prezzo_abbattuto: 0, tot_contr_perm: euros(0) }));
  const { id_app } = await idContHlv_salvaContratto(db, { ...draft({ step: 11 }), righeVen: rows });
  expect((await loadContract(db, id_app!)).righeVen).toMatchObject([0, 1].map(() => ({ prezzo_abbattuto: 0, tot_contr_perm: 0 })));
});

test('a failed save leaves the contract as it was; a deleted one leaves nothing behind', async () => {
  const saved = await idContHlv_salvaContratto(db, draft());
  await replaceSettings(db, { CANTHV: '' });
  // An object can't be stored as an amount, so the save fails at the plan, when the header with
  // `H2` is already written and the old quotas are replaced. Only the rollback of the transaction
  // brings back what the next lines expect.
  const broken = { ...saved, hotel: 'H2', righePag: [{ ...plan[0]!, iscad: {} as never }] };
  await expect(idContHlv_salvaContratto(db, broken)).rejects.toThrow('Errore Salvataggio Contratto');
  expect(await loadContract(db, saved.id_app!)).toMatchObject({ hotel: 'H1', righePag: [{}, {}, {}], righeAcq: [{}], CANTHV: null });
  await deleteContract(db, saved);
  // The name of a table can't be a bound parameter, so this query is put together by hand instead
  // of with `sql`.
  for (const table of ['contratti_hlv', 'contratti_hlv_r', 'pagamenti_piano']) expect(await db.select({ text: `SELECT * FROM ${table}`, params: [] })).toEqual([]);
});

test('a deleted contract without documents leaves those of another one with the same number', async () => {
  // Both contracts have the same folder name, as neither has a number of its own and both have the
  // form `CVN`. Only the first has reached the step at which documents are made.
  const [signed, other] = [await idContHlv_salvaContratto(db, draft({ cod_doc: 'CVN', step: 10 })), await idContHlv_salvaContratto(db, draft({ cod_doc: 'CVN' }))];
  const paper = `${signedFolder(signed)}/CV1 - Contratto.pdf`;
  await documentsFolder.write(paper, 'signed');
  // At step 4 the folder can't be its own, so it is left alone. Deleting the signed contract below
  // removes it.
  await deleteContract(db, other);
  expect(await documentsFolder.list(signedFolder(signed))).toHaveLength(1);
  await deleteContract(db, signed);
  expect(await documentsFolder.list(signedFolder(signed))).toEqual([]);
});

test('an unsent contract of an older version, which names no company, keeps its holder and counts as unsent', async () => {
  const { id_app } = await idContHlv_salvaContratto(db, draft({ id_intest: '57', tp_intest: 'P' }));
  await db.run(sql`UPDATE contratti_hlv SET id_ditta = NULL`);
  expect([await unsentOf(db, 3, 'P', ['57']), await unsentWork(db), await unsentWork(db, 3)]).toEqual([['57'], ['Contratti: 1'], ['Contratti: 1']]);
  // Prospect 57 has become customer 104. The contract must follow although its row names no
  // company.
  await follow(db, 3, 57, { tipo: 'S', id: '104' });
  expect(await loadContract(db, id_app!)).toMatchObject({ tp_intest: 'S', id_intest: '104', dati_intest: { rag_soc_1: 'Rossi 3' } });
});

test('the list shows the contracts of the company and old ones without a company, each once', async () => {
  const save = async (fields: Partial<ContractData>, company: number | null = 3): Promise<void> => {
    const { id_app } = await idContHlv_salvaContratto(db, draft(fields));
    // A save always stores the company in use, so another one, or none, has to be written
    // afterwards.
    await db.run(sql`UPDATE contratti_hlv SET id_ditta = ${company} WHERE id_app = ${id_app!}`);
  };
  await save({ cod_doc: 'CVN', dt_ord: 2 });
  await save({ cod_doc: 'CRN', dt_ord: 1, stato: 'S' }, null);
  await save({ cod_doc: 'CVN' }, 1);
  await save({ cod_doc: 'CRR', dt_ord: 3, id_intest: '105' });
  const listed = async (filter: Partial<ContractFilter> = {}, more: { sortedBy?: SortedBy; holder?: SubjectKey } = {}): Promise<string> =>
    (await allOf(idContrHlv_getContrattiHlv(db, { filter: { ...allContracts, ...filter }, ...more }))).map(({ cod_doc, intestatario }) => `${cod_doc} ${intestatario}`).join();
  // The contract of company 1 is missing. The one without a company appears once, with the
  // holder's name from company 3. Customer 105 isn't in the address book, so his contract is
  // listed with null as the name.
  expect(await listed()).toBe('CVN ROSSI 3,CRN ROSSI 3,CRR null');
  expect(await listed({}, { sortedBy: 'dt_ord' })).toBe('CRN ROSSI 3,CVN ROSSI 3,CRR null');
  // Both texts match whatever their case. `CRR` fits the second one, but has no name that could
  // match the first.
  expect(await listed({ intestatario: 'ros', cod_doc: 'cr' })).toBe('CRN ROSSI 3');
  // The status excludes `CRN`, and the holder excludes `CRR`. The id is given as a number here,
  // while contracts hold it as text.
  expect(await listed({ stato: 'N' }, { holder: { tipo: 'S', id: 104 } })).toBe('CVN ROSSI 3');
});
