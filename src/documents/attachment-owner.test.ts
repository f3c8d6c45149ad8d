import { toastController } from '@ionic/core/components';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { PickedAttachment } from '#attachments/picked.ts';
import type { Database } from '#database/database.ts';
import { insert, insertOne } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { cacheFolder, documentsFolder } from '#device/files.ts';
import { filesOf } from '../../backoffice/documents/files.ts';
import { logIn, onServer } from '../../test/log-in.ts';
import { attachmentsOfDocument } from './attachment-owner.ts';
import type { DocumentHeader } from './header.ts';

let db: Database;
beforeEach(async () => {
  vi.stubGlobal('document', { querySelector: () => null });
  vi.spyOn(toastController, 'create').mockResolvedValue({ present: async () => {}, dismiss: async () => true } as unknown as HTMLIonToastElement);
  db = await memoryDatabase();
  await documentsFolder.clear();
  await logIn(db);
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 3, area_allegato: 'DOCUM', descrizione: 'Photos' }]);
});

afterEach(() => { vi.unstubAllGlobals(); }); // other tests in Node have no screen

async function documentWith(id_mrv: number | null): Promise<ReturnType<typeof attachmentsOfDocument>> {
  const id_app = await insertOne(db, 'documenti', { id_ditta: 1, id_mrv, id_doc_erp: '', cod_doc: 'ORD', nr_doc_web: 7 });
  return attachmentsOfDocument(db, { id_app, id_ditta: 1, cod_doc: 'ORD' } as DocumentHeader);
}

async function file(nome: string, descrizione = nome): Promise<PickedAttachment> {
  const path = crypto.randomUUID();
  await cacheFolder.write(path, `content of ${nome}`);
  return { id_tipo_allegato: 3, path, nome, mime_type: 'image/jpeg', descrizione };
}

const onServerNow = () => filesOf(onServer(), 901).map(({ name, desc }) => `${name} ${desc}`);

test('as long as the server does not have the document, its attachments change on the device only', async () => {
  const owner = await documentWith(null);
  await owner.add!([await file('a.jpg'), await file('b.jpg')]);
  let [a, b] = await owner.list();
  await owner.describe!(a!, 'door');
  await owner.replace!(b!, await file('c.jpg', 'yard'));
  [a, b] = await owner.list();
  expect([a, b]).toMatchObject([{ desc: 'door', name: 'a.jpg', offline: true }, { desc: 'yard', name: 'c.jpg', offline: true }]);
  expect(await documentsFolder.readText(b!.path)).toBe('content of c.jpg');
  await owner.remove!(a!);
  const { length } = await documentsFolder.list(b!.path.slice(0, b!.path.lastIndexOf('/')));
  expect([await owner.list(), length]).toMatchObject([[{ name: 'c.jpg' }], 1]);
});

test('a photo for which the device has no room can be added again', async () => {
  const owner = await documentWith(null);
  const files = [await file('a.jpg'), await file('b.jpg')];
  vi.spyOn(documentsFolder, 'write').mockRejectedValueOnce(new Error('Full'));
  expect(await owner.add!(files)).toEqual([{ name: 'a.jpg', folder: cacheFolder, path: files[0]!.path, error: 'Full' }]);
  await owner.add!(files.slice(0, 1));
  expect((await owner.list()).map(({ name }) => name)).toEqual(['b.jpg', 'a.jpg']);
});

test('an attachment that waits in a sent document is sent as a new one, with the description that was typed last', async () => {
  const owner = await documentWith(901);
  expect(await owner.add!([await file('a.jpg', '#refuse'), await file('b.jpg')])).toHaveLength(1);
  const waiting = async () => (await owner.list()).find(({ offline }) => offline)!;
  await expect(owner.send!(await waiting(), '#refuse')).rejects.toThrow('Richiesta rifiutata');
  await owner.replace!(await waiting(), await file('c.jpg', 'yard'));
  expect([onServerNow(), await waiting()]).toEqual([['b.jpg b.jpg', 'c.jpg yard'], undefined]);
});

test('an attachment that the server has is changed there', async () => {
  const owner = await documentWith(901);
  await owner.add!([await file('a.jpg'), await file('b.jpg')]);
  const [a, b] = await owner.list();
  await owner.describe!(a!, 'door');
  await owner.replace!(b!, await file('c.jpg', 'yard'));
  expect(onServerNow()).toEqual(['a.jpg door', 'c.jpg yard']);
  await owner.remove!(a!);
  expect([onServerNow(), await db.select(sql`SELECT nome_file, inviato FROM documenti_all`)]).toEqual([['c.jpg yard'], [{ nome_file: 'c.jpg', inviato: 'S' }]]);
});
