import { unzipSync } from 'fflate';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { cacheFolder, downloadFolder } from '#device/files.ts';
import { act } from '#ui/act.ts';
import { deviceNumber, refreshToken } from './server/tokens.ts';
import { replaceSettings } from './settings.ts';
import { idDev_inviaReportApp, serviceCode } from './support-report.ts';

const unpacked = async (archive: string, name: string): Promise<string> =>
  new TextDecoder('latin1').decode(unzipSync(await downloadFolder.read(archive))[name]);

async function report(code: string, of = db): Promise<void> {
  void act(() => idDev_inviaReportApp(of));
  await page.getByRole('textbox').fill(code);
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
}

test('the report contains the data of the app, but no credentials', async () => {
  await replaceSettings(db, { user: 'anna', accessToken: 'secret-1', KYGEO: 'secret-2' });
  await db.run(sql`INSERT INTO codici (codice) VALUES ('secret-3')`);
  refreshToken.value = 'secret-4';
  deviceNumber.value = '117';
  await report(serviceCode(new Date()));
  await page.getByText(text('mob.G_FileInDownload')).click();

  const database = await unpacked('anagrafica.db.zip', 'anagrafica.db');
  const kept = await unpacked('localstorage.zip', 'localstorage.json');
  expect(database).toContain('anna');
  expect(JSON.parse(kept)).toMatchObject({ idMobDevice: '"117"' });
  expect(database + kept).not.toMatch(/secret-/);
  expect(await cacheFolder.list('tmp')).toEqual([]);
});

test('a database that could not be upgraded is reported as it is', async () => {
  const old = await memoryDatabase(153);
  await replaceSettings(old, { user: 'berta' });
  await report(serviceCode(new Date()).toUpperCase(), old);
  await page.getByText(text('mob.G_FileInDownload')).click();
  expect(await unpacked('anagrafica.db.zip', 'anagrafica.db')).toContain('berta');
});

test('without the code of the day no report is written', async () => {
  await report('zz99');
  await expect.element(page.getByText(text('mob.G_ErroreAlgoritmo'))).toBeVisible();
});
