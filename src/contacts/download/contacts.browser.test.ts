import { expect, test } from 'vitest';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { logIn } from '../../../test/log-in.ts';
import { storePeople } from '../store.ts';
import { syncContacts } from './contacts.ts';

test('the user is told which people stay because of unsent data', async () => {
  await logIn(db);
  await storePeople(db, ['Con ordine', 'Con ordine inviato', 'Con ordine cambiato', 'Senza'].map((fn, i) => ({ ti: 'S', ids: `${9001 + i}`, fn })), 2);
  await storePeople(db, [{ ti: 'P', idc: 9009, fn: 'Cambiato' }], 2);
  await db.run(sql`UPDATE anasog SET modificato = 1 WHERE id_qel = 9009`);
  await db.runMany('INSERT INTO documenti (id_ditta, id_sogg, id_doc_erp, id_mrv, modificato_sn) VALUES (2, ?, ?, ?, ?)', [
    ['9001', '', null, 'N'], ['9002', '', 77, 'N'], ['9003', '', 78, 'S'],
  ]);
  await syncContacts(db, 2);
  await expect.poll(() => document.querySelector('.alert-message')?.textContent).toContain(
    `${text('mob.Rubr_KeptUnsent')}\nCON ORDINE, CON ORDINE CAMBIATO, CAMBIATO`);
  const left = await db.select<{ name: string }>(sql`SELECT rag_soc_1 AS name FROM anasog WHERE id_sogg LIKE '90__' OR id_qel = 9009 ORDER BY tipo, id_sogg`);
  expect(left.map(({ name }) => name)).toEqual(['Cambiato', 'Con ordine', 'Con ordine cambiato']);
});
