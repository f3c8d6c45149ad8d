/*
 * Takes contracts through the wizard's logic without its screens, from the first quota to the
 * answer of a simulated back office. The helpers build on each other: `drawUp` leaves a priced
 * draft at step 3, `chooseHolder` adds a person with a photo, `goTo` walks on to a step, and
 * `signAll` signs the documents made on the way. They share the database in `db` and the
 * module-level signals `draft`, `setup` and `completion`. Tests change the server through its
 * address or its people, then compare the draft, the stored rows and what the server received.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { syncContacts } from '#contacts/download/contacts.ts';
import { entryOf, trimmed } from '#contacts/prospects/rules/entry.ts';
import { idP_salvaProspect } from '#contacts/prospects/save.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { settaAziendaDefault } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { getDeviceUUID } from '#device/identity.ts';
import { change as changeThere, person } from '../../../backoffice/contacts/people.ts';
import { filedContracts, reportedNumbers } from '../../../backoffice/contracts/send.ts';
import { signed } from '../../../backoffice/contracts/signing.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idContHlv_syncDatiContratti } from '../download/contracts.ts';
import { holderTexts } from '../papers/texts.ts';
import { idContHlv_caricaContrHlv } from '../papers/signed.ts';
import type { Quota } from '../quotas/quotas.ts';
import { lostQuotas, quotasForSale, quotasOfCustomers } from '../quotas/search.ts';
import { emptyCompletion, opened } from '../rules/completion.ts';
import { contractNumber } from '../rules/number.ts';
import { withHolder, withPayer } from '../rules/parties.ts';
import { noFilter } from '../rules/quota-filter.ts';
import { withHotel, withOperation, withoutQuota, withQuota } from '../rules/quotas.ts';
import { checkNextAbilitato } from '../rules/road.ts';
import { signedFolder } from '../saved/folders.ts';
import { loadContract, partyOf } from '../saved/load.ts';
import { setupOf } from '../saved/setup.ts';
import { idContrHlv_inviaNumeratore, isContractUnanswered } from '../sending/post.ts';
import { completion } from './completion.ts';
import { change, draft, reprice, setup } from './draft.ts';
import { idContrHlv_chiudiMandato, impostaSpedizioneContratto } from './finish.ts';
import { takeOwner } from './owner.ts';
import { idC_elaboraDatePagamentiScad } from './plan.ts';
import { saveParty } from './save-party.ts';
import { saveDraft } from './save.ts';
import { goBack, goOn, stepToComplete } from './steps.ts';

let db: Database;
// Each step needs the one before: the company is set for the new database, the contract data is
// downloaded for it, and the setup is read from what was downloaded. The signals are module state
// and survive a test, so `setup` and `completion` are set here; `draft` is replaced by the tests
// that need a fresh one.
beforeEach(async () => {
  vi.stubEnv('VITE_CONTRACTS_USER', 'demo');
  vi.stubEnv('VITE_CONTRACTS_PASSWORD', 'demo');
  db = await newDevice();
  await settaAziendaDefault(db, 3);
  await idContHlv_syncDatiContratti(db, 3);
  setup.value = await setupOf(db);
  completion.value = emptyCompletion;
});

/** A contract with a trade-in at its third step. */
async function drawUp(): Promise<void> {
  // Starts at step 1 and buys the first quota on offer in H1. One step later it trades in the
  // first customer quota of H2, and another step later it chooses the payment code. The quotas
  // come from the downloaded catalogue, so two calls with unchanged data pick the same ones, which
  // a test below relies on.
  draft.value = {
    tipo_vendita: 'C', step: 1, righeAcq: [], righeVen: [], luogo: 'Milano', informativa1: 'S', taa_con_rid: 'N', risc_bonifico: 'N', patto_riacq: 'N',
    dt_ord: new Date().setHours(0, 0, 0, 0),
  };
  reprice(withHotel(withOperation(draft.value, 'PER', setup.value), 'A', 'H1', setup.value));
  const [bought] = await quotasForSale(db, { ...noFilter, hotel: 'H1' }, draft.value).page(0, 1) as [Quota];
  reprice(withQuota(draft.value, 'A', bought, setup.value));
  await goOn(db);
  reprice(withHotel(draft.value, 'V', 'H2', setup.value));
  const [traded] = await quotasOfCustomers(db, { ...noFilter, hotel: 'H2' }, draft.value).page(0, 1) as [Quota];
  reprice(withQuota(draft.value, 'V', traded, setup.value));
  await goOn(db);
  reprice({ ...draft.value, cod_pag: 'R3' });
}

/** Goes on to the step with a number, and fills in what the steps on the way need. */
async function goTo(step: number): Promise<void> {
  // Compares step numbers instead of counting calls, because the road of a contract can leave
  // steps out. The payments are worked out just before step 4 is left.
  while (draft.value.step! < step) {
    if (draft.value.step === 4) change({ righePag: await idC_elaboraDatePagamentiScad(db, draft.value) });
    await goOn(db);
  }
}

async function signAll(): Promise<void> {
  // Signs each document in place, under the path it was read from. Latin-1 maps every byte to one
  // character and back, so the binary content survives the way through a string.
  for (const { path } of await idContHlv_caricaContrHlv(draft.value)) {
    await documentsFolder.write(path, Buffer.from(signed(Buffer.from(await documentsFolder.read(path)).toString('latin1')), 'latin1'));
  }
}

/** What the documents need of their holder. */
const known = { indirizzo: 'Via Roma 1', localita: 'Milano', cap: '20100', provincia: 'ITMI', cod_fisc: 'RSSMRA85T10A562S', tel: '02 1', email: 'neri@example.it' };
/**
 * Returns the number of the stored prospect. What is passed in `more` replaces the usual values,
 * such as a note that makes the server behave differently.
 */
const saveProspect = (more = {}) => idP_salvaProspect(db, { entry: { ...entryOf(), ...known, rag_soc_1: 'Neri Carla', ...more } });
const rossi = { ...known, tipo: 'S', id_sogg: '104', rag_soc_ric: 'ROSSI' } as VsgAnasogRow;

/** Makes somebody the holder, with a photo of the identity document. */
async function chooseHolder(person: VsgAnasogRow): Promise<void> {
  // The folder of the photos is named after `id_app`, so a draft without one is saved first.
  if (!draft.value.id_app) await saveDraft(db);
  await dataFolder.write(`Conthv/${draft.value.id_app}/INT_1_NERI.jpg`, 'photo');
  // The photos are set after the holder, because choosing another holder drops the photos of the
  // former one.
  draft.value = { ...withHolder(draft.value, person), photos: ['INT_1_NERI.jpg'] };
}

/**
 * What the server has filed for this device, whatever the device itself believes about it.
 */
const sent = () => [...filedContracts(getDeviceUUID()).values()];
const state = async () => (await db.select<{ stato: string }>(sql`SELECT stato FROM contratti_hlv WHERE id_app = ${draft.value.id_app!}`))[0]!.stato;

test('a contract is drawn up, signed and sent; its prospect becomes a customer, and the server gets the amounts of the screen', async () => {
  const prospect = await saveProspect();
  await drawUp();
  await chooseHolder((await partyOf(db, 'P', String(prospect)))!);
  await goTo(10);
  // A photo and a folder left in places that the sending also deals with. The photo must still
  // arrive a single time, as the last check on the files shows.
  await documentsFolder.write(`${signedFolder(draft.value)}/INT_1_NERI.jpg`, 'copy of an older app');
  await dataFolder.write(`Conthv/${draft.value.id_app}/Contr_Firm/paper`, 'folder of an older app');
  // Nothing is signed yet, so the step of the documents cannot be left.
  await expect(goOn(db)).rejects.toThrow('non sono stati completamente firmati');
  await signAll();
  await goOn(db);
  completion.value = { ...emptyCompletion, position: 'nuovo' };
  expect(await impostaSpedizioneContratto(db)).toBe('Contratto registrato');

  expect(await state()).toBe('S');
  const [next] = await quotasForSale(db, { ...noFilter, hotel: 'H1' }).page(0, 1) as [Quota];
  expect(next.id_articolo).not.toBe(draft.value.righeAcq[0]!.id_articolo); // nobody sells it again before the next catalogue
  // The draft is passed without its traded-in quota, so the absence of that quota from the result
  // cannot come from the draft itself.
  const owned = await quotasOfCustomers(db, { ...noFilter, hotel: 'H2' }, { ...draft.value, righeVen: [] }).page(0, 100) as Quota[];
  expect(owned.map(({ id_articolo }) => id_articolo)).not.toContain(draft.value.righeVen[0]!.id_articolo); // nor is this one traded in again
  const { tp_intest, id_intest, tot_imp, righeVen, nr_doc_web } = draft.value;
  // The holder was chosen as a prospect, 'P', and has become a customer in the draft; the next
  // check finds the same in the address book.
  expect(tp_intest).toBe('S');
  expect(await db.select(sql`SELECT tipo, rag_soc_1 FROM anasog WHERE id_sogg = ${id_intest!}`)).toEqual([{ tipo: 'S', rag_soc_1: 'Neri Carla' }]);
  const [document] = sent();
  // A parameter carries either a number or a text; the number counts if there is one, even if it
  // is zero.
  const valuesOf = (code: string) => document!.prm_testa.filter(({ codice }) => codice === code).map(({ valore_c, valore_n }) => valore_n ?? valore_c);
  const [amounts, trade] = [valuesOf('dts_imp_scadenza') as number[], Number(righeVen[0]!.prezzo_abbattuto ?? righeVen[0]!.prezzo)];
  // The trade-in is sent as the last amount. Those before it must add up to the total, compared to
  // eight decimals because sums of floating-point numbers can differ slightly.
  expect(amounts.at(-1)).toBe(trade);
  expect(amounts.slice(0, -1).reduce((sum, each) => sum + each, 0)).toBeCloseTo(Number(tot_imp), 8);
  expect(valuesOf('suffisso')).toEqual([nr_doc_web]);
  // Comes from the position 'nuovo' that was set before the sending.
  expect(valuesOf('notet_T').join('')).toContain('Posizione Cliente : Nuovo');
  const files = valuesOf('ALLENOME').map((name) => String(name).split('/').at(-1));
  expect(files).toContain('CP1 - Contratto con permuta.pdf');
  expect(files.filter((name) => name === 'INT_1_NERI.jpg')).toHaveLength(1);
  // Moves the order date far back and downloads again: a sent contract must go on blocking its
  // quota, even when its date is older than the catalogue.
  await db.run(sql`UPDATE contratti_hlv SET dt_ord = ${new Date(2020, 0).getTime()}`); // it was begun long before
  await idContHlv_syncDatiContratti(db, 3); // the catalogue may be older than the contract
  expect((await lostQuotas(db, draft.value.righeAcq)).map(({ contract }) => contract)).toEqual([nr_doc_web]);
});

test('the photos of a former holder go only with the save that stores another one', async () => {
  await drawUp();
  // A person with just the fields that matter here; the cast gets it past the type of a full row.
  const holder = (id: string) => withHolder(draft.value, { tipo: 'S', id_sogg: id, rag_soc_ric: id } as never);
  draft.value = holder('104');
  await goTo(5);
  // The prefix tells whose photo it is: INT for the holder, FAT for the one who gets the invoices.
  const names = ['INT_1_ROSSI.jpg', 'FAT_1_NERI.jpg'];
  for (const name of names) await dataFolder.write(`Conthv/${draft.value.id_app}/${name}`, 'photo');
  const photos = async () => (await loadContract(db, draft.value.id_app!)).photos;
  draft.value = await loadContract(db, draft.value.id_app!);
  // Another person than the holder, so that a change of holder leaves the payer and his photo
  // alone.
  draft.value = withPayer(draft.value, { tipo: 'S', id_sogg: '105' } as never);
  change({ photos: names });
  await saveDraft(db);
  draft.value = holder('106');
  // At this point the draft and the stored contract differ on purpose: the draft has lost the
  // photo of the holder, while both are still stored. The save that follows brings them together.
  // The names are sorted because the order in which they are read back does not matter.
  expect([draft.value.photos, (await photos())!.toSorted()]).toEqual([['FAT_1_NERI.jpg'], names.toSorted()]); // the user may leave without saving
  await saveDraft(db);
  expect(await photos()).toEqual(['FAT_1_NERI.jpg']);
});

test('a contract whose holder has lost the tax code opens where it is missing, and no documents are made without it', async () => {
  const prospect = await saveProspect();
  await drawUp();
  await chooseHolder((await partyOf(db, 'P', String(prospect)))!);
  await goTo(9);
  await saveDraft(db);
  const { id_app } = draft.value;
  // Loads the contract anew each time, so a change in the address book counts although the draft
  // in memory knows nothing of it.
  const step = async () => stepToComplete(db, await loadContract(db, id_app!));
  expect(await step()).toBe(10);
  // Empties the tax code in the address book alone; the stored contract is not touched.
  await db.run(sql`UPDATE anasog SET cod_fisc = NULL`);
  expect(await step()).toBe(5);
  draft.value = await loadContract(db, id_app!);
  // From step 9 this leads to the making of the documents, which finds the gap first and goes to
  // step 5. The empty list shows that no document was written.
  await goOn(db);
  expect([draft.value.step, await idContHlv_caricaContrHlv(draft.value)]).toEqual([5, []]);
});

test('what is corrected about a customer in a contract survives a whole download until the contract is sent', async () => {
  await syncContacts(db, 3);
  await drawUp();
  await saveDraft(db);
  draft.value = withHolder(draft.value, (await partyOf(db, 'S', '104'))!);
  // Reads the address book, not the draft, since that is where a download could overwrite the
  // correction.
  const tel = async () => (await partyOf(db, 'S', '104'))!.tel;
  const before = await tel();
  // Only the phone number differs from what the draft holds, so it alone counts as corrected.
  await saveParty(db, 'INT', { ...entryOf(draft.value.dati_intest), tel: '02 999' });
  await syncContacts(db, 3);
  expect([await tel(), (await loadContract(db, draft.value.id_app!)).dati_intest!.modificato]).toEqual(['02 999', 1]);
  // Marks the contract as sent directly in the table. From then on the correction is no longer
  // protected, and the next download brings back the number of the server.
  await db.run(sql`UPDATE contratti_hlv SET stato = 'S'`);
  await syncContacts(db, 3);
  expect(await tel()).toBe(before);
});

test('a holder without a country counts as Italian, but the office can move him abroad although his phone number was corrected in the contract', async () => {
  const surroundings = { countries: new Map([['IT', 'Italia'], ['AT', 'Austria']]), people: new Map<string, string>(), ownerOptions: '', today: 0 };
  // Prints from the stored contract, so that each call sees what the last download or correction
  // left in the database.
  const printed = async () => holderTexts(await loadContract(db, draft.value.id_app!), surroundings);
  // Empties the country on the server before the first download, so that the holder reaches the
  // contract without one.
  changeThere(onServer(3), 'S', '104', { fields: { na: '' } });
  await syncContacts(db, 3);
  await drawUp();
  draft.value = withHolder(draft.value, (await partyOf(db, 'S', '104'))!);
  await saveParty(db, 'INT', trimmed({ ...entryOf(draft.value.dati_intest), tel: '02 999' }));
  expect(await printed()).toMatchObject({ int_nazionalita: 'Italia', int_telefono: '02 999' });
  changeThere(onServer(3), 'S', '104', { fields: { ind: 'Graben 1', ci: 'Wien', pr: 'W', na: 'AT' } });
  await syncContacts(db, 3);
  // The two sides are merged field by field: town and country come from the office, the phone
  // number from the contract.
  expect(await printed()).toMatchObject({ int_localita_domi: 'Wien', int_nazionalita: 'Austria', int_telefono: '02 999' });
});

test('who corrects a phone number in a contract does not undo the address that a download has brought meanwhile', async () => {
  // The prospect is sent first, because the server needs to know him before the office can change
  // him there; `id` is his number on the server.
  const { id } = await idP_spedisciProspectToMrv(db, await saveProspect());
  // The space at the end is there on purpose. `trimmed` removes it later, so the address in the
  // entry differs from the one in the draft although nobody has corrected it, and that must not
  // count as a correction.
  changeThere(onServer(3), 'P', String(id), { fields: { ind: 'Via Roma 1 ' } });
  await syncContacts(db, 3);
  await drawUp();
  await saveDraft(db);
  const stored = async () => (await partyOf(db, 'P', String(id)))!;
  // The draft takes the holder before the second download, so it still has the old address when
  // the phone number is corrected.
  draft.value = withHolder(draft.value, await stored());
  changeThere(onServer(3), 'P', String(id), { fields: { ind: 'Via Nuova 9' } });
  await syncContacts(db, 3);
  await saveParty(db, 'INT', trimmed({ ...entryOf(draft.value.dati_intest), tel: '02 999' }));
  await idP_spedisciProspectToMrv(db, Number(id));
  // The address book and the draft must both end up with the downloaded address and the corrected
  // number.
  expect([await stored(), draft.value.dati_intest]).toMatchObject(Array(2).fill({ indirizzo: 'Via Nuova 9', tel: '02 999' }));
  expect(person(onServer(3), 'P', String(id))).toMatchObject({ ind: 'Via Nuova 9', op: '02 999' });
});

test('a contract keeps its holder when something else has sent the prospect meanwhile', async () => {
  const prospect = await saveProspect();
  await drawUp();
  await chooseHolder((await partyOf(db, 'P', String(prospect)))!);
  // Sends the prospect behind the back of the draft, which still refers to him by his number on
  // the device.
  await idP_spedisciProspectToMrv(db, prospect);
  await goTo(10);
  // The holder and the payer both follow to the number from the server, and the name shows that it
  // is still the same person.
  expect(await loadContract(db, draft.value.id_app!)).toMatchObject({ id_intest: '900', id_sogfat: '900', dati_intest: { rag_soc_1: 'Neri Carla' } });
  await signAll();
  await goOn(db);
  await impostaSpedizioneContratto(db);
  expect(draft.value.tp_intest).toBe('S');
});

test('after a lost answer the contract is unsent, and the user can know that it may have arrived; without its documents it is not sent', async () => {
  await drawUp();
  await chooseHolder(rossi);
  await goTo(10);
  await signAll();
  await goOn(db);
  // The server files the contract, but its answer gets lost. That is why one contract has arrived
  // while the device still has it as 'N'.
  address.value = serverAddress(['lost=putContrHlv']);
  await expect(impostaSpedizioneContratto(db)).rejects.toThrow('CAMPAGNE - 4');
  expect([await state(), await isContractUnanswered(db, draft.value.id_app!), sent().length]).toEqual(['N', true, 1]);
  address.value = serverAddress(['refused=putContrHlv']);
  await expect(impostaSpedizioneContratto(db)).rejects.toThrow('CAMPAGNE - 4');
  // A refusal does not settle the question of the lost answer, so the doubt has to stay.
  expect(await isContractUnanswered(db, draft.value.id_app!)).toBe(true); // the server refuses a second one with the same quotas
  address.value = serverAddress();
  // Removes the signed documents from the device while the server works normally again, so the
  // failure that follows comes from the device. The count of one shows that nothing more was sent.
  await documentsFolder.remove('Contratti_Firmati');
  await expect(impostaSpedizioneContratto(db)).rejects.toThrow('Mancano documenti firmati');
  expect(sent()).toHaveLength(1);
});

test('a sending that fails can be repeated after the contract was opened again: the customer is still a new one, and the signed documents count, whatever form is used now', async () => {
  // Two prospects with different tax codes. The note on the second makes the server refuse him, so
  // the sending breaks off after the holder has been dealt with.
  const [prospect, payer] = [await saveProspect(), await saveProspect({ cod_fisc: 'NRECRL80A41F205K', note: '#refuse' })];
  await drawUp();
  await chooseHolder((await partyOf(db, 'P', String(prospect)))!);
  draft.value = withPayer(draft.value, (await partyOf(db, 'P', String(payer)))!);
  change({ photos: [...draft.value.photos!, 'FAT_1_NERI.jpg'] });
  await goTo(10);
  await signAll();
  await goOn(db);
  completion.value = { ...emptyCompletion, position: 'riferito' };
  await expect(impostaSpedizioneContratto(db)).rejects.toThrow('Richiesta rifiutata');
  // Removes the cause of the refusal, so that the second attempt can succeed.
  await db.run(sql`UPDATE anasog SET note = NULL`);
  // Another form is in force from now on. The documents signed under the former one must still be
  // found for the second attempt.
  await db.run(sql`UPDATE per_hlv_matrice SET cod_contratto = 'NEW'`);
  draft.value = await loadContract(db, draft.value.id_app!);
  // The holder has become a customer through the failed attempt. On opening, the position
  // 'riferito' is kept all the same, whereas another customer as holder starts with 'reale'.
  expect([draft.value.tp_intest, opened(emptyCompletion, draft.value, '').position]).toEqual(['S', 'riferito']);
  expect(opened(emptyCompletion, withHolder(draft.value, { tipo: 'S', id_sogg: '104' } as never), '').position).toBe('reale');
  expect(await impostaSpedizioneContratto(db)).toBe('Contratto registrato');
});

test('a contract waits until its prospect is a customer', async () => {
  // The note makes the server keep him a prospect even after he has been sent, so the contract
  // must not go out although all is signed.
  const prospect = await saveProspect({ note: '#still-prospect' });
  await drawUp();
  await chooseHolder((await partyOf(db, 'P', String(prospect)))!);
  await goTo(10);
  await signAll();
  await expect(impostaSpedizioneContratto(db)).rejects.toThrow('Non è ancora un cliente');
});

test('a quota that somebody else has bought, that has changed hands, or that is in a contract to be signed, is found in the other contracts with it', async () => {
  await drawUp();
  await saveDraft(db);
  const { id_app } = draft.value;
  // Gives a short text for the quotas lost to the stored contract: the letter of the row, then the
  // number of the contract that has the quota, if one does. 'A' alone means a bought quota that is
  // gone without such a contract. The contract itself is excluded, or it would find its own
  // quotas.
  const lost = async () => {
    const { righeAcq, righeVen } = await loadContract(db, id_app!);
    return (await lostQuotas(db, [...righeAcq, ...righeVen], id_app!)).map(({ quota, contract }) => quota.tipo_riga + (contract ?? '')).join();
  };
  expect(await lost()).toBe('');
  // Draws up a second contract with the same quotas. As long as its documents are not made, it
  // takes nothing from the first.
  await drawUp();
  await chooseHolder(rossi);
  expect(await lost()).toBe('');
  await goTo(10);
  const { nr_doc_web } = draft.value;
  expect(await lost()).toBe(`A${nr_doc_web},V${nr_doc_web}`);
  await goBack(db);
  // `goBack` saves before it changes the step, so the step it went back to is stored by this
  // second save.
  await saveDraft(db);
  // Now the catalogue itself takes the bought quota away. The change of owner further down does
  // the same to the traded-in one.
  await db.run(sql`UPDATE per_hlv_holval SET disp_immob = NULL`);
  expect(await lost()).toBe('A');
  await db.run(sql`UPDATE per_hlv_holval SET proprietario = 1`);
  expect(await lost()).toBe('A,V');
});

test('what the customer has signed is sent, whatever the company allows later; back at an earlier step the contract is priced anew', async () => {
  await drawUp();
  await chooseHolder(rossi);
  await goTo(10);
  const { id_app, righePag, tot_imp } = draft.value;
  // From here the server allows less. The new rules are downloaded and the setup is read again, so
  // the contract is loaded under conditions other than those it was signed under.
  address.value = serverAddress(['stricter']);
  await idContHlv_syncDatiContratti(db, 3);
  setup.value = await setupOf(db);
  draft.value = await loadContract(db, id_app!);
  // The total and the payments are those from before the download: loading a contract at the step
  // of the documents does not price it again.
  expect(draft.value).toMatchObject({ cod_pag: 'R3', tot_imp, righePag: righePag!.map(({ iscad }) => ({ iscad })) });
  await goBack(db);
  // Leaving the documents backwards prices the contract with the present values, and the payment
  // chosen before is dropped.
  expect(draft.value).toMatchObject({ step: 9, cod_pag: null, righePag: null });
  await goOn(db);
  // Going on from step 9 does not reach the documents, because the contract lacks a payment again;
  // it lands on the step where that is chosen.
  expect(draft.value.step).toBe(3);
  expect(checkNextAbilitato(draft.value, setup.value, completion.value)).toBe(false);
});

test('the number of a contract counts for its own year, even if the contract is sent in the next one', async () => {
  // The year and the counter are taken from the number of the contract: 2020 and 57 are reported,
  // whatever year it is today.
  await idContrHlv_inviaNumeratore(db, { ...draft.value, cod_contratto: 'CV1', nr_doc_web: contractNumber(deviceNumber.value, 2020, 57) });
  expect(reportedNumbers(getDeviceUUID())).toEqual([{ cod: 'CV1', ies: '2020', val: 57 }]);
});

test('a mandate belongs to the owner of its last quota, and keeps nothing of another one; it is signed and closed on the device, and never sent', async () => {
  draft.value = { tipo_vendita: 'M', step: 1, righeAcq: [], righeVen: [], luogo: 'Milano', patto_riacq: 'N', dt_ord: new Date().setHours(0, 0, 0, 0) };
  reprice(withHotel(withOperation(draft.value, 'RIV', setup.value), 'V', 'H2', setup.value));
  // Puts the owners of the quotas into the address book, where `takeOwner` looks for them.
  // DISTINCT keeps an owner of several quotas from being added twice.
  await db.run(sql`
    INSERT INTO anasog (id_az_mrv, tipo, id_sogg, rag_soc_1, indirizzo, localita, cap, provincia, cod_fisc, tel, email)
    SELECT DISTINCT 3, 'S', CAST(intestatario AS TEXT), 'Owner', 'Via Roma 1', 'Milano', '20100', 'MI', 'X', '02 1', 'x@example.it' FROM per_hlv_holval WHERE intestatario > 0`);
  const quotas = await quotasOfCustomers(db, { ...noFilter, hotel: 'H2' }, draft.value).page(0, 50) as Quota[];
  const quota = quotas[0]!;
  // A quota of a different owner, needed below to see the mandate change hands.
  const other = quotas.find(({ intestatario }) => intestatario !== quota.intestatario)!;
  reprice(withQuota(draft.value, 'V', quota, setup.value));
  await takeOwner(db);
  const own = { tp_intest: 'S', id_intest: String(quota.intestatario), id_sogfat: String(quota.intestatario) };
  expect(draft.value).toMatchObject(own);
  const offered = await quotasOfCustomers(db, { ...noFilter, hotel: 'H2' }, draft.value).page(0, 50) as Quota[];
  expect([...new Set(offered.map(({ intestatario }) => intestatario))]).toEqual([quota.intestatario]); // a mandate names one owner only
  // Kept so that the test can return to the state with one quota after trying an owner who is
  // unknown.
  const before = draft.value;
  reprice(withQuota(withoutQuota(before, before.righeVen[0]!, setup.value), 'V', { ...other, intestatario: 1 }, setup.value));
  await takeOwner(db);
  expect(draft.value).toMatchObject({ id_intest: null, id_sogfat: null }); // this owner is not in the address book
  draft.value = before;
  // Saved so that the draft has an `id_app`, which the path of the photo further down needs.
  await saveDraft(db);
  // Adds the quota directly, past the search, which would not offer one of another owner. The
  // mandate then follows the quota added last.
  reprice(withQuota(draft.value, 'V', other, setup.value));
  await takeOwner(db);
  expect(draft.value.id_intest).toBe(String(other.intestatario));
  await dataFolder.write(`Conthv/${draft.value.id_app}/INT_1_OTHER.jpg`, 'photo');
  change({ iban: 'IT60X0542811101000000123456', agenzia: 'Centro', photos: ['INT_1_OTHER.jpg'] });
  // Without the second quota, the first one is the last again. Its owner returns, and the bank
  // details and photos entered for the other one must be gone.
  reprice(withoutQuota(draft.value, draft.value.righeVen[1]!, setup.value));
  await takeOwner(db);
  expect(draft.value).toMatchObject({ ...own, iban: null, agenzia: null, photos: [] });
  change({ photos: ['INT_1_OWNER.jpg'] });
  await goTo(10);
  expect((await idContHlv_caricaContrHlv(draft.value)).map(({ name }) => name)).toContain('MR2 - Mandato.pdf');
  // Closing also asks for signed documents; it succeeds after `signAll` and one more step.
  await expect(idContrHlv_chiudiMandato(db)).rejects.toThrow('Mancano documenti firmati');
  await signAll();
  await goOn(db);
  await idContrHlv_chiudiMandato(db);
  // The state 'S' is reached here without any sending, as the empty list from the server shows.
  expect([draft.value.step, await state(), sent().length]).toEqual([11, 'S', 0]);
});
