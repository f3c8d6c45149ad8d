import { PDFDocument, PDFRadioGroup, PDFTextField } from '@cantoo/pdf-lib';
import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { configuration } from '../../../backoffice/contracts/configuration.ts';
import { form } from '../../../backoffice/contracts/forms.ts';
import { signed } from '../../../backoffice/contracts/signing.ts';
import { storeConfiguration } from '../download/configuration.ts';
import type { ContractData } from '../rules/contract.ts';
import { bought, euros, sale, traded } from '../rules/price/sample.ts';
import { signedFolder } from '../saved/folders.ts';
import { idContHlv_salvaContratto } from '../saved/save.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import { popolaArrayPerPdf } from './make.ts';
import { idContHlv_caricaContrHlv } from './signed.ts';

let chosen: File;
vi.mock('#device/pick-file.ts', () => ({ pickFile: async () => chosen }));

const day = (text: string): number => new Date(`${text}T00:00`).getTime();

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await idAggContr_checkDbVer(db);
  deviceNumber.value = '7';
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  company.value = { ...company.value, id: 3, code: 'HV3', settings: { CONAZ: '1:104_2:105' } };
  await storeConfiguration(db, 3, configuration);
  for (const { cmod, desc } of configuration.mod_hlv) await dataFolder.write(`Conthv/DOC/${cmod}.pdf`, new Uint8Array(form(desc, 2)));
});

const holder = { tipo: 'S', rag_soc_ric: 'KOWALSKI ŁUCJA', rag_soc_1: 'Kowalski Łucja', rag_soc_2: 'Sas', provincia: 'ITMI', tel2: '0212' } as VsgAnasogRow;
const draft = (fields: Partial<ContractData> = {}): ContractData => ({
  ...sale([bought(10_000, { cod_art: 'H1.12.A', des_hotel: 'Alfa', proprietario: 105, data_inizio_per: day('2027-01-20'), data_fine_per: day('2027-01-27') })]),
  hotel: 'H1', cod_doc: 'CVN', dt_ord: day('2026-12-23'), tot_imp: euros(9000), dati_intest: holder, dati_sogfat: holder, prov_resid_intest: 'ITMI',
  cod_contratto: 'CV1', cod_doc_privacy: 'PRI', cod_ord_bon: 'BON', cod_sepa_alb: 'SDA', cod_sepa_immob: 'SDI', cod_all_perm: 'ALL', taa_con_rid: 'S', patto_riacq: 'N',
  risc_bonifico: 'S', righePag: [4500, 4500, 0].map((amount, i) => ({ dscadmilli: day(`2027-0${i + 1}-05`), iscad: euros(amount), cod_tp_pag: 'bn', cod_tp_pag_orig: 'bn' })), ...fields,
});

const make = async (fields: Partial<ContractData> = {}): Promise<ContractData> =>
  idContHlv_salvaContratto(db, await popolaArrayPerPdf(db, await idContHlv_salvaContratto(db, draft(fields))));
const namesOf = async (contract: ContractData): Promise<string[]> => (await idContHlv_caricaContrHlv(contract)).map(({ name }) => name);

/** What stands in the fields of a document. */
async function fieldsOf(contract: ContractData, name: string): Promise<string> {
  const pdf = await PDFDocument.load(await documentsFolder.read(`${signedFolder(contract)}/${name}`));
  return pdf.getForm().getFields().map((field) => (field instanceof PDFTextField ? field.getText() : field instanceof PDFRadioGroup ? `${field.getName()}=${field.getSelected()}` : '')).join('\n');
}

test('a contract has the documents that its payments need, each filled with what it says', async () => {
  const contract = await make({ patto_riacq: 'T', iban: 'IT60 X054 2811 1010 0000 0123 456' }); // is from another operation: for this one there is no such pact
  expect(await namesOf(contract)).toEqual([
    'BON - Ordine di bonifico - 1.pdf', 'BON - Ordine di bonifico - 2.pdf', 'CV1 - Contratto.pdf', 'PRI - Privacy D.Lgs. 196_2003.pdf', 'SDA - SEPA tariffa alberghiera.pdf',
  ]);
  const paper = await fieldsOf(contract, 'CV1 - Contratto.pdf');
  for (const text of [
    'KOWALSKI ŁUCJA, nato il Vedi Doc. Allegato', 'Fatturazione: Kowalski Łucja Sas,', '(MI)', 'Alfa 12 A 0,000 2028', '05/02/27 4.500,00 Bonifico', 'Da pagare: 9.000,00 - totale 9.000,00 (novemila', 'IBAN IT60X0542811101000000123456 -',
    `mandato IT01H1IV${contract.nr_doc_web} IT01H1AV${contract.nr_doc_web}`, 'Group6=vero2', 'Group7=vero2',
  ]) expect(paper).toContain(text);
  expect(paper).not.toContain('<');
  expect(await fieldsOf(contract, 'BON - Ordine di bonifico - 2.pdf')).toContain('Bonifico: 4.500,00 il 05/02/27');
  const [first] = await idContHlv_caricaContrHlv(contract);
  expect(first).toMatchObject({ firmati: 0, non_firmati: 2 });
  await documentsFolder.write(first!.path, Buffer.from(signed(Buffer.from(await documentsFolder.read(first!.path)).toString('latin1')), 'latin1'));
  expect((await idContHlv_caricaContrHlv(contract))[0]).toMatchObject({ firmati: 2, non_firmati: 0 });
  await documentsFolder.write(first!.path, new Uint8Array(100)); // another program was killed while it stored the signed document
  await expect(idContHlv_caricaContrHlv(contract)).rejects.toThrow(text('mob.Cohv_ErroreControlloDocumenti'));
});

test('the signed copy of one document is not taken for another one, even if both say the same', async () => {
  const anew: string = './signed.ts?chosen'; // tests before this one may have loaded it for a page, where the user chooses
  const { takeBack } = await import(anew) as typeof import('./signed.ts');
  const contract = await make();
  const papers = await idContHlv_caricaContrHlv(contract);
  const [main, privacy] = ['CV1', 'PRI'].map((code) => papers.find(({ name }) => name.startsWith(code))!);
  const copy = signed(Buffer.from(await documentsFolder.read(privacy!.path)).toString('latin1'));
  const choose = (name: string) => { chosen = new File([Buffer.from(copy, 'latin1')], name); };
  choose(privacy!.name.replace('.pdf', ' (1).pdf'));
  await expect(takeBack(main!, papers)).rejects.toThrow(text('mob.Qst_noFileCorrispon'));
  await takeBack(privacy!, papers);
  expect((await idContHlv_caricaContrHlv(contract)).filter(({ firmati }) => firmati > 0).map(({ name }) => name)).toEqual([privacy!.name]);
  choose('Scan 7.pdf');
  await takeBack(privacy!, papers);
});

test('each traded-in contract has an annex with its own value', async () => {
  const trade = (price: number, contract: string) => traded(price, { num_contr_perm: contract, prezzo_abbattuto: price / 2, cod_art: 'H2.1.B', data_contr_perm: day('2019-05-01') });
  const contract = await make({ informativa1: 'S', rogitato_SN: 'RN', righeVen: [trade(4000, 'C-1'), trade(2000, 'C-2'), trade(1000, 'C-1')] });
  const annexes = (await namesOf(contract)).filter((name) => name.startsWith('ALL'));
  expect(annexes).toHaveLength(2);
  expect(await fieldsOf(contract, annexes[0]!)).toContain('contratto C-1 del 01/05/2019, : 2.500,00');
  expect(await fieldsOf(contract, annexes[0]!)).toContain('Allegati: 2.500,00 1.000,00');
  expect(await fieldsOf(contract, annexes[0]!)).toContain('Group1=undefined'); // the earlier owner is none of those that the form knows
  expect(await fieldsOf(contract, 'CV1 - Contratto.pdf')).toContain('totale 12.500,00');
});

test('two contracts with the same number have folders of their own; a missing form leaves no documents behind', async () => {
  const first = await make();
  const second = await make({ cod_contratto: 'CP1', nr_doc_web: first.nr_doc_web! });
  expect(await namesOf(first)).toContain('CV1 - Contratto.pdf');
  expect(await namesOf(second)).toContain('CP1 - Contratto con permuta.pdf');
  const renumbered = await popolaArrayPerPdf(db, { ...first, nr_doc_web: '00072026009' });
  expect([renumbered.suff, (await namesOf(first)).length, (await namesOf(renumbered)).length]).toEqual(['00072026009 - CVN', 0, 5]);
  await dataFolder.remove('Conthv/DOC/SDA.pdf');
  await expect(popolaArrayPerPdf(db, second)).rejects.toThrow('Errore Creazione PDF (1)');
  expect([(await namesOf(renumbered)).length, (await namesOf(second)).length]).toEqual([5, 0]);
});
