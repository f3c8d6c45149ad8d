import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text, type TextKey } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { getJsonLastSyncroDate, idOrd_updateDataSync } from '#core/last-sync.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { importaAgenti } from '#database/flags.ts';
import { open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logIn } from '../../test/log-in.ts';
import './screens/last-times.ts';
import './screens/synchronisation.ts';

beforeEach(async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  void open('SyncGeneralePanel');
});

const button = (name: TextKey) => page.getByRole('button', { name: text(name), exact: true });
const times = (): string => Object.keys(getJsonLastSyncroDate()).sort().join(' ');

test('an area is synchronised for the companies that are ticked', async () => {
  await page.getByText('Demo Srl', { exact: true }).click();
  await button('mob.G_Rubrica').click();
  await page.getByText(text('mob.G_SyncRubrTerminata')).click();
  expect(times()).toBe('2|_RUBR 3|_RUBR');
  for (const company of ['Demo Servizi Srl', 'Demo Vacanze Srl']) await page.getByText(company, { exact: true }).click();
  await expect.element(button('mob.G_SyncAll')).toBeDisabled();
});

test('when the server refuses the list of cases, the user is told, and everything else is synchronised', async () => {
  address.value = serverAddress(['refused=getPratiche']);
  for (const company of ['Demo Srl', 'Demo Vacanze Srl']) await page.getByText(company, { exact: true }).click();
  await button('mob.G_SyncAll').click();
  await expect.poll(times).toMatch(/2._DOCU.*2._QUES/);
  expect(times()).not.toContain('_PRCR');
  await page.getByText('Richiesta rifiutata').click();
  await button('mob.G_Ok').click();
});

test('an area whose last time is deleted will be downloaded anew, for this company alone', async () => {
  importaAgenti.value = ['1', '2'];
  for (const company of [1, 2]) await idOrd_updateDataSync(db, company, '_RUBR', Date.now());
  await page.getByRole('button', { name: `${text('mob.G_UltimaSync')}: Demo Srl` }).click();
  await page.getByRole('button', { name: `${text('mob.CD_Cancella')}: ${text('mob.G_Rubrica')}` }).click();
  await button('mob.G_Yes').click();
  await expect.poll(times).toBe('2|_RUBR');
  expect(importaAgenti.value).toEqual(['2']);
  await expect.element(page.getByText(text('mob.G_Adesso'))).not.toBeInTheDocument();
});
