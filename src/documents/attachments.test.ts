import { beforeEach, expect, test, vi } from 'vitest';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import type { Database } from '#database/database.ts';
import { insert, insertOne } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { connection } from '#device/network.ts';
import { all_caricaAllegatoDocumento, all_eliminaAllegatoGenerico, all_modificaAllegatoGenerico } from '#attachments/upload.ts';
import { answer } from '../../backoffice/answer.ts';
import { filesOf } from '../../backoffice/documents/files.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn, onServer } from '../../test/log-in.ts';
import { idO_AreaAllegatiObbligatoriDoc, idO_getAllegatiDocumento, idO_inserisciAllegatoDocumento, idO_uploadAllegatoDocumento } from './attachments.ts';
import { idO_getInfoAz } from './exchange/information.ts';

let db: Database;
let document: number;
beforeEach(async () => {
  db = await memoryDatabase();
  await documentsFolder.clear();
  company.value = { ...company.value, id: 1 };
  await logIn(db);
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 3, area_allegato: 'DOCUM', descrizione: 'Photos' }, { id_tipo_allegato: 4, area_allegato: 'DOCUM', descrizione: 'Offers' }]);
  document = await insertOne(db, 'documenti', { id_ditta: 1, id_mrv: 901, id_doc_erp: '', cod_doc: 'ORD', nr_doc_web: 7 });
});

const photo = (content: string, more = {}) => ({ nome: 'photo.jpg', content: new Blob([content]), id_tipo_allegato: 3, descrizione: content, mime_type: 'image/jpeg', ...more });
const listed = async () => (await idO_getAllegatiDocumento(db, document)).map(({ desc_tp, descrizione, inviato }) => [desc_tp, descrizione, inviato].join(' '));

test('two photos with the same name are two attachments, and wait until they can be sent', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front'), photo('back'), photo('price', { id_tipo_allegato: 4 })]);
  connection.value = 'none';
  expect([await idO_uploadAllegatoDocumento(db, document), await listed()]).toEqual([[], ['Offers price N', 'Photos front N', 'Photos back N']]);
  connection.value = 'wifi';
  expect(await idO_uploadAllegatoDocumento(db, document)).toEqual([]);
  expect(filesOf(onServer(), 901).map(({ name, desc, size, type }) => [name, desc, size, type].join(' '))).toEqual(['photo.jpg front 5 3', 'photo.jpg back 4 3', 'photo.jpg price 5 4']);
  expect(await listed()).toEqual(['Offers price S', 'Photos front S', 'Photos back S']);
});

test('however long a film takes, it is stored, and nobody waits for it', async () => {
  const impatient = await memoryDatabase(undefined, 50);
  await impatient.import(await db.export());
  const write = documentsFolder.write.bind(documentsFolder);
  vi.spyOn(documentsFolder, 'write').mockImplementation(async (path, content) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(await impatient.select(sql`SELECT id_app FROM documenti`)).toHaveLength(1);
    await write(path, content);
  });
  await idO_inserisciAllegatoDocumento(impatient, document, [photo('film')]);
  expect(await impatient.select(sql`SELECT descrizione FROM documenti_all`)).toEqual([{ descrizione: 'film' }]);
});

test('an attachment that can not be stored leaves no file behind, and the one that it should replace stays', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
  const [{ id, path }] = await db.select<{ id: number; path: string }>(sql`SELECT id_documento_all_app AS id, path FROM documenti_all`) as [{ id: number; path: string }];
  await db.run(sql`CREATE TRIGGER full BEFORE UPDATE ON documenti_all BEGIN SELECT raise(ABORT, 'disk full'); END`);
  for (const [row, reason] of [[id, 'disk full'], [id + 1, 'Impossibile sostituire allegato']] as const) {
    await expect(idO_inserisciAllegatoDocumento(db, document, [photo('yard', { id_documento_all_app: row })])).rejects.toThrow(reason);
    expect([await documentsFolder.readText(path), (await documentsFolder.list(path.slice(0, path.lastIndexOf('/')))).length]).toEqual(['front', 1]);
  }
});

test('what waits is sent whatever its name is, also if an older version has stored its address', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front', { nome: `${'è'.repeat(251)}.jpg` }), photo('back', { nome: 'my photo.jpg' })]);
  const [{ path: long }, { path }] = await db.select<{ path: string }>(sql`SELECT path FROM documenti_all ORDER BY id_documento_all_app`) as [{ path: string }, { path: string }];
  expect(new TextEncoder().encode(long.split('/').at(-1)).length).toBeLessThan(240);
  await db.run(sql`UPDATE documenti_all SET path = ${`file:///storage/emulated/0/Documents/${encodeURI(path)}`} WHERE path = ${path}`);
  expect(await idO_uploadAllegatoDocumento(db, document)).toEqual([]);
  expect(filesOf(onServer(), 901).map(({ desc, size }) => [desc, size])).toEqual([['front', 5], ['back', 4]]);
});

test('the list is that of the server, and of what waits: a replaced attachment is there once', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front'), photo('back')]);
  await idO_uploadAllegatoDocumento(db, document);
  const [front, back] = filesOf(onServer(), 901);
  await all_modificaAllegatoGenerico(db, 'documents', 1, { id_allegato: front!.id_allegato, nome: 'photo.jpg', descrizione: 'door' });
  expect(await listed()).toEqual(['Photos door S', 'Photos back S']);
  const [row] = await db.select<{ id: number }>(sql`SELECT id_documento_all_app AS id FROM documenti_all WHERE id_allegato = ${back!.id_allegato}`);
  await idO_inserisciAllegatoDocumento(db, document, [photo('yard', { id_documento_all_app: row!.id })]);
  expect(await listed()).toEqual(['Photos door S', 'Photos yard N']);
  await idO_uploadAllegatoDocumento(db, document);
  await all_eliminaAllegatoGenerico(db, 'documents', 1, front!.id_allegato);
  expect([filesOf(onServer(), 901).length, await listed()]).toEqual([1, ['Photos yard S']]);
  await expect(all_eliminaAllegatoGenerico(db, 'documents', 1, front!.id_allegato)).rejects.toThrow('Allegato non trovato');
});

test('a photo whose answer was lost is there once, whoever asks for it first, and one that has never arrived is sent again', async () => {
  for (const [isListed, isThere] of [[false, true], [true, true], [false, false]] as const) {
    const before = filesOf(onServer(), 901).length;
    await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
      if (isThere) await answer(new Request(url, init));
      throw new TypeError('Failed to fetch');
    });
    expect(await idO_uploadAllegatoDocumento(db, document)).toHaveLength(1);
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => answer(new Request(url, init)));
    address.value = serverAddress(['cut-off=getAllegatiDocumento']); // half a list doesn't say that it is not there
    expect(await idO_uploadAllegatoDocumento(db, document)).toHaveLength(1);
    address.value = serverAddress();
    if (isListed) await listed();
    expect(await idO_uploadAllegatoDocumento(db, document)).toEqual([]);
    expect([filesOf(onServer(), 901).length, await listed()]).toEqual([before + 1, Array(before + 1).fill('Photos front S')]);
  }
});

test('a photo that is replaced or sent again while it is being sent is there once, as it is now', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
  const [{ id }] = await db.select<{ id: number }>(sql`SELECT id_documento_all_app AS id FROM documenti_all`) as [{ id: number }];
  let isFirst = true;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    if (isFirst) {
      isFirst = false;
      vi.spyOn(Date, 'now').mockReturnValueOnce(9e12);
      await idO_inserisciAllegatoDocumento(db, document, [photo('yard', { id_documento_all_app: id })]);
    }
    return response;
  });
  await Promise.all([idO_uploadAllegatoDocumento(db, document), idO_uploadAllegatoDocumento(db, document)]);
  expect(filesOf(onServer(), 901).map(({ desc, size }) => [desc, size])).toEqual([['yard', 4]]);
});

test.each(['Too large', '<html>', '', '[]'])('with the answer "%s" an attachment goes on waiting', async (answer) => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
  vi.stubGlobal('fetch', async () => new Response(answer));
  expect(await idO_uploadAllegatoDocumento(db, document)).toMatchObject([{ name: 'photo.jpg', error: expect.stringContaining(answer) }]);
  expect(await db.select(sql`SELECT inviato FROM documenti_all`)).toEqual([{ inviato: 'N' }]);
});

test('a file without an answer is recognised also if the server has compressed it, and is never taken for a colleague’s of the same name', async () => {
  const failing = (request: (url: string, init: RequestInit) => Promise<unknown> = async () => {}): void => void vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    await request(url, init);
    throw new TypeError('Failed to fetch');
  });
  const compressed = (init: RequestInit): RequestInit => {
    const form = init.body as FormData;
    form.set('file', new File(['f'], 'photo.jpg'));
    return { ...init, body: form };
  };
  for (const [firstName, upload, expected] of [
    ['Anna', async (url: string, init: RequestInit) => answer(new Request(url, compressed(init))), ['f']],
    ['Carlo', undefined, ['f', 'back', 'front']],
  ] as const) {
    company.value = { ...company.value, settings: { nomeUtente: firstName, cognomeUtente: 'Rossi' } }; // what is on the server is Anna's
    await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
    failing(upload);
    expect(await idO_uploadAllegatoDocumento(db, document)).toHaveLength(1);
    vi.stubGlobal('fetch', async (url: string, init: RequestInit) => answer(new Request(url, init)));
    if (!upload) await all_caricaAllegatoDocumento(db, 901, { company: 1, content: 'back', mimeType: 'image/jpeg', name: 'photo.jpg', type: 3 });
    expect(await idO_uploadAllegatoDocumento(db, document)).toEqual([]);
    expect(await Promise.all(filesOf(onServer(), 901).map(({ content }) => content.text()))).toEqual(expected);
  }
});

test('a photo that arrives while an older list of the server is on its way stays', async () => {
  await idO_inserisciAllegatoDocumento(db, document, [photo('front')]);
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const response = await answer(new Request(url, init));
    if (url.includes('getAllegatiDocumento')) await idO_uploadAllegatoDocumento(db, document);
    return response;
  });
  expect(await listed()).toEqual(['Photos front S']);
});

test('a document needs the attachments that its own company wants, whichever company the server names last', async () => {
  const withType = (idaz: number, type: object) => ({ idaz, aree_doc: JSON.stringify([{ id_tipo: 3, ...type }]) });
  vi.stubGlobal('fetch', async () => Response.json({ addinfoaz: [withType(1, { desc: 'Mandate', filtro: 'ORD', sn_obbligatorio: 'S' }), withType(2, { desc: 'Photos' })] }));
  await idO_getInfoAz(db);
  for (const id of [1, 2]) await replaceSettings(db, { ALLEDOC: 'S' }, id);
  const other = await insertOne(db, 'documenti', { id_ditta: 2, cod_doc: 'ORD' });
  expect([await idO_AreaAllegatiObbligatoriDoc(db, document), await idO_AreaAllegatiObbligatoriDoc(db, other)]).toEqual([false, true]);
});
