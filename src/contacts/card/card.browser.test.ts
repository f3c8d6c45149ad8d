import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../../test/log-in.ts';
import { show } from '../../../test/page.ts';
import { idRubr_inizializzaCardDetail } from '../opened.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import './screens/card-detail.ts';

/** Opens the card of a customer that the server may know or not. */
async function openCard(id: string): Promise<void> {
  await logIn(db);
  company.value = { ...company.value, id: 1 };
  await db.run(sql`INSERT INTO anasog (tipo, id_az_mrv, id_sogg, rag_soc_1, rag_soc_ric, tel) VALUES ('S', 1, ${id}, 'Old name', 'OLD NAME', '0123 / 45-6')`);
  await idRubr_inizializzaCardDetail(db, (await idRubr_getAnagrafica(db, 'S', id, 1))[0]!);
  show();
  void open('idCardDetail');
  await expect.element(page.getByText('Old name')).toBeVisible();
}

async function synchronise(): Promise<void> {
  await page.getByLabelText(text('mob.G_Menu')).click();
  await page.getByRole('menuitem', { name: text('mob.G_Syncro') }).click();
}

test('the card shows what a synchronisation brings', async () => {
  await page.viewport(1180, 820);
  await openCard('104');
  expect(document.querySelector('a')!.getAttribute('href')).toBe('tel:0123456');
  await synchronise();
  await expect.element(page.getByText(text('mob.G_SyncTerminata'))).toBeVisible();
  expect(document.querySelector('#idCardComm')!.textContent).toContain(text('mob.CD_Pagam'));
  await expect.poll(() => document.querySelector('#idCardLastSyncLabel')!.textContent).toContain(text('mob.G_Adesso'));
  await page.viewport(390, 844);
});

test('the card of a customer that the server no longer has closes, unless there is an unsent document', async () => {
  await openCard('999999');
  await db.run(sql`INSERT INTO documenti (id_ditta, id_sogg, id_doc_erp) VALUES (1, '999999', '')`);
  await synchronise();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  expect(find('idCardDetail')).toBeTruthy();
  await db.run(sql`DELETE FROM documenti`);
  await synchronise();
  await expect.poll(() => find('idCardDetail')).toBeUndefined();
});
