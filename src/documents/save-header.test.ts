import { beforeEach, expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { idO_getNextNumeroDoc } from '#core/counters.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Database } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { amount } from '../../test/amount.ts';
import { headerWith } from '../../test/order.ts';
import { saveHeader } from './save-header.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  deviceNumber.value = '345';
  await writeReferenceFiles({ idaz: 1, cdd: JSON.stringify([{ cod: 'ORD', cod_num: 'N1' }, { cod: 'PRE', cod_num: 'N1' }, { cod: 'BOZ', cod_num: 'N2' }]), iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22' }]) });
});

const begun = headerWith({ nuovoDoc: true, id_app: null, cod_doc: 'ORD', cod_num: 'N1', id_ese_stag: '7', id_iva: '-1', dt_ord: 1000, dt_cons: 5000 });
const counter = { company: 1, code: 'N1', season: '7' };
const documents = () => db.select<DocumentiRow>(sql`SELECT * FROM documenti ORDER BY id_app`);

test('an order takes its number when it is saved, and not two orders the same', async () => {
  const first = await saveHeader(db, begun);
  const second = await saveHeader(db, begun); // begun before the first one was saved
  expect([first, second]).toMatchObject([{ id_app: 1, nr_doc_web: 1, nuovoDoc: false }, { id_app: 2, nr_doc_web: 2 }]);
  expect(await documents()).toMatchObject([{ nr_doc_web: 1, id_mob_crea: 345, id_iva: null, id_doc_erp: '', modificato_sn: 'S' }, { nr_doc_web: 2 }]);
  await saveHeader(db, first);
  expect(await idO_getNextNumeroDoc(db, counter)).toBe(3);
});

test('the first order after an upgrade goes on after those of the older version, which counted elsewhere', async () => {
  const order = { id_ditta: 1, cod_doc: 'ORD', id_ese_stag: '7', id_mob_crea: 345, nr_doc_web: 3 };
  await insert(db, 'documenti', [
    order, { ...order, cod_doc: 'PRE', nr_doc_web: 4 }, // both share their numbers
    ...[{ cod_doc: 'BOZ' }, { id_ese_stag: '8' }, { id_mob_crea: 346 }, { id_ditta: 2 }].map((other) => ({ ...order, nr_doc_web: 99, ...other })),
  ]);
  expect([await saveHeader(db, begun), await saveHeader(db, begun)]).toMatchObject([{ nr_doc_web: 5 }, { nr_doc_web: 6 }]);
});

test('a save that fails stores nothing and takes no number', async () => {
  await db.run(sql`DROP TABLE pratiche_doc`);
  await expect(saveHeader(db, { ...begun, id_pratica_t: 9 })).rejects.toThrow('pratiche_doc');
  expect([await documents(), await idO_getNextNumeroDoc(db, counter)]).toEqual([[], 1]);
  deviceNumber.value = ''; // without it the server can't recognise the order
  await expect(saveHeader(db, begun)).rejects.toThrow(text('mob.Doc_impCalcNumDoc'));
  expect(await documents()).toEqual([]);
});

test('the order of a case is linked to it once', async () => {
  await saveHeader(db, await saveHeader(db, { ...begun, id_pratica_t: 9 }));
  expect(await db.select(sql`SELECT id_pratica_t, id_doc_app, cod_doc, nr_doc FROM pratiche_doc`)).toEqual([{ id_pratica_t: 9, id_doc_app: 1, cod_doc: 'ORD', nr_doc: '1' }]);
});

test('another consignee replaces the whole address, also one that was typed in the office', async () => {
  const saved = await saveHeader(db, begun);
  await db.run(sql`UPDATE documenti SET id_dest = '-1', dest_rs1 = 'Neri', dest_rs2 = 'c/o Bianchi', dest_loc = 'Lecce'`);
  await saveHeader(db, { ...saved, id_dest: '5', dest_rs1: 'Rossi' }, saved);
  expect(await documents()).toMatchObject([{ id_dest: '5', dest_rs1: 'Rossi', dest_rs2: null, dest_loc: null }]);
});

test('other terms change the totals, and the rows follow the delivery date only if the user wants it', async () => {
  const saved = await saveHeader(db, begun);
  await insert(db, 'documenti_r', [{ id_testa_app: 1, id_iva: '1', qta: amount(2), unitario: amount(50), dt_consegna: 4000 }]);
  const rows = () => db.select(sql`SELECT dt_consegna FROM documenti_r`);
  const changed = await saveHeader(db, { ...saved, p_sco1: amount(10), dt_cons: 6000 });
  expect(changed).toMatchObject({ tot_imp: 90, tot_iva: 19.8, tot_doc: 109.8 });
  expect([await documents(), await rows()]).toMatchObject([[{ p_sco1: 10, dt_cons: 6000, tot_imp: 90 }], [{ dt_consegna: 4000 }]]);
  const late = await saveHeader(db, { ...saved, p_sco2: amount(10) }, saved); // the first discount has come since this header was opened
  expect(late).toMatchObject({ tot_imp: 81 });
  expect(await saveHeader(db, { ...changed, aggiornaDtConsRighe: true })).toMatchObject({ aggiornaDtConsRighe: false });
  expect(await rows()).toEqual([{ dt_consegna: 6000 }]);
});
