import { beforeEach, expect, test } from 'vitest';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import type { CaseListRow } from '#cases/case.ts';
import { idPra_getPraticheDoc } from '#cases/detail/documents.ts';
import { downloadCases } from '#cases/download/run.ts';
import { caseWith } from '#cases/list/query.ts';
import { inTurn } from '../work/upload.ts';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { documentsOf } from '#documents/list/documents.ts';
import { anyDocument } from '#documents/list/filter.ts';
import { workOf as onServerNow } from '../../../backoffice/installations/demo.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { newDevice, onServer } from '../../../test/log-in.ts';
import { idImp_caricaImpiantoPratica } from '../load.ts';
import type { Installation } from '../tree/node.ts';
import { leadingTo } from '../tree/rules/tree.ts';
import { workOf } from '../work/list.ts';
import type { WorkRow } from '../work/rules/work-row.ts';
import { idImp_salvaRicambio } from '../work/save.ts';
import { idImp_generaDocumentoRicambi } from './generate.ts';
import { paymentChoices } from './rules/payments.ts';
import { billingRows, selectableWith, sumsOf, type BillingRow } from './rules/rows.ts';

const CASE = 100_001;
let db: Database;
let head: CaseListRow;
let installation: Installation;
beforeEach(async () => {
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
  await expect(bill(first!.id_pratica_art_app, second!.id_pratica_art_app)).rejects.toThrow(text('mob.Imp_RicambioConDocGenerato'));
  const [billed] = onServerNow(onServer(), CASE);
  expect([billed!.qta, billed!.pratiche_doc, (await workOf(db, head))[0]!.documents]).toEqual([7, [expect.anything()], JSON.stringify([`ORD ${billed!.pratiche_doc[0]!.nr_doc_web}`])]);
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

test('the customer’s payment terms are marked, or added if the list lacks them', () => {
  const terms = [{ cdp: 'A', ddp: 'Alfa' }, { cdp: 'B', ddp: 'Beta' }];
  const texts = (cdp: string) => paymentChoices(terms, { cdp, ddp: 'Gamma' }).map(([, name]) => name);
  expect([texts('B'), texts('C'), texts('')]).toEqual([['A - Alfa', 'B - Beta (Default)'], ['A - Alfa', 'B - Beta', 'C - Gamma (Default)'], ['A - Alfa', 'B - Beta']]);
});
