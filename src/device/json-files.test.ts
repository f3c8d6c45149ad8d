import { expect, test } from 'vitest';
import { dataFolder } from './files.ts';
import { idExt_readFileJson, idOrdWriteJSON } from './json-files.ts';

test('a written value is read unchanged, also when it replaces another one', async () => {
  await idOrdWriteJSON('./Ordini/CodDoc', '1_coddoc', { coddoc: [{ cod: 'ORD', des: 'Società' }] });
  await idOrdWriteJSON('/Ordini/CodDoc', '1_coddoc', '{"coddoc":[]}');
  expect(await idExt_readFileJson('/Ordini/CodDoc/1_coddoc.json')).toEqual({ coddoc: [] });
});

test('files of older versions can be read; a file that is not valid fails', async () => {
  for (const name of ['infocom', 'infocomm']) {
    await dataFolder.write('Rubrica/7.json', `{'${name}':{"cdp":"RB30"}}`);
    expect(await idExt_readFileJson('Rubrica/7.json')).toEqual({ [name]: { cdp: 'RB30' } });
  }
  await dataFolder.write('Rubrica/8.json', '{"infocomm":');
  await expect(idExt_readFileJson('Rubrica/8.json')).rejects.toMatchObject({ name: 'NOT_READABLE_ERR' });
  await expect(idExt_readFileJson('Rubrica/9.json')).rejects.toMatchObject({ code: 1 });
  await expect(idOrdWriteJSON('Ordini/..', 'x', {})).rejects.toMatchObject({ code: 2 });
});
