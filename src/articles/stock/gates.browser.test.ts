import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { listOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Person } from '#contacts/person.ts';
import { refreshCompany } from '#core/company/company.ts';
import { idOrd_updateDataSync } from '#core/last-sync.ts';
import { listFromServer } from '#core/server/calls.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { lastGetInfoAzSync } from '#documents/exchange/information.ts';
import { idO_apriDocInCorso } from '#documents/open.ts';
import { documentRecord } from '#documents/storage/record.ts';
import { logInTo } from '../../../test/log-in.ts';
import { idSMaga_checkDISAN, idSMaga_checkDISTM } from './gates.ts';

beforeEach(async () => {
  await logInTo(db, 2);
});

const set = async (settings: Parameters<typeof replaceSettings>[1]): Promise<void> => {
  await replaceSettings(db, settings, 2);
  await refreshCompany(db);
};

/** Whether the check lets the work begin, if the user taps this button. Without a button no question is expected. */
async function outcome(check: Promise<boolean>, button?: 'mob.G_Syncro' | 'mob.G_Annulla'): Promise<boolean> {
  if (button) await page.getByRole('alertdialog').getByRole('button', { name: text(button) }).click();
  return check;
}

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

test('articles are added when the stock is not too old', async () => {
  expect(await outcome(idSMaga_checkDISTM(db))).toBe(true);
  await set({ DISTM: '60' });
  await db.run(sql`INSERT INTO articoli (id_articolo, id_az_mrv) VALUES ('1001', 2)`);
  await idOrd_updateDataSync(db, 2, '_MAGA', Date.now() - 61 * MINUTE);
  expect(await outcome(idSMaga_checkDISTM(db), 'mob.G_Annulla')).toBe(false);
  expect(await outcome(idSMaga_checkDISTM(db), 'mob.G_Syncro')).toBe(true);
  expect(await outcome(idSMaga_checkDISTM(db))).toBe(true);
  expect(await db.select(sql`SELECT DISTINCT id_articolo FROM magazzino`)).toEqual([{ id_articolo: '1001' }]);
});

test('a customer is opened when its data and all articles are of today; a contact person always', async () => {
  const person = (tipo: string, id: number) => ({ tipo, id_sogg: String(id), id_qel: id, id_az_mrv: 2 }) as Person;
  for (const area of ['_ARTI', '_LIST'] as const) await idOrd_updateDataSync(db, 2, area, Date.now());
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)))).toBe(true);
  await set({ DISAN: 'S' });
  expect(await outcome(idSMaga_checkDISAN(db, person('C', 104)))).toBe(true);
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)), 'mob.G_Syncro')).toBe(true);
  expect(await db.select(sql`SELECT id_sogg FROM anasog WHERE tipo = 'S'`)).toEqual([{ id_sogg: '104' }]);
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)))).toBe(true);
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 105)), 'mob.G_Annulla')).toBe(false);

  const yesterday = Date.now() - DAY;
  await idOrd_updateDataSync(db, 2, '_LIST', yesterday);
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)), 'mob.G_Annulla')).toBe(false);
  await idOrd_updateDataSync(db, 2, '_LIST', Date.now());
  lastGetInfoAzSync.value = yesterday;
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)), 'mob.G_Syncro')).toBe(true);
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)))).toBe(true);
  stored('DISAN_2', '').value = `104_S_${yesterday}`;
  expect(await outcome(idSMaga_checkDISAN(db, person('S', 104)), 'mob.G_Annulla')).toBe(false);
});

test.each([
  ['an order is opened as the synchronisation before has left it', 901], ['an order that the synchronisation has deleted is not opened', 99_999],
])('%s', async (_, id) => {
  const [onServer] = await listFromServer(db, 'res/mobile/RestMobile/getDocs', { aziende: '2', idadd: 'ic:901' }, 'redoc', listOf(documentRecord));
  const { id_sogg, cod_pag } = onServer!;
  await insert(db, 'anasog', [{ tipo: 'S', id_az_mrv: 2, id_sogg, rag_soc_1: 'Old name', attivo_sn: 'N' }]);
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 2, id_mrv: id, id_sogg, cod_doc: 'ORD', cod_pag: 'OLD', id_doc_erp: '', whenlog: 1 }]);
  await set({ DISAN: 'S' });
  const opening = idO_apriDocInCorso(db, { id: 5 }).then((header) => header!.cod_pag, (error: Error) => error.message);
  await page.getByRole('alertdialog').getByRole('button', { name: text('mob.G_Syncro') }).click();
  expect(await opening).toBe(id === 901 ? cod_pag : text('mob.Doc_DocNonRiconosciuto'));
});
