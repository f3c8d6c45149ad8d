import { beforeEach, expect, test } from 'vitest';
import { all_creaFileTimestamp } from '#attachments/signature/edits.ts';
import { text, type TextKey } from '#base/texts.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { pdf } from '../../../backoffice/files.ts';
import { filesOf } from '../../../backoffice/documents/files.ts';
import { answerAlerts } from '../../../test/alerts.ts';
import { logIn, onServer } from '../../../test/log-in.ts';
import { writeOrder } from '../../../test/orders.ts';
import { seasonsOf } from '../configuration.ts';
import { currentSeasons } from '../rules/seasons.ts';
import { documentFolder } from '../storage/folders.ts';
import { documentArea } from './area.ts';
import { idO_getInfoAz } from './information.ts';
import { completeSigning, sendSignedPdfs } from './signed-pdfs.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await documentsFolder.clear();
  await logIn(db);
  await idO_getInfoAz(db);
});

type Change = (folder: string) => Promise<unknown>;
const unsigned: Change = async (folder) => {
  await documentsFolder.write(`${folder}/order.pdf`, pdf('Order'));
  await all_creaFileTimestamp(folder);
};

test.each<[what: string, header: NewRow<'documenti'>, change: Change | undefined, state: 'S' | 'I', files: number, reason?: TextKey]>([
  ['signed on the device', {}, undefined, 'I', 1],
  ['signed with another app, but not changed there', { tp_firma: 'L' }, unsigned, 'S', 0, 'mob.Doc_AllNonFirmati'],
  ['that is not found', {}, (folder) => documentsFolder.remove(folder), 'S', 0, 'mob.Doc_DatiInsufficienti'],
  ['for which the user has chosen no type', { id_tipo_all: null }, undefined, 'S', 0, 'mob.Doc_SelezAreaAll'],
  ['of an order that the server does not have', { id_mrv: null }, undefined, 'S', 0],
])('signed PDFs are sent once they are signed: a PDF %s', async (_, header, change, state, files, reason) => {
  const id = await writeOrder(db, '', { id_mrv: 901, ...header });
  const read = async () => (await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`))[0]!;
  await change?.((await documentFolder(await read())).prints);
  expect(await sendSignedPdfs(db, id)).toBe(reason ? `${text('mob.Doc_InvioAllegatiFallito')} - ${text(reason)}` : '');
  expect([(await read()).stato_all, filesOf(onServer(), 901).length]).toEqual([state, files]);
});

test('in the new year signed PDFs of the last one are sent, too, although the server no longer lists its season', async () => {
  await writeReferenceFiles({ idaz: 1, vsgese: JSON.stringify([{ ide: '10', idi: 'LAST' }]) });
  const id = await writeOrder(db, '', { id_mrv: 901, id_ese_stag: '10' });
  await idO_getInfoAz(db);
  expect([await sendSignedPdfs(db, id), filesOf(onServer(), 901).length]).toEqual(['', 1]);
  expect(currentSeasons(await seasonsOf(1), Date.now()).map(({ ide }) => ide)).not.toContain('10');
});

test('if the app was closed while another one was signing, the document counts as signed when it is sent, unless it has changed since', async () => {
  const ids: number[] = [];
  while (ids.length < 3) ids.push(await writeOrder(db, '', { tp_firma: 'L' }));
  const read = () => db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)} ORDER BY id_app`);
  for (const [i, document] of (await read()).entries()) {
    const { prints } = await documentFolder(document);
    await all_creaFileTimestamp(prints);
    if (i > 0) await documentsFolder.write(`${prints}/order.pdf`, 'signed by the customer');
  }
  await db.run(sql`UPDATE documenti SET stato_all = 'N', whenlog = iif(id_app = ${ids[2]!}, ${Date.now() + 1000}, whenlog)`);
  await completeSigning(db, sql`TRUE`);
  expect((await read()).map(({ stato_all }) => stato_all)).toEqual(['N', 'S', 'N']);
});

test('signed PDFs are found also when the server has given the device another number, and those of its next orders have folders of their own', async () => {
  const ids = [await writeOrder(db, '', { id_mrv: 901 })];
  deviceNumber.value = '999';
  ids.push(await writeOrder(db, '', { id_mrv: 902 }));
  const documents = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)} ORDER BY id_app`);
  expect(documents.map(({ nr_doc_web }) => nr_doc_web)).toEqual([1, 1]);
  for (const document of documents) expect(await sendSignedPdfs(db, document.id_app)).toBe('');
  expect([901, 902].map((id) => filesOf(onServer(), id).length)).toEqual([1, 1]);
  expect(new Set((await Promise.all(documents.map(documentFolder))).map(({ prints }) => prints)).size).toBe(2);
});

test('a signed PDF whose answer is lost is not sent again by the same synchronisation', async () => {
  const id = await writeOrder(db, '', { tentato_invio: 'S' });
  const [document] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  const { prints } = await documentFolder(document!);
  await documentsFolder.move(`${prints}/order.pdf`, `${prints}/#lost.pdf`);
  const told = answerAlerts();
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect(filesOf(onServer(), 500_001).map(({ name }) => name)).toEqual(['#lost.pdf', 'photo.jpg']);
  expect(told).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining('#lost.pdf') }));
});

test('the next synchronisation sends signed PDFs also if the server did not tell the time of its copy when it took the order', async () => {
  await writeOrder(db, '', { id_mrv: 901, whenlog: null });
  await documentArea.run(db, 1, Date.now() - 60_000);
  expect(filesOf(onServer(), 901).map(({ name }) => name)).toContain('order.pdf');
  expect(await db.select(sql`SELECT modificato_sn, stato_all FROM documenti WHERE id_mrv = 901`)).toEqual([{ modificato_sn: 'N', stato_all: 'I' }]);
});

test('after a failure only the missing PDFs are sent again', async () => {
  const id = await writeOrder(db, '', { id_mrv: 901 });
  const read = async () => (await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`))[0]!;
  const { prints } = await documentFolder(await read());
  await documentsFolder.write(`${prints}/#refuse.pdf`, 'too large');
  expect(await sendSignedPdfs(db, id)).toContain('#refuse.pdf');
  await documentsFolder.remove(`${prints}/#refuse.pdf`);
  await documentsFolder.write(`${prints}/copy.pdf`, 'copy');
  expect([await sendSignedPdfs(db, id), (await read()).stato_all]).toEqual(['', 'I']);
  expect(filesOf(onServer(), 901).map(({ name }) => name)).toEqual(['order.pdf', 'copy.pdf']);
});
