import { beforeEach, expect, test } from 'vitest';
import { refreshCompany } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { documentsOf, type Scope, type Stage } from './documents.ts';
import { anyDocument, anyMail, type DocumentFilter, type MailFilter } from './filter.ts';
import { mailsOf } from './mails.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'P', azdef: 'S' }]);
  await replaceSettings(db, { VEDOC: 'E/N/S' }, 1);
  await refreshCompany(db);
  await idOrdWriteJSON('Ordini/EseStag', '1_esestag', { esestag: [{ ide: 7, idi: '2026' }] });
  await idOrdWriteJSON('Ordini/CodDoc', '1_coddoc', { cdd: [{ cod: 'ORD', des: 'Order', viprz: 'N', tmpl: [{ idtpl: 1, descr: 'Confirmation' }] }] });
  await insert(db, 'anasog', [
    { tipo: 'S', id_az_mrv: 1, id_sogg: '104', cod_sog: 'C104', rag_soc_1: 'ROSSI' }, { tipo: 'P', id_az_mrv: 1, id_qel: 9, rag_soc_1: 'MÜLLER' },
  ]);
  await insert(db, 'documenti', [
    { id_app: 1, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', nr_doc_web: 15, suff: 'B', id_ese_stag: '7', dt_ord: 10, stato: 'P', id_doc_erp: '' },
    { id_app: 2, id_ditta: 1, id_sogg: '104', cod_doc: 'OF', nr_doc_web: 16, dt_ord: 10, stato: 'C', id_doc_erp: '', id_mrv: 900, err_trasf_erp: 'S' },
    { id_app: 3, id_ditta: 1, id_prosp: 9, cod_doc: 'ORD', nr_doc_web: 17, dt_ord: 30, stato: 'C', id_doc_erp: '', id_mrv: 901, modificato_sn: 'N' },
    { id_app: 4, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', nr_doc_erp: 50, dt_ord: 20, id_doc_erp: '77', ese_doc_erp: '25' },
    { id_app: 5, id_ditta: 2, id_sogg: '104', cod_doc: 'ORD', dt_ord: 90, id_doc_erp: '' },
  ]);
});

const listed = async (stage: Stage, scope: Scope = {}, filter: Partial<DocumentFilter> = {}) => {
  const page = await documentsOf(db, stage, scope, { ...anyDocument, ...filter }).page(0, 60);
  return Array.isArray(page) ? page : page.records;
};
const ids = async (...asked: Parameters<typeof listed>) => (await listed(...asked)).map(({ id_app }) => id_app);

test.each<[string, Parameters<typeof listed>, number[]]>([
  ['all, the newest first', ['open'], [3, 2, 1]],
  ['those of the ERP', ['erp'], [4]],
  ['those of a customer', ['open', { subject: { tipo: 'S', id: '104' } }], [2, 1]],
  ['those of a prospect', ['open', { subject: { tipo: 'P', id: 9 } }], [3]],
  ['a part of the code, in any case', ['open', {}, { code: 'or' }], [3, 1]],
  ['a whole number', ['open', {}, { number: '1' }], []],
  ['the name and the code of the customer', ['open', {}, { name: 'ross ', subject: '104', number: ' ' }], [2, 1]],
  ['provisional', ['open', {}, { stato: 'P' }], [1]],
  ['not sent', ['open', {}, { sent: 'N' }], [1]],
  ['refused', ['open', {}, { sent: 'ERR' }], [2]],
])('a list shows %s', async (_, asked, expected) => expect(await ids(...asked)).toEqual(expected));

test('the number of a document is written as the company wants it', async () => {
  expect((await listed('open')).map(({ number }) => number)).toEqual(['17', '16', '2026/15/B']);
  expect(await listed('erp')).toMatchObject([{ number: '25/50', type: 'Order', hidesPrices: true }]);
});

test('a case lists its documents once, also those that are not on the device', async () => {
  await insert(db, 'pratiche_doc', [
    { id_pratica_t: 5, id_doc_app: 1 }, { id_pratica_t: 5, id_doc_mrv: 901 }, { id_pratica_t: 5, id_doc_app: 3, id_doc_mrv: 901 }, { id_pratica_t: 5, id_doc_erp: 77 },
    { id_pratica_t: 5, id_doc_mrv: 555, cod_doc: 'OF', nr_doc: '8', data_doc: 20 }, { id_pratica_t: 6, id_doc_app: 2 },
  ]);
  expect(await ids('open', { idCase: 5 })).toEqual([3, null, 1]);
  expect(await ids('open', { idCase: 5 }, { code: 'O' })).toEqual([3, 1]);
  expect(await ids('erp', { idCase: 5 })).toEqual([4]);
});

test.each(['0012', '12345678901234567890', 'E 9'])('a case finds the document of the ERP with the id "%s"', async (id) => {
  await insert(db, 'documenti', [{ id_app: 6, id_ditta: 2, id_doc_erp: id }, { id_app: 7, id_ditta: 1, id_doc_erp: id }]);
  await db.run(sql`INSERT INTO pratiche_doc (id_pratica_t, id_doc_erp) VALUES (5, ${id}), (6, 77)`);
  expect(await ids('erp', { idCase: 5 })).toEqual([7]);
});

test('mails are found by their document and outcome', async () => {
  await insert(db, 'mail_doc', [
    { id_mail_doc: 1, id_doc_app: 1, id_az_mrv: 1, cod_doc: 'ORD', nr_doc_web: 15, id_template: 1 },
    { id_mail_doc: 2, id_doc_app: 3, id_az_mrv: 1, cod_doc: 'ORD', nr_doc_web: 17, esito_invio: 'ERR' },
    { id_mail_doc: 3, id_doc_app: 4, id_az_mrv: 1, cod_doc: 'ORD', nr_doc_erp: 50, id_doc_erp: '77', tp_doc: 'E', esito_invio: 'OK' },
  ]);
  const found = async (filter: Partial<MailFilter>, scope: Scope = {}) => (await mailsOf(db, scope, { ...anyMail, ...filter }).page(0, 60)) as { id_mail_doc: number }[];
  const numbers = async (...asked: Parameters<typeof found>) => (await found(...asked)).map(({ id_mail_doc }) => id_mail_doc);
  expect([await numbers({}), await numbers({ sent: 'N' }), await numbers({ erp: 'S' }), await numbers({ number: '1' }), await numbers({ name: 'müll' }), await numbers({}, { subject: { tipo: 'S', id: '104' } })])
    .toEqual([[2, 3, 1], [1], [3], [2, 1], [2], [3, 1]]);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 5, id_doc_mrv: 901 }, { id_pratica_t: 5, id_doc_erp: 77 }, { id_pratica_t: 6, id_doc_app: 1 }]);
  expect([await numbers({}, { idCase: 5 }), await numbers({}, { idCase: 6 })]).toEqual([[2, 3], [1]]);
  expect((await found({ sent: 'N' }))[0]).toMatchObject({ des_template: 'Confirmation', number: '2026/15/B', rag_soc: 'ROSSI ' });
});
