import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { connection } from '#device/network.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { replaceSettings } from '../settings.ts';
import { idLogin_eseguiLogin } from './login.ts';
import { idExt_OpenBudget, idExt_OpenGraficiSogg, openComTComR } from './pages.ts';
import { accessToken } from './tokens.ts';

let db: Database;
const open = vi.fn<(url: string) => void>();
beforeEach(async () => {
  db = await memoryDatabase();
  vi.stubGlobal('open', open.mockClear());
});
const opened = () => new URL(open.mock.lastCall![0]);

test('a page opens for the logged-in user, with a token that has just been renewed', async () => {
  await logIn(db, 'expired');
  const expired = accessToken.value;
  await idExt_OpenBudget(db, 'A&B=1');
  expect(accessToken.value).not.toBe(expired);
  expect([...opened().searchParams]).toEqual([['accessToken', accessToken.value], ['navigator', 'Mobile'], ['extId', 'appBudg'], ['idSoggetto', 'A&B=1']]);
  expect(await (await fetch(opened().href)).text()).toContain('A&#38;B=1');
  await idExt_OpenBudget(db);
  expect(opened().searchParams.has('idSoggetto')).toBe(false);
});

test.each([
  ['29694', ['login', 'password']],
  ['29695', ['token']],
])('an older server with version %s gets %s', async (version, names) => {
  await idLogin_eseguiLogin(db, serverAddress(['missing=loginApp']), 'demo', 'demo');
  await replaceSettings(db, { versione_svn: version });
  await idExt_OpenGraficiSogg(db, 5, 'C');
  expect([...opened().searchParams.keys()]).toEqual([...names, 'navigator', 'extId', 'idSoggettoApp', 'idDeskTipo']);
  expect((await fetch(opened().href)).status).toBe(200);
});

test('nothing opens without a row, without a network, or if the server refuses the user', async () => {
  await logIn(db, 'refused=getNewAccessAndRefreshToken');
  await openComTComR(db, 5);
  accessToken.value = 'expired';
  await expect(idExt_OpenBudget(db)).rejects.toThrow(text('mob.G_PasswordAgain'));
  connection.value = 'none';
  await expect(idExt_OpenBudget(db)).rejects.toThrow(text('mob.G_NoConnAlert'));
  expect(open).not.toHaveBeenCalled();
});
