import { afterEach, expect, test, vi } from 'vitest';
import { company } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { isMasked } from '#ui/mask.ts';
import { find } from '#ui/stack.ts';
import { logIn } from '../../../test/log-in.ts';
import '../desktop/screens/desktop.ts';
import '../screens/login.ts';
import { idA_startApp } from './start.ts';

afterEach(() => { vi.useRealTimers(); });

test('after an update the user waits until the companies are downloaded, because the current one may change', async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await db.run(sql`UPDATE aziende SET id_az_mrv = 7, descr = 'Former Srl' WHERE azdef = 'S'`); // the server has no such company
  await replaceSettings(db, { AUTH: 'S' });
  const { fetch: answer } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (url.includes('getDitteUtente')) await new Promise((resolve) => { setTimeout(resolve, 500); });
    return answer(url, init);
  });
  const started = idA_startApp(db, true);
  await expect.poll(() => document.getElementById('idTitleAziende')?.textContent).toBe('Former Srl');
  expect(isMasked()).toBe(true);
  await started;
  expect([company.value.id, isMasked()]).toEqual([1, false]);
});

test('the app starts even if the server never answers', async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await replaceSettings(db, { AUTH: 'S' });
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const started = idA_startApp(db, true);
  await expect.poll(isMasked).toBe(true);
  vi.advanceTimersByTime(10_000);
  await started;
  expect(isMasked()).toBe(false);
});

test('whoever has no user logs in, even if an older app has marked him as logged in; files that the database still names stay', async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await replaceSettings(db, { AUTH: 'S', user: null });
  await db.run(sql`DELETE FROM aziende`);
  await dataFolder.write('Ordini/Note/1.json', '[]');
  await idA_startApp(db, false);
  await expect.poll(() => find('loginPanel')).toBeDefined();
  expect(await dataFolder.list('Ordini/Note')).toHaveLength(1);
});
