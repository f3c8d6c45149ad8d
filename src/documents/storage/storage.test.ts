import { beforeEach, expect, test, vi } from 'vitest';
import { idO_getNextNumeroDoc, takeNumber } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import { deleteLeftFiles } from '#database/delete-files.ts';
import { insert, type NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { dataFolder, documentsFolder } from '#device/files.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { amount } from '../../../test/amount.ts';
import type { DocumentType } from '../configuration.ts';
import { correctEarlierDocuments } from './earlier.ts';
import { documentFolder } from './folders.ts';
import { caseOf } from './links.ts';
import { readNotes, writeNotes } from './notes.ts';
import type { DocumentRecord } from './record.ts';
import { deleteDocuments, idO_cancellaDoc } from './remove.ts';
import { storeServerCopy } from './server-copy.ts';
import { triedOrders } from './unanswered.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  deviceNumber.value = '345';
  await documentsFolder.clear();
  await idOrdWriteJSON('Ordini/EseStag', '1_esestag', { esestag: [{ ide: 7, idi: '2024/25' }] });
  await idOrdWriteJSON('Ordini/CodDoc', '1_coddoc', { cdd: types });
});

const types = [{ cod: 'ORD', cod_num: 'N1', prv: 'N', tpfir: 'C' }] as DocumentType[];
const own = { id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_ese_stag: '7', nr_doc_web: 5, id_mob_crea: 345, id_doc_erp: '', modificato_sn: 'S' };
const transferred = { ...own, id_mrv: 900, whenlog: 1000, modificato_sn: 'N', tentato_invio: 'N' };
const copy: DocumentRecord = {
  ...own, id_mrv: 900, whenlog: 2000, cod_pag: 'NEW', stato: 'P', righe_note: [{ tipo: '', descr: 'From the server' }],
  righe: [{ id_articolo: 'A', qta: amount(2), taglie: [{ id_taglia: 'S', qta: amount(2) }] }, { id_articolo: 'B', qta: amount(1) }],
};

/** Stores an order with a row, its size, a photo, two mails, two cases, notes and a PDF. */
async function order(header: NewRow<'documenti'>, photo: 'S' | 'N' = 'S'): Promise<number> {
  await insert(db, 'documenti', [header]);
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti ORDER BY id_app DESC LIMIT 1`);
  const id = document!.id_app;
  const { prints, waiting } = await documentFolder(document!);
  await insert(db, 'documenti_r', [{ id_rigo_app: id, id_testa_app: id, id_articolo: 'OLD' }]);
  await insert(db, 'documenti_r_tg', [{ id_rigo_app: id, id_taglia: 'OLD' }]);
  await insert(db, 'documenti_all', [{ id_doc_testa: id, id_tipo_allegato: 3, inviato: photo, path: `${waiting}/1_photo.jpg` }]);
  await insert(db, 'mail_doc', [{ id_doc_app: id, id_az_mrv: 1, esito_invio: 'OK' }, { id_doc_app: id, id_az_mrv: 1, esito_invio: null }]);
  await db.run(sql`INSERT INTO indirizzi_mail_doc (id_mail_doc, email) SELECT id_mail_doc, 'a@example.com' FROM mail_doc WHERE id_doc_app = ${id}`);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 1, id_doc_app: id }, { id_pratica_t: 2, id_doc_app: id, id_doc_mrv: header.id_mrv ?? null }]);
  await writeNotes(id, [{ tipo: '', descr: 'Written here' }]);
  await documentsFolder.write(`${prints}/order.pdf`, 'signed');
  await documentsFolder.write(`${waiting}/1_photo.jpg`, 'photo');
  return id;
}

const count = async (table: string): Promise<number> => (await db.select<{ n: number }>({ text: `SELECT count(*) AS n FROM ${table}`, params: [] }))[0]!.n;
const articles = async () => (await db.select<{ id_articolo: string }>(sql`SELECT id_articolo FROM documenti_r ORDER BY id_rigo_app`)).map(({ id_articolo }) => id_articolo).join('');

test.each<[what: string, local: NewRow<'documenti'> | undefined, record: DocumentRecord, rows: string, documents: number]>([
  ['a new one is added', undefined, copy, 'AB', 1],
  ['an older local one is replaced', transferred, copy, 'AB', 1],
  ['so is one with the same time', { ...transferred, whenlog: 2000 }, copy, 'AB', 1],
  ['a newer one stays', { ...transferred, whenlog: 3000 }, copy, 'OLD', 1],
  ['one with changes stays', { ...transferred, modificato_sn: 'S' }, copy, 'OLD', 1],
  ['one with changes whose answer was lost stays', { ...transferred, modificato_sn: 'S', tentato_invio: 'S' }, copy, 'OLD', 1],
  ['one that the customer has signed stays until the signed PDFs are sent', { ...transferred, stato_all: 'S' }, copy, 'OLD', 1],
  ['one that went straight to the ERP is replaced', { ...transferred, id_mrv: null, id_doc_erp: 'E9' }, { ...copy, id_mrv: undefined, id_doc_erp: 'E9' }, 'AB', 1],
  ['the same ERP id in another company is another document', { ...transferred, id_mrv: null, id_doc_erp: 'E9', id_ditta: 2 }, { ...copy, id_mrv: undefined, id_doc_erp: 'E9' }, 'OLDAB', 2],
  ['an order whose answer was lost is recognised', own, copy, 'OLD', 1],
  ['also if the office has made its prospect a customer', { ...own, id_sogg: null, id_prosp: 71 }, copy, 'OLD', 1],
  ['an order of another device is another document', own, { ...copy, id_mob_crea: 346 }, 'OLDAB', 2],
  ['a record without ids is skipped', own, { ...copy, id_mrv: undefined }, 'OLD', 1],
])('a document comes from the server: %s', async (_, local, record, rows, documents) => {
  const id = local && await order(local);
  await storeServerCopy(db, record, { types });
  expect([await articles(), await count('documenti')]).toEqual([rows, documents]);
  if (!id) return;
  const [now] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  expect(now).toMatchObject({ stato_all: local.stato_all ?? null, cod_doc: 'ORD' });
  expect((await documentsFolder.readText(`${(await documentFolder(now!)).prints}/order.pdf`))).toBe('signed');
  expect([await count('mail_doc'), await count('documenti_all'), await count('pratiche_doc')]).toEqual([2, 1, 2]);
});

const changed = { modificato_sn: 'S', tentato_invio: 'N' };
test.each<[what: string, local: NewRow<'documenti'>, rows: string]>([
  ['sent', transferred, 'AB'],
  ['sent, with a later time than in the ERP', { ...transferred, whenlog: 3000 }, 'AB'],
  ['sent, with signed PDFs to send', { ...transferred, stato_all: 'S' }, 'AB'],
  ['changed since it was sent', { ...transferred, ...changed }, 'OLD'],
  ['sent again without an answer', { ...transferred, ...changed, tentato_invio: 'S' }, 'OLD'],
  ['new, but its answer was lost', { ...own, ...changed, tentato_invio: 'S' }, 'AB'],
  ['new, and changed after its answer was lost', { ...own, ...changed }, 'OLD'],
])('an order that the office takes to the ERP becomes the ERP document, and keeps only changes that came too late: %s', async (_, local, rows) => {
  const id = await order(local, 'N');
  if (local.tentato_invio === 'S') triedOrders.note([[id, { sent: local.whenlog ?? null }]]);
  const inErp = { ...copy, id_mrv: undefined, id_doc_erp: 'E9' };
  for (const record of [inErp, { ...inErp, st_eva: 'E' }]) {
    await storeServerCopy(db, record, { types });
    expect([await articles(), await count('documenti_all')]).toEqual([rows, 1]);
    expect(await db.select(sql`SELECT id_app, id_mrv, id_doc_erp, modificato_sn, tentato_invio FROM documenti`)).toEqual([
      { id_app: id, id_mrv: local.id_mrv ?? null, id_doc_erp: 'E9', modificato_sn: rows === 'OLD' ? 'S' : 'N', tentato_invio: 'N' },
    ]);
  }
});

test('a row keeps its local id until the office changes it, or one before it: it may be open in its editor', async () => {
  const rows = () => db.select<{ id: number }>(sql`SELECT id_rigo_app AS id, id_rigo_mrv, id_articolo, id_taglia FROM documenti_r LEFT JOIN documenti_r_tg USING (id_rigo_app) ORDER BY 1`);
  const stored = async (more: Partial<DocumentRecord>) => {
    await storeServerCopy(db, { ...copy, ...more }, { types });
    return rows();
  };
  expect(await stored({ righe: [] })).toEqual([]); // the rows of an ERP document may come later
  const [a, b] = await stored({});
  const righe = copy.righe!.map((row, i) => ({ ...row, id_rigo_mrv: 70 + i }));
  const known = [{ ...a, id_rigo_mrv: 70 }, { ...b, id_rigo_mrv: 71 }];
  expect(await stored({ righe, st_eva: 'E' })).toEqual(known);
  expect(await stored({ righe: [] })).toEqual(known);
  expect(await stored({ righe, whenlog: 2001, stato: 'C', righe_note: [] })).toEqual(known);
  const ids = async (whenlog: number, ...righe: DocumentRecord['righe'] & {}): Promise<number[]> => (await stored({ righe, whenlog })).map(({ id }) => id);
  const [first, second] = righe;
  expect(await ids(2002, second!, { ...first!, id_articolo: 'C' })).toEqual([b!.id, b!.id + 1]);
  const nine = { ...second!, qta: amount(9) };
  expect(await ids(2003, nine, second!)).toEqual([b!.id + 2, b!.id + 3]);
  expect(await ids(2003, second!, nine)).toEqual([b!.id + 3, b!.id + 4]); // the server has sorted them
});

test.each([['server', copy], ['ERP', { ...copy, id_mrv: undefined, id_doc_erp: 'E9' }]])('an unsent mail belongs to its document again when that comes back from the %s', async (_, record) => {
  await order({ ...transferred, id_doc_erp: record.id_doc_erp! });
  await deleteDocuments(db, sql`TRUE`, 'unlisted');
  await storeServerCopy(db, { ...record, id_ditta: 2 }, { types });
  const id = await storeServerCopy(db, record, { types });
  expect(await db.select(sql`SELECT id_doc_app, esito_invio FROM mail_doc`)).toEqual([{ id_doc_app: id, esito_invio: null }]);
});

test('an order whose answer was lost gets the id of the server, and is still to be sent', async () => {
  const id = await order({ ...own, tentato_invio: 'S' });
  await storeServerCopy(db, copy, { types });
  expect(await db.select(sql`SELECT id_app, id_mrv, tentato_invio, cod_pag FROM documenti`)).toEqual([{ id_app: id, id_mrv: 900, tentato_invio: 'S', cod_pag: null }]);
  expect(await readNotes(id)).toEqual([{ tipo: '', descr: 'Written here' }]);
});

test.each(['N', 'S'])('an order whose prospect has become a customer stays with him, although the server still names the prospect (changed here: %s)', async (modificato_sn) => {
  await order({ ...transferred, modificato_sn });
  await storeServerCopy(db, { ...copy, id_sogg: undefined, id_prosp: 71 }, { types });
  expect(await db.select(sql`SELECT id_sogg, id_prosp FROM documenti`)).toEqual([{ id_sogg: '104', id_prosp: null }]);
});

test('the copy that answers an order replaces it, although it was never sent before', async () => {
  const id = await order({ ...own, modificato_sn: 'S', whenlog: 9000 });
  const answer = { ...copy, id_mrv: undefined, id_doc_erp: 'E9', nr_doc_web: undefined, id_ese_stag: '', id_mob_crea: undefined };
  expect(await storeServerCopy(db, answer, { types, replaces: { id_app: id, whenlog: 9000 } })).toBe(id);
  expect(await db.select(sql`SELECT id_app, id_doc_erp, nr_doc_web, id_ese_stag, id_mob_crea, modificato_sn, stato, tp_firma, note, cod_pag FROM documenti`)).toEqual([{
    id_app: id, id_doc_erp: 'E9', nr_doc_web: 5, id_ese_stag: '7', id_mob_crea: 345, modificato_sn: 'N', stato: 'C', tp_firma: 'C', note: 'S', cod_pag: 'NEW',
  }]);
  expect(await db.select(sql`SELECT id_taglia, id_articolo FROM documenti_r_tg JOIN documenti_r USING (id_rigo_app)`)).toEqual([{ id_taglia: 'S', id_articolo: 'A' }]);
  expect(await readNotes(id)).toEqual(copy.righe_note);
  await storeServerCopy(db, { ...answer, id_mrv: 900, id_doc_erp: '', whenlog: 9999 }, { types, replaces: { id_app: id, whenlog: 2000 } });
  expect(await db.select(sql`SELECT id_mrv, id_doc_erp FROM documenti`)).toEqual([{ id_mrv: 900, id_doc_erp: 'E9' }]);
});

test.each(['', 'file:///storage/emulated/0/Documents/'])('when the server changes the number, the files follow (stored with "%s" before their path)', async (start) => {
  const id = await order(transferred, 'N');
  await db.run(sql`UPDATE documenti_all SET path = ${start} || path`);
  await storeServerCopy(db, { ...copy, nr_doc_web: 6 }, { types });
  const [{ path }] = await db.select<{ path: string }>(sql`SELECT path FROM documenti_all WHERE id_doc_testa = ${id}`) as [{ path: string }];
  expect([path, await documentsFolder.readText(path)]).toEqual(['Veprado/DOC_OFFLINE_ORD_6_2024_25_1/1_photo.jpg', 'photo']);
  expect((await documentsFolder.list('Veprado')).map(({ name }) => name).toSorted()).toEqual(['DOC_OFFLINE_ORD_6_2024_25_1', 'DOC_ORD_6_2024_25_1']);
});

test('orders of two devices with the same number have folders of their own', async () => {
  const names = await Promise.all([345, 346, null].map(async (id_mob_crea) => (await documentFolder({ ...own, id_mob_crea })).prints));
  expect(names).toEqual(['Veprado/DOC_ORD_5_2024_25_1', 'Veprado/DOC_ORD_5-346_2024_25_1', 'Veprado/DOC_ORD_5_2024_25_1']);
});

const states: [what: string, header: NewRow<'documenti'>, photo: 'S' | 'N', goes: boolean][] = [
  ['transferred', transferred, 'S', true],
  ['in the ERP', { ...transferred, id_mrv: null, id_doc_erp: 'E9' }, 'S', true],
  ['never sent', own, 'S', false],
  ['never sent, with a blank ERP id', { ...own, id_doc_erp: ' ' }, 'S', false],
  ['changed', { ...transferred, modificato_sn: 'S' }, 'S', false],
  ['changed in the ERP', { ...transferred, id_doc_erp: 'E9', modificato_sn: 'S' }, 'S', false],
  ['without an answer', { ...transferred, tentato_invio: 'S' }, 'S', false],
  ['with signed PDFs to send', { ...transferred, stato_all: 'S' }, 'S', false],
  ['with a photo to send', transferred, 'N', false],
];

test.each(states)('a document %s is deleted by a download only without unsent work', async (_, header, photo, goes) => {
  await order({ ...own, id_ditta: 2 });
  await order(header, photo);
  await deleteDocuments(db, sql`id_ditta = 1`, 'unlisted');
  expect([await count('documenti'), await count('documenti_r_tg'), (await documentsFolder.list('Veprado')).length]).toEqual(goes ? [1, 1, 2] : [2, 2, 4]);
});

test.each([
  ['gone', [0, 0, 1, 1, 1]], // an unsent mail can still be sent
  ['unlisted', [0, 0, 1, 1, 2]], // the case still shows the document
  ['user', [0, 0, 0, 0, 1]],
] as const)('with a document (%s) everything that belongs to it is deleted, but not the link of another company with the same id', async (reason, left) => {
  const id = await order(transferred);
  await insert(db, 'pratiche_t', [{ id_pratica_t: 3, id_ditta: 2, dt_apertura: 1, tipo: 'S', numero: '3' }]);
  await insert(db, 'pratiche_doc', [{ id_pratica_t: 3, id_doc_mrv: transferred.id_mrv }]);
  expect([await caseOf(db, { ...transferred, id_app: id }), await caseOf(db, { ...transferred, id_app: null, id_ditta: 2 })]).toEqual([1, 3]);
  await deleteDocuments(db, sql`id_app = ${id}`, reason);
  expect(await Promise.all(['documenti_r', 'documenti_all', 'mail_doc', 'indirizzi_mail_doc', 'pratiche_doc'].map(count))).toEqual(left);
  expect([await readNotes(id), await documentsFolder.list('Veprado')]).toEqual([[], []]);
  expect(await order(own)).toBeGreaterThan(id); // it does not inherit the mails
});

test('if the app is killed after a document was deleted, the next start deletes its files', async () => {
  const id = await order(transferred);
  const killed = vi.spyOn(dataFolder, 'remove').mockReturnValue(new Promise(() => {}));
  void deleteDocuments(db, sql`id_app = ${id}`, 'gone');
  await vi.waitFor(() => expect(killed).toHaveBeenCalled());
  killed.mockRestore();
  expect([await count('documenti'), (await documentsFolder.list('Veprado')).length]).toEqual([0, 2]);
  await deleteLeftFiles(db);
  expect([await readNotes(id), await documentsFolder.list('Veprado'), await db.select(sql`SELECT * FROM cfg_prop WHERE codice = 'FILES'`)]).toEqual([[], [], []]);
});

test('if a document is not deleted after all, because of a failure later in the transaction, its files are still there', async () => {
  const id = await order(transferred);
  await expect(db.transaction(async (db) => {
    await deleteDocuments(db, sql`id_app = ${id}`, 'gone');
    throw new Error('disk full');
  })).rejects.toThrow('disk full');
  expect([await count('documenti'), await readNotes(id), (await documentsFolder.list('Veprado')).length]).toEqual([1, [{ tipo: '', descr: 'Written here' }], 2]);
});

test('the number of the last order is given back, unless the server or another document may have it', async () => {
  const counter = { company: 1, code: 'N1', season: 7 };
  const next = () => idO_getNextNumeroDoc(db, counter);
  const write = async (header: NewRow<'documenti'>) => order({ ...own, nr_doc_web: await takeNumber(db, counter), ...header });
  await idO_cancellaDoc(db, await write({}));
  expect(await next()).toBe(1);
  await idO_cancellaDoc(db, await write({ tentato_invio: 'S' }));
  const changed = await write({});
  await triedOrders.sending([[changed, { sent: 1 }]], () => Promise.reject(new Error('lost'))).catch(() => {}); // and it was changed afterwards
  await idO_cancellaDoc(db, changed);
  expect(await next()).toBe(3);
  await write({});
  for (const id_mob_crea of [346, 345]) await idO_cancellaDoc(db, await order({ ...transferred, id_mob_crea, nr_doc_web: 3 }));
  expect(await next()).toBe(4);
});

test('documents of earlier versions have totals that can be reckoned with, and the id 0 in the ERP is none', async () => {
  await insert(db, 'documenti', [{ tot_imp: '1012,50' as never, tot_iva: amount(2.75), id_doc_erp: 'E1' }, { tot_imp: amount(3), id_doc_erp: '0' }]);
  await correctEarlierDocuments(db);
  expect(await db.select(sql`SELECT tot_imp, tot_iva, id_doc_erp FROM documenti`)).toEqual([{ tot_imp: 1012.5, tot_iva: 2.75, id_doc_erp: 'E1' }, { tot_imp: 3, tot_iva: null, id_doc_erp: '' }]);
});
