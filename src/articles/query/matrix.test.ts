import { expect, test } from 'vitest';
import { company } from '#core/company/company.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idArt_estraiGruppiCategorieSog } from './matrix.ts';

test('a customer belongs to categories by its code, its classes and its price list', async () => {
  const db = await memoryDatabase();
  company.value = { ...company.value, id: 1, settings: { CASCM: 'S' } };
  await insert(db, 'anasog', [['7', 'K%42'], ['8', '']].map(([id_sogg, cod_sog]) => ({ tipo: 'S', rag_soc_1: '', id_az_mrv: 1, id_sogg: id_sogg!, cod_sog: cod_sog! })));
  await insert(db, 'sog_listini', [['3', 1], ['4', 2], ['5', 0]].map(([id_listino, progressivo]) =>
    ({ id_soggetto: '7', id_az_mrv: 1, id_listino: String(id_listino), progressivo: Number(progressivo) })));
  await insert(db, 'attributi', [{ id_az_mrv: 1, area: 'sog', id_oggetto: '7', cod_cls: 'AREA', id_classif: 'N' }, { id_az_mrv: 1, area: 'art', id_oggetto: '7', cod_cls: 'AREA', id_classif: 'S' }]);
  await insert(db, 'cat_sog_r', ([
    ['code', 'SOG', '00K%42'], ['like', 'SOG', '00K142'], ['list', 'LIS', '4'], ['first', 'LIS', '3'], ['area', 'AREA', 'N'], ['area', 'AREA', 'W'], ['area', 'LIS', '4'],
    ['article', 'AREA', 'S'], ['elsewhere', 'AREA', 'N', 2],
  ] as const).map(([id_cat_sog_t, cod_tpcls, id_classif, ditta = 1]) => ({ id_cat_sog_t, cod_tpcls, id_classif, ditta })));
  expect((await idArt_estraiGruppiCategorieSog(db, '7')).sort()).toEqual(['area', 'code', 'list']);
  expect(await idArt_estraiGruppiCategorieSog(db, '8')).toEqual([]);
  expect(await idArt_estraiGruppiCategorieSog(db, '')).toEqual([]);
  company.value = { ...company.value, settings: { CASCM: 'N' } };
  expect(await idArt_estraiGruppiCategorieSog(db, '7')).toEqual([]);
});
