import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { logIn } from '../../test/log-in.ts';
import {
  all_caricaAllegatoDocumento, all_caricaAllegatoFirmatoDocumento, all_caricaAllegatoPratica, all_caricaModuloFirmato, all_modificaAllegatoGenerico,
  all_sostituisciAllegatoEvento, all_sostituisciAllegatoPratica, type Upload,
} from './upload.ts';

test.each<[path: string, ids: string, send: (db: Sql, file: Upload) => Promise<string>]>([
  ['PraticheApp/uploadAllegatoPratiche', 'id_pratica_t=5', (db, file) => all_caricaAllegatoPratica(db, { id_pratica_t: 5 }, file)],
  ['PraticheApp/uploadAllegatoPratiche', 'id_pratica_r=6', (db, file) => all_caricaAllegatoPratica(db, { id_pratica_r: 6 }, file)],
  ['PraticheApp/uploadAllegatoPratiche', 'id_allegato=9 id_pratica_t=5', (db, file) => all_sostituisciAllegatoPratica(db, 5, 9, file)],
  ['Impianti/uploadModuloFirmato', 'id_pratica_t=5', (db, file) => all_caricaModuloFirmato(db, 5, file)],
  ['Planning/uploadAllegatoEvento', 'id_allegato=9 id_evento=5', (db, file) => all_sostituisciAllegatoEvento(db, 5, 9, file)],
  ['DocumentiApp/uploadDocumentoFirmato', 'id_testa=5', (db, file) => all_caricaAllegatoFirmatoDocumento(db, 5, file)],
  ['DocumentiApp/uploadAllegatoDocumento', 'id_testa=5', (db, file) => all_caricaAllegatoDocumento(db, 5, file)],
  ['DocumentiApp/uploadAllegatoDocumento', 'id_allegato=9 id_testa=5', (db, file) => all_caricaAllegatoDocumento(db, 5, file, 9)],
])('a file is sent to %s with %s', async (path, ids, send) => {
  const db = await memoryDatabase();
  await logIn(db);
  const server = vi.fn<(url: string, init: { body: FormData }) => Promise<Response>>(async () => new Response('OK'));
  vi.stubGlobal('fetch', server);
  expect(await send(db, { company: 1, content: 'x', mimeType: null, name: 'a.pdf', type: 3 })).toBe('OK');
  const [url, { body }] = server.mock.lastCall!;
  expect(url).toMatch(new RegExp(`/res/mobile/${path}$`));
  const [, filename, desc, area_allegato, ...rest] = [...body].map(([name, value]) => `${name}=${value as string}`);
  expect([filename, desc, area_allegato, rest.slice(0, -1).join(' ')]).toEqual(['filename=a.pdf', 'desc=a.pdf', 'area_allegato=3', ids]);
});

test('a phone does not try to send a film that its memory can\'t hold', async () => {
  const db = await memoryDatabase();
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android');
  vi.spyOn(Blob.prototype, 'size', 'get').mockReturnValue(200_000_000);
  await expect(all_caricaAllegatoPratica(db, { id_pratica_t: 5 }, { company: 1, content: 'film', mimeType: 'video/mp4', name: 'a.mp4', type: 3 })).rejects.toThrow(text('mob.G_FileTroppoGrande'));
});

test.each([
  ['an empty list', { mod_all: { risultato: [] } }, '(MODAL 1)'],
  ['no reason', { mod_all: { risultato: [{ status: 'KO' }] } }, '(MODAL 2)'],
  ['no answer', undefined, '(MODAL 0 - '],
])('a change that is answered with %s has failed', async (_, reply, reason) => {
  const db = await memoryDatabase();
  await logIn(db);
  vi.stubGlobal('fetch', async () => (reply ? Response.json(reply) : Promise.reject(new TypeError('Failed to fetch'))));
  await expect(all_modificaAllegatoGenerico(db, 'cases', 1, { id_allegato: 9, nome: 'a.pdf', descrizione: '' })).rejects.toThrow(reason);
});
