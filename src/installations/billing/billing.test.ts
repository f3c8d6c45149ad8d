import { beforeEach, expect, test, vi } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { idPra_getPraticheDoc } from '#cases/detail/documents.ts';
import { downloadCases } from '#cases/download/run.ts';
import { caseWith } from '#cases/list/query.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { documentsOf } from '#documents/list/documents.ts';
import { anyDocument } from '#documents/list/filter.ts';
import { tell } from '#ui/dialogs.ts';
import { answer } from '../../../backoffice/answer.ts';
import { caseWith as caseOnServer, linkDocument } from '../../../backoffice/cases/demo.ts';
import { workOf as onServerNow } from '../../../backoffice/installations/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { answerSheets } from '../../../test/alerts.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import type { Installation } from '../tree/node.ts';
import { leadingTo } from '../tree/rules/tree.ts';
import { workOf } from '../work/list.ts';
import type { WorkRow } from '../work/rules/work-row.ts';
import { idImp_eliminaRicambio, idImp_salvaRicambio } from '../work/save.ts';
import { idImp_inviaPraticheArt, inTurn } from '../work/upload.ts';
import { idImp_generaDocumentoRicambi } from './generate.ts';
import { paymentChoices } from './rules/payments.ts';
import { billingRows, selectableWith, sumsOf, type BillingRow } from './rules/rows.ts';

const CASE = 100_001;
let db: Database;
let head: CaseListRow;
let installation: Installation;
beforeEach(async () => {
  vi.mocked(tell).mockClear();
  db = await newDevice();
  await downloadCases(db, 1, { subjects: false });
  head = (await caseWith(db, CASE))!;
  installation = await idImp_caricaImpiantoPratica(db, head);
});

const hours = {
  id_pratica_art_app: null, id_pratica_t: CASE, id_pratica_imp_r: null, tipo_rigo: 'F', article: { id_articolo: '1498' } as PricedArticle, qta: 2, importo: 10 as never, sn_garanzia: 'N',
} as Partial<WorkRow> as WorkRow;
const document = { tipo_doc: 'ORD', data_generazione: 1, id_esercizio: 11, cod_pagamento: 'CONT', id_destinatario: '-1' } as const;
const bill = (...rows: number[]) => idImp_generaDocumentoRicambi(db, head, rows, document);

test('the work is listed below the parts that it belongs to, and a part selects all that can be billed below it', async () => {
  await idImp_salvaRicambio(db, head, hours);
  await inTurn(async () => {}); // until it is sent
  const work = await workOf(db, head);
  const rows = leadingTo(billingRows(installation.nodes, work), ({ work }) => work !== undefined);
  const name = ({ livello, node, work }: BillingRow): string => `${livello} ${node?.titolo ?? node?.descr ?? work?.qta ?? 'all'}`;
  expect(rows.map(name)).toEqual([
    '-1 all', '0 2', '0 Ascensore scala A', '1 Locale macchine', '2 Argano con motore di trazione 7,5 kW', '3 1', '3 12', '3 Freno elettromagnetico 24 V a due bobine', '4 1',
  ]);
  expect([0, 1, 2, 4, 6, 7].map((at) => selectableWith(rows, rows[at]!).map(({ work }) => work!.qta))).toEqual([[2, 1, 12], [2], [1, 12], [1, 12], [12], []]);
  expect(sumsOf(work)).toEqual({ all: 140, billed: 42, left: 98 });
});

test('work on the case as a whole is listed and billed once, also if the installation has parts without an id and the work no type', async () => {
  head = (await caseWith(db, 100_005))!;
  installation = await idImp_caricaImpiantoPratica(db, head);
  const work = await workOf(db, head);
  const rows = billingRows(installation.nodes, work);
  expect(installation.nodes.filter(({ id_pra_imp_r }) => id_pra_imp_r === null)).toHaveLength(7);
  expect(rows.flatMap(({ work, livello }) => (work ? [[livello, work.tipo_rigo, work.imp_netto_rigo]] : []))).toEqual([[0, 'V', 20], [0, null, 25], [0, null, 42], [3, 'F', 42], [3, 'R', 36], [4, 'F', 42]]);
  expect(work.flatMap(({ documents }) => JSON.parse(documents) as string[])).toEqual(['ORD', 'ORD 12']); // the first one has no number
  const billable = selectableWith(rows, rows[0]!).map(({ work }) => work!.id_pratica_art_app);
  await bill(...billable);
  expect([billable.length, sumsOf(await workOf(db, head))]).toEqual([4, { all: 207, billed: 207, left: 0 }]);
});

test('rows are billed as they are now, and only once, also if the answer gets lost', async () => {
  const [first, second] = await workOf(db, head);
  address.value = serverAddress(['missing=inviaPraticheArt']);
  await db.runMany('UPDATE pratiche_art SET qta = 7, sn_modificato = \'S\', whenlog = 9e12 WHERE id_pratica_art_app = ?', [[first!.id_pratica_art_app]]);
  await expect(bill(first!.id_pratica_art_app)).rejects.toThrow(text('mob.G_ImpossibileInviareDati'));

  address.value = serverAddress(['lost=generaDocRicambi']);
  await expect(bill(first!.id_pratica_art_app)).rejects.toThrow('GENDOCRIC');
  address.value = serverAddress();
  await bill(first!.id_pratica_art_app);
  await bill(first!.id_pratica_art_app, second!.id_pratica_art_app);
  const [billed, open] = onServerNow(onServer(), CASE);
  const name = `ORD ${billed!.pratiche_doc[0]!.nr_doc_web}`;
  expect(tell).toHaveBeenLastCalledWith(expect.stringMatching(new RegExp(`: ${name}$`)));
  expect([billed!.qta, billed!.pratiche_doc, open!.pratiche_doc, (await workOf(db, head))[0]!.documents]).toEqual([7, [expect.anything()], [], JSON.stringify([name])]);
});

/** A server that sends only the work on parts of an installation. */
const withoutWhole = async (url: string, init: RequestInit): Promise<Response> => {
  const response = await answer(new Request(url, init));
  if (!url.includes('getImpiantoByIdPratica')) return response;
  return Response.json(JSON.parse(await response.text(), (name, value) => (name === 'pra_art' ? (value as WorkRow[]).filter(({ id_pratica_imp_r }) => id_pratica_imp_r) : value)));
};

test.each([
  ['a part', 'corrects', 1_000_010_003], ['a part', 'deletes', 1_000_010_003], ['the case as a whole', 'corrects', null], ['the case as a whole', 'deletes', null],
] as const)('work on %s that the user %s after a lost answer stays in its document as it was billed', async (_, change, id_pratica_imp_r) => {
  vi.stubGlobal('fetch', withoutWhole);
  const save = (own: Partial<WorkRow>) => idImp_salvaRicambio(db, head, { ...hours, id_pratica_imp_r, ...own });
  await save({});
  await inTurn(async () => {});
  const stored = async () => (await workOf(db, head)).filter(({ id_pratica_art }) => id_pratica_art! >= CASE * 100_000 + 50_000);
  const id_pratica_art_app = (await stored())[0]!.id_pratica_art_app;
  for (const fault of ['missing', 'lost'] as const) { // the first attempt doesn't arrive
    address.value = serverAddress([`${fault}=generaDocRicambi`]);
    await expect(bill(id_pratica_art_app)).rejects.toThrow('GENDOCRIC');
  }

  address.value = serverAddress(['missing']);
  await (change === 'deletes' ? idImp_eliminaRicambio(db, head, { ...hours, id_pratica_art_app }) : save({ id_pratica_art_app, qta: 3 }));
  await inTurn(async () => {});
  address.value = serverAddress();
  expect(await idImp_inviaPraticheArt(db, 1)).toHaveLength(id_pratica_imp_r ? 0 : 1); // of work on the case as a whole the user must say that the document is his
  answerSheets(0);
  await idImp_caricaImpiantoPratica(db, head);
  await bill(id_pratica_art_app);
  const billed = onServerNow(onServer(), CASE).at(-1)!;
  const name = `ORD ${billed.pratiche_doc[0]!.nr_doc_web}`;
  expect(vi.mocked(tell).mock.calls).toEqual([[expect.stringContaining(name)], [expect.stringContaining(name)]]); // about the change, and about the new document
  expect([billed.qta, billed.sn_doc_generato, caseOnServer(onServer(), CASE)!.fields.documenti]).toEqual([2, 'S', [expect.objectContaining({ cod_doc: 'ORD' })]]);
  expect(await stored()).toEqual([expect.objectContaining({ id_pratica_art_app, qta: 2, sn_modificato: 'N', sn_doc_generato: 'S', documents: JSON.stringify([name]) })]);
});

test('what the user changes in work while a document is made of it comes too late: the work stays as it was billed', async () => {
  await idImp_salvaRicambio(db, head, hours);
  await inTurn(async () => {});
  const work = (await workOf(db, head)).at(-1)!;
  let finish = (): void => {};
  const made = new Promise<void>((resolve) => { finish = resolve; });
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.endsWith('inviaPraticheArt')) await made;
    if (!url.endsWith('generaDocRicambi')) return answer(new Request(url, init));
    await idImp_salvaRicambio(db, head, { ...hours, ...work as Partial<WorkRow>, qta: 3 });
    await new Promise((resolve) => { setTimeout(resolve, 50); });
    return answer(new Request(url, init)).finally(finish);
  });
  await bill(work.id_pratica_art_app);
  await inTurn(async () => {});
  const billed = { id_pratica_art: work.id_pratica_art, qta: 2, sn_doc_generato: 'S' };
  expect([onServerNow(onServer(), CASE).at(-1), (await workOf(db, head)).at(-1)]).toMatchObject([billed, { ...billed, sn_modificato: 'N' }]);
});

test('work on the case as a whole that the user deletes after a lost answer is not left for the office to bill', async () => {
  vi.stubGlobal('fetch', withoutWhole);
  address.value = serverAddress(['lost=inviaPraticheArt']);
  await idImp_salvaRicambio(db, head, hours);
  await inTurn(async () => {});
  address.value = serverAddress();
  await idImp_eliminaRicambio(db, head, { ...hours, ...(await workOf(db, head)).at(-1) as Partial<WorkRow> });
  await inTurn(async () => {});
  expect([onServerNow(onServer(), CASE).length, (await workOf(db, head)).length]).toEqual([3, 3]);
});

test.each([
  ['it is his', 0, 'S', 2], ['it is not his', 1, 'N', 3],
] as const)('after a request for a document has broken off, only the user knows whether a document of this type is his: %s', async (_, answer, isBilled, qta) => {
  const breaksOff = (url: string, init: RequestInit) => (url.endsWith('generaDocRicambi') ? Promise.reject(new TypeError('failed')) : withoutWhole(url, init));
  vi.stubGlobal('fetch', breaksOff);
  const stored = async () => (await workOf(db, head)).at(-1)!;
  await idImp_salvaRicambio(db, head, hours);
  await inTurn(async () => {});
  const { id_pratica_art_app } = await stored();
  await expect(bill(id_pratica_art_app)).rejects.toThrow('GENDOCRIC');
  linkDocument(onServer(), CASE, { id: 7, code: 'ORD', number: 12, date: 1 }); // by the office

  const asked = answerSheets();
  await expect(bill(id_pratica_art_app)).rejects.toThrow(text('mob.Pra_MaybeArrived'));
  await idImp_salvaRicambio(db, head, { ...hours, id_pratica_art_app, qta: 3 });
  await inTurn(async () => {});
  expect([asked.mock.calls.length, await stored()]).toEqual([1, expect.objectContaining({ qta: 3, sn_modificato: 'S', sn_doc_generato: 'N' })]);
  answerSheets(answer);
  await idImp_caricaImpiantoPratica(db, head);
  expect(await stored()).toMatchObject({ qta, sn_modificato: 'N', sn_doc_generato: isBilled });
  expect(onServerNow(onServer(), CASE).at(-1)!.qta).toBe(qta);
});

test('a new document is linked to its rows, and is among those of the case with the same sum', async () => {
  const [first, second] = await workOf(db, head);
  await bill(first!.id_pratica_art_app, second!.id_pratica_art_app);
  expect((await workOf(db, head)).map(({ sn_doc_generato }) => sn_doc_generato)).toEqual(['S', 'S', 'S']);
  expect(new Set((await workOf(db, head)).slice(0, 2).map(({ documents }) => documents)).size).toBe(1);
  await db.run(sql`DELETE FROM cfg_prop WHERE codice = 'ORDDO'`);
  await idPra_getPraticheDoc(db, head);
  expect(await documentsOf(db, 'open', { idCase: CASE }, anyDocument).page(0, 9)).toMatchObject({ records: [{ cod_doc: 'ORD', tot_imp: 78 }] });
  expect(await db.select(sql`SELECT id_az_mrv FROM cfg_prop WHERE codice = 'ORDDO'`)).not.toEqual([]); // the settings come with the documents
});

test('the customer’s payment terms are marked, or added if the list lacks them, as are those of the agreement', () => {
  const terms = [{ cdp: 'A', ddp: 'Alfa' }, { cdp: 'B', ddp: 'Beta' }];
  const texts = (cdp: string) => paymentChoices(terms, { cdp, ddp: 'Gamma' }).map(([, name]) => name);
  expect([texts('B'), texts('C'), texts('')]).toEqual([['A - Alfa', 'B - Beta (Default)'], ['A - Alfa', 'B - Beta', 'C - Gamma (Default)'], ['A - Alfa', 'B - Beta']]);
  expect(paymentChoices([], { cdp: 'B', ddp: 'Beta' }, { cod_pag: 'C', des_pag: 'Cash' })).toEqual([['B', 'B - Beta (Default)'], ['C', 'C - Cash']]);
});
