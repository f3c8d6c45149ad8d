import { afterEach, expect, test } from 'vitest';
import { dataFolder } from '#device/files.ts';
import { importaAgenti } from '../flags.ts';
import { memoryDatabase } from '../memory.ts';
import { sql } from '../sql.ts';
import { upgrade } from '../upgrade.ts';
import { moveCommercialFiles } from './commercial-files.ts';

afterEach(() => dataFolder.remove('Rubrica'));

const discounts = [{ ist: 3, dst: 'Spring', ded: 'Shoes', psclvt: { p1: 10, p2: 5, p3: 0, descsconto: '10+5' } }];
const customer = { idsgg: '7', cdp: 'RB30', blocco: 'N', st1: 0, cdplv: [{ cdp: 'RB60', ded: 'Shoes' }], scttlv: discounts };
const consignees = [{ idd: 1, ids: 7, rs1: 'Warehouse', snd: 'S', cdi: 'W' }, { idd: 2 }];

async function writeFiles(): Promise<void> {
  await dataFolder.write('Rubrica/SoggAddInfo/5_7.json', `{'infocomm': ${JSON.stringify(customer)}}`);
  await dataFolder.write('Rubrica/ProspAddInfo/5_90.json', JSON.stringify({ infocomm: { ...customer, idProsp: 90 } }));
  await dataFolder.write('Rubrica/SoggDest/5_7.json', JSON.stringify({ iddest: consignees }));
  await dataFolder.write('Rubrica/ProspDest/5_90.json', '{}');
}

test('terms and consignees are moved into their tables, each once; a prospect has the terms of its customer', async () => {
  const db = await memoryDatabase(199);
  await writeFiles();
  await upgrade(db, 200);
  expect(await dataFolder.list('Rubrica')).toEqual([]);
  await writeFiles(); // as if the app had been killed before the files were deleted
  await moveCommercialFiles(db);
  expect(await db.select(sql`SELECT id_sogg, idProsp, id_ditta, cod_pagamento, blocco_contenzioso, id_sco_t_p1 FROM info_com`)).toEqual([
    { id_sogg: 7, idProsp: null, id_ditta: 5, cod_pagamento: 'RB30', blocco_contenzioso: 'N', id_sco_t_p1: null },
    { id_sogg: 7, idProsp: 90, id_ditta: 5, cod_pagamento: 'RB30', blocco_contenzioso: 'N', id_sco_t_p1: null },
  ]);
  expect(await db.select(sql`SELECT cod_pagamento, des_div FROM cod_pag_ven`)).toEqual([{ cod_pagamento: 'RB60', des_div: 'Shoes' }]);
  expect(await db.select(sql`SELECT id_sconto_testa, desc_sconto_t, des_div, p1, p2, p3, descsconto FROM sco_t_ven`))
    .toEqual([{ id_sconto_testa: 3, desc_sconto_t: 'Spring', des_div: 'Shoes', p1: 10, p2: 5, p3: 0, descsconto: '10+5' }]);
  expect(await db.select(sql`SELECT id_destinatario, id_ditta, id_sogg, ragsoc_1, sn_default, cod_indir FROM destinatari`)).toEqual([
    { id_destinatario: 1, id_ditta: 5, id_sogg: 7, ragsoc_1: 'Warehouse', sn_default: 'S', cod_indir: 'W' },
    { id_destinatario: 2, id_ditta: 5, id_sogg: 7, ragsoc_1: null, sn_default: null, cod_indir: null },
  ]);
});

test('a file with an unexpected content stays, and the others are moved all the same', async () => {
  const db = await memoryDatabase(199);
  const strange = ['broken', 'null', '[]', '{"infocomm": "7"}', '{"infocomm": {"idsgg": "3", "cdplv": [5]}}'];
  for (const [i, text] of strange.entries()) await dataFolder.write(`Rubrica/SoggAddInfo/5_${i}.json`, text);
  await dataFolder.write('Rubrica/SoggDest/5_6.json', '{"iddest": 5}');
  await writeFiles();
  await upgrade(db, 200);
  expect(await db.select(sql`SELECT id_sogg, idProsp FROM info_com`)).toEqual([{ id_sogg: 7, idProsp: null }, { id_sogg: 7, idProsp: 90 }]);
  expect(await db.select(sql`SELECT id_sogg FROM destinatari`)).toHaveLength(2);
  expect(await dataFolder.list('Rubrica/SoggAddInfo')).toHaveLength(strange.length);
  expect(await dataFolder.list('Rubrica/SoggDest')).toHaveLength(1);
});

test('files stay as long as agents must be read from them', async () => {
  const db = await memoryDatabase(199);
  await writeFiles();
  importaAgenti.value = ['5'];
  await upgrade(db, 200);
  expect((await dataFolder.list('Rubrica')).map(({ name }) => name)).toEqual(['SoggAddInfo', 'ProspAddInfo']);
});
