import { expect, test } from 'vitest';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { all_calcolaDimensioneDaKb, all_getEstensioneFile, all_getIconaFile, all_isImmagine } from './rules/file-kinds.ts';
import { all_getTipiAllPerArea, storeTypes, type TypeFilter } from './types.ts';

test.each<[what: string, filter: TypeFilter & { onlyUploadable?: boolean }, types: number[]]>([
  ['all that belong to every document', {}, [1, 2, 3, 4]],
  ['those of an order', { codDoc: 'ORD' }, [1, 2, 3, 4, 5]],
  ['those for PDFs', { extensions: ['pdf'] }, [1, 2]],
  ['those of which files may be sent', { onlyUploadable: true }, [1, 2, 3]],
])('the types of attachments: %s', async (_, filter, types) => {
  const db: Database = await memoryDatabase();
  const type = { area_allegato: 'DOCUM', sn_upload: 'S' };
  await insert(db, 'allegato_tipo', [
    { ...type, id_tipo_allegato: 1 }, { ...type, id_tipo_allegato: 2, estensioni: 'PDF, p7m' }, { ...type, id_tipo_allegato: 3, estensioni: 'xpdf' },
    { ...type, id_tipo_allegato: 4, estensioni: 'jpg', sn_upload: 'N' }, { ...type, id_tipo_allegato: 5, filtro: 'OC,ORD', estensioni: 'jpg' }, { ...type, id_tipo_allegato: 6, area_allegato: 'EVENTO' },
  ]);
  expect((await all_getTipiAllPerArea(db, 'DOCUM', { company: 1, ...filter })).map(({ id_tipo_allegato }) => id_tipo_allegato)).toEqual(types);
});

test('the name of a file tells its kind', () => {
  expect(['a.b.PDF?v=1', 'README'].map(all_getEstensioneFile)).toEqual(['PDF', 'README']);
  expect(all_getIconaFile('OFFER.PDF')).toBe(all_getIconaFile('x.pdf'));
  expect(all_getIconaFile('README')).not.toBe(all_getIconaFile('x.pdf'));
  expect(['heif', 'Png', 'tif'].map(all_isImmagine)).toEqual([true, true, false]);
  expect([1500, 1000, 2_500_000].map(all_calcolaDimensioneDaKb)).toEqual(['1,50 kB', '1.000,00 B', '2,50 MB']);
});

test('the types of an area are replaced, but only if they have changed', async () => {
  const db = await memoryDatabase();
  const changes = async () => (await db.select<{ count: number }>(sql`SELECT total_changes() AS count`))[0]!.count;
  await storeTypes(db, 'EVENTO', 1, [{ id_tipo: 1, desc_tp: 'Photos', dimmax: 5000, esten: 'jpg' }]);
  const before = await changes();
  await storeTypes(db, 'EVENTO', 1, [{ id_tipo_all: 1, desc: 'Photos', dimmax: 5000, esten: 'jpg' }]);
  expect(await changes()).toBe(before);
  await storeTypes(db, 'EVENTO', 1, [{ id_tipo: 0, id_allegato_tipo: 2, desc: 'Reports' }]);
  expect(await db.select(sql`SELECT id_tipo_allegato AS id, descrizione AS name FROM allegato_tipo`)).toEqual([{ id: 2, name: 'Reports' }]);
});

test('each company has its own types, whichever was synchronised last, and those of an older version of the app until it is synchronised', async () => {
  const db = await memoryDatabase();
  const types = () => Promise.all([1, 2, 3].map(async (company) =>
    (await all_getTipiAllPerArea(db, 'PRA_T', { company })).map(({ descrizione, dimensione_max }) => `${descrizione} ${dimensione_max}`).join()));
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 1, area_allegato: 'PRA_T', descrizione: 'Photos', dimensione_max: 100 }]);
  expect(await types()).toEqual(['Photos 100', 'Photos 100', 'Photos 100']);
  await storeTypes(db, 'PRA_T', 1, [{ id_tipo_all: 1, desc: 'Photos', dimmax: 5000 }, { id_tipo_all: 2, desc: 'Reports', dimmax: 5000 }]);
  await storeTypes(db, 'PRA_T', 2, []);
  expect(await types()).toEqual(['Photos 5000,Reports 5000', '', 'Photos 100']);
  expect(await db.select(sql`SELECT descrizione AS name FROM allegato_tipo`)).toEqual([{ name: 'Photos' }, { name: 'Reports' }]);
});
