import { beforeEach, expect, test } from 'vitest';
import { address } from '#core/server/request.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { cacheFolder } from '#device/files.ts';
import { connection } from '#device/network.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import { attachmentsOfArticle, attachmentsOfCase, attachmentsOfEvent } from './on-server.ts';
import type { AttachmentOwner } from './owner.ts';
import type { PickedAttachment } from './picked.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  await logIn(db);
});

async function file(nome: string, descrizione = nome): Promise<PickedAttachment> {
  await cacheFolder.write(`copy of ${nome}`, nome);
  return { id_tipo_allegato: 2, path: `copy of ${nome}`, nome, mime_type: 'text/plain', descrizione };
}

const thing = { company: 1, id: 7 };
const listed = async (owner: AttachmentOwner) => new Set((await owner.list()).map(({ desc }) => desc));

test.each<[string, (db: Database, of: typeof thing) => AttachmentOwner]>([['case', attachmentsOfCase], ['event', attachmentsOfEvent]])(
  'the attachments of a %s are added, described, replaced and deleted on the server', async (_, of) => {
    const owner = of(db, thing);
    const before = await listed(owner);
    const refused = await owner.add!([await file('a.txt'), await file('b.txt', '#refuse'), await file('c.txt')]);
    expect(refused).toMatchObject([{ name: 'b.txt', path: 'copy of b.txt', error: expect.stringContaining('Richiesta rifiutata') }]);
    const [a, c] = (await owner.list()).filter(({ name }) => name.endsWith('.txt'));
    await owner.describe!(a!, 'door');
    await owner.replace!(c!, { ...await file('d.txt', 'yard'), id_tipo_allegato: 1 });
    expect(await listed(owner)).toEqual(new Set([...before, 'door', 'yard']));
    expect((await owner.list()).find(({ desc }) => desc === 'yard')).toMatchObject({ name: 'd.txt', tipo_tp: 2 }); // it keeps its type
    expect(await owner.replace!(c!, await file('e.txt', '#refuse'))).toMatchObject([{ name: 'e.txt', error: expect.stringContaining('Richiesta rifiutata') }]);
    await owner.remove!(a!);
    await expect(owner.remove!(a!)).rejects.toThrow('Allegato non trovato');
    expect(await listed(owner)).toEqual(new Set([...before, 'yard']));
  });

test.each([['case', attachmentsOfCase], ['event', attachmentsOfEvent]])('a photo for a %s whose answer gets lost is there once after it is sent again', async (_, of) => {
  const owner = of(db, thing);
  const before = (await owner.list()).length;
  const photo = await file('photo.txt');
  address.value = serverAddress(['lost=uploadAllegatoPratiche', 'lost=uploadAllegatoEvento']);
  expect(await owner.add!([photo])).toHaveLength(1);
  address.value = serverAddress();
  await cacheFolder.write('other', 'another photo');
  expect(await owner.add!([photo, { ...photo, path: 'other' }], true)).toEqual([]); // phones can call all photos the same
  expect(await owner.list()).toHaveLength(before + 2);
});

test('each attachment has its type, also if it has no file or stands before the types, and without a network there is no list', async () => {
  const article = attachmentsOfArticle(db, thing);
  for (const on of [[], ['without=path'], ['without=area']] as const) {
    address.value = serverAddress(on);
    expect(await article.list()).toMatchObject([{ desc_tp: 'Schede tecniche', name: 'scheda tecnica.pdf' }, { desc_tp: 'Schede tecniche' }]);
  }
  connection.value = 'none';
  await expect(article.list()).rejects.toThrow('Connessione Dati Assente');
  connection.value = 'wifi';
});
