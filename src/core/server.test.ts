import { beforeEach, expect, test, vi } from 'vitest';
import { step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { sql } from '#database/sql.ts';
import { login } from '../../backoffice/tokens.ts';
import { address } from './request.ts';
import { WS_GET, WS_POST } from './server.ts';
import { accessToken, refreshToken } from './tokens.ts';

let db: Database;
beforeEach(async () => {
  db = await memoryDatabase();
  address.value = 'http://localhost/server/';
  ({ accessToken: accessToken.value, refreshToken: refreshToken.value } = login());
  await db.run(sql`INSERT INTO cfg_prop (codice, valore, ambiente) VALUES ('accessToken', 'old', 'P'), ('refreshToken', 'old', 'P')`);
});
const companies = () => WS_GET<{ decrizione: string }>(db, 'res/mobile/RestMobile/getDitteUtente', {}, 'aziende');

test('several calls that meet an expired token are repeated after one refresh', async () => {
  accessToken.value = 'expired';
  const fetched = vi.spyOn(globalThis, 'fetch');
  const change = WS_POST(db, 'res/mobile/UtilityApp/changePwd', { newPwd: 'a&b=+' }, 'res');
  const [first, second] = await Promise.all([companies(), companies()]);
  expect([first[0]!.decrizione, second[0]!.decrizione, await change]).toEqual(['Demo Srl', 'Demo Srl', { infoPwd: 'S' }]);
  expect(fetched.mock.calls.filter(([path]) => (path as string).includes('Refresh'))).toHaveLength(1);
  expect(await db.select(sql`SELECT valore FROM cfg_prop WHERE codice LIKE '%Token' ORDER BY codice`))
    .toEqual([{ valore: accessToken.value }, { valore: refreshToken.value }]);
});

test.each([
  ['a reply that is cut off', 'http://localhost/server/cut-off/', { message: text('mob.G_ErroreSconosciuto'), status: 0 }],
  ['an older server', 'http://localhost/server/old/', { message: text('mob.Doc_FunzioneNonDisponibileSuMrv'), status: 404 }],
])('%s fails', async (_, url, failure) => {
  address.value = url;
  await expect(companies()).rejects.toMatchObject(failure);
});

test('the user is told which step failed', async () => {
  address.value = 'http://localhost/server/cut-off/';
  await expect(step('RUBR 3', companies())).rejects.toThrow(`${text('mob.G_ImpossibileCaricareDati')} ( RUBR 3 - ${text('mob.G_ErroreSconosciuto')} )`);
});

test('a refused refresh', async () => {
  accessToken.value = refreshToken.value = 'expired';
  await expect(companies()).rejects.toMatchObject({ message: 'INVALID_CREDENTIALS', status: 0 });
  expect(refreshToken.value).toBe('expired');
});
