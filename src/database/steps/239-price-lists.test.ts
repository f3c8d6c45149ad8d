import { expect, test } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';
import { after } from './239-price-lists.ts';

test('spare parts keep their values, but not their warranty; cases are downloaded again', async () => {
  const db = await memoryDatabase(238);
  await db.run(sql`INSERT INTO pratiche_art (id_pratica_art_app, id_articolo, um, qta, p6, note, tot_ricambi, sn_garanzia, des_deposito)
    VALUES (3, 9, 'PZ', 1.5, 2, 'x', 8, 'S', 'Main')`);
  await db.run(sql`INSERT INTO cfg_doc_accordi (id_cfg_doc_accordi, id_ditta, cod_doc_erp, des_tp_soggetto, versione) VALUES (6, 5, 'CTR', 'Dealer', '1')`);
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, id_az_mrv, ambiente) VALUES ('LSYNC', '17|_PRCR', 5, 'P'), ('LSYNC', '17|_RUBR', 5, 'P')`);
  await upgrade(db, 239);
  expect(await db.select(sql`SELECT * FROM pratiche_art`)).toMatchObject([{
    id_pratica_art_app: 3, id_articolo: 9, um: 'PZ', qta: 1.5, p6: 2, note: 'x', tot_ricambi: 8, des_deposito: 'Main',
    sn_garanzia: 'N', sn_modificato: 'N', sn_eliminato: 'N', info_1: null,
  }]);
  expect(await db.select(sql`SELECT id_cfg_doc_accordi, des_tp_soggetto FROM cfg_doc_accordi`)).toEqual([{ id_cfg_doc_accordi: 6, des_tp_soggetto: 'Dealer' }]);
  expect(await db.select(sql`SELECT valore FROM cfg_prop WHERE codice = 'LSYNC'`)).toEqual([{ valore: '17|_RUBR' }]);
});

test('price lists are moved from their files into the table, each once; files without a price list stay', async () => {
  const db = await memoryDatabase(238);
  const write = async () => {
    const retail = { cod: 'A', des: 'Retail', tp: 'V', iva: 'S', fl_scon: 'N', div: 'EUR', tpum: '1' };
    await dataFolder.write('Ordini/Listini/5_12.json', JSON.stringify({ listino: retail }));
    await dataFolder.write('Ordini/Listini/5_13.json', 'broken');
    await dataFolder.write('Ordini/Listini/5_14.json', 'null');
    await dataFolder.write('Ordini/Listini/5_15.json', '{"listino": "A"}');
    await dataFolder.write('Ordini/Listini/6_12.json', '{"listino": {}}');
    await dataFolder.write('Ordini/Listini/7_12.json', '{}');
  };
  await write();
  await upgrade(db, 239);
  expect((await dataFolder.list('Ordini/Listini')).map(({ name }) => name)).toEqual(['5_13.json', '5_14.json', '5_15.json']);
  await write(); // as if the app had been killed before the files were deleted
  await after(db);
  expect(await db.select(sql`SELECT * FROM listini`)).toEqual([
    { id_listino: 12, id_ditta: 5, cod_listino: 'A', des_listino: 'Retail', tipo_listino: 'V', sn_iva: 'S', fl_scon: 'N', cod_divisa: 'EUR', tpum: '1' },
    { id_listino: 12, id_ditta: 6, cod_listino: null, des_listino: null, tipo_listino: null, sn_iva: null, fl_scon: null, cod_divisa: null, tpum: null },
  ]);
});
