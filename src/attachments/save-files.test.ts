import { beforeEach, expect, test } from 'vitest';
import { memoryDatabase } from '#database/memory.ts';
import { documentsFolder } from '#device/files.ts';
import { logIn } from '../../test/log-in.ts';
import { all_scaricaModuli } from './event-forms.ts';
import { all_salvaAllegati, replaceFiles, savedIn } from './save-files.ts';

beforeEach(() => documentsFolder.clear());

const paths = ['img/door.png', 'img/yard.2.png', 'accoglienza/piantina.pdf'];
const names = async (folder: string) => (await savedIn(folder)).map(({ name }) => name).toSorted();

test('files are saved under their own names, or under numbered ones', async () => {
  await logIn(await memoryDatabase());
  await all_salvaAllegati(paths, 'own');
  await all_salvaAllegati(paths, 'numbered', 'ORD/15');
  expect([await names('own'), await names('numbered')]).toEqual([['door.png', 'piantina.pdf', 'yard.2.png'], ['ORD_15.png', 'ORD_15_1.png', 'ORD_15_2.pdf']]);
});

test('a set of files is replaced as a whole, or not at all', async () => {
  const db = await memoryDatabase();
  await logIn(db);
  await replaceFiles(['img/old.png'], 'set');
  await logIn(db, 'missing=yard.2.png');
  await expect(replaceFiles(paths, 'set')).rejects.toThrow('7 - yard.2.png - 3 - 404');
  expect(await names('set')).toEqual(['old.png']);
  await logIn(db);
  await replaceFiles(['accoglienza/piantina.pdf'], 'other');
  expect(await names('other')).toEqual(['piantina.pdf']);
  await replaceFiles(paths, 'set');
  expect(await names('set')).toEqual(['door.png', 'piantina.pdf', 'yard.2.png']);
});

test('the forms of an event are downloaded all together, and then stay until the user wants them anew', async () => {
  const db = await memoryDatabase();
  await logIn(db, 'missing=modulo_2.pdf');
  await expect(all_scaricaModuli(db, 1, 9)).rejects.toThrow('Impossibile scaricare i file (7 - modulo_2.pdf');
  await logIn(db);
  const { files: [first], types } = await all_scaricaModuli(db, 1, 9);
  expect([await names('Veprado/1_9'), types.length]).toEqual([['modulo_1.pdf', 'modulo_2.pdf', 'modulo_3.pdf'], 1]);
  await documentsFolder.write(first!.path, 'signed');
  expect((await all_scaricaModuli(db, 1, 9)).files).toContainEqual(expect.objectContaining({ name: first!.name, size: 6 }));
  expect((await all_scaricaModuli(db, 1, 9, true)).files.map(({ size }) => size)).not.toContain(6);
});
