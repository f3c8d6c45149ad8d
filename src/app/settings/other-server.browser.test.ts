import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { accessToken, deviceNumber } from '#core/server/tokens.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import '../app.css';
import { updateLogin } from './account.ts';

const moved = serverAddress(['bare']);
const tap = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();
const seen = (words: string) => expect.element(page.getByText(words)).toBeVisible();
const login = async () => [address.value, accessToken.value, deviceNumber.value, await idExt_getValoreCfgPropByCodice(db, 'url')];

beforeEach(async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await insert(db, 'anasog', [{ tipo: 'P', rag_soc_1: 'Unsent', modificato: 1, id_az_mrv: 1 }]);
});

test('when the server has a new address, the user keeps all data; a server that refuses, or a change of mind, leaves everything as it was', async () => {
  const before = await login();
  await expect(updateLogin(db, serverAddress(['refused=getDitteUtente']), 'demo')).rejects.toThrow('GETDU - 2');
  expect(await login()).toEqual(before);

  const undecided = updateLogin(db, moved, 'demo');
  await seen('Demo Srl, Demo Servizi Srl');
  expect(await login()).toEqual(before); // other work goes on with the server of before
  await tap(text('mob.G_Annulla'));
  expect([await undecided, await login()]).toEqual([false, before]);

  const updated = updateLogin(db, moved, 'demo');
  await tap(text('mob.G_SameServer'));
  expect(await updated).toBe(true);
  expect(await login()).toEqual([moved, expect.not.stringMatching(before[1]!), before[2], moved]);
  expect(await db.select(sql`SELECT rag_soc_1 FROM anasog`)).toEqual([{ rag_soc_1: 'Unsent' }]);
});

test('a copy of the server that does not know the device is probably another one, and the user reads what he would lose there', async () => {
  deviceNumber.value = '7';
  const updated = updateLogin(db, moved, 'demo');
  await seen(text('mob.G_DeviceUnknown'));
  await tap(text('mob.G_AnotherServer'));
  await seen(`${text('mob.CD_Prosp')}: 1`);
  await tap(text('mob.G_Annulla'));
  expect([await updated, deviceNumber.value, address.value]).toEqual([false, '7', serverAddress()]);
});

test('a server with other companies is another one', async () => {
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    const response = await fetch(url, init);
    return url.includes('getDitteUtente') ? new Response((await response.text()).replaceAll('"codDittaErp":"', '"codDittaErp":"X'), response) : response;
  });
  const updated = updateLogin(db, moved, 'demo');
  await seen(text('mob.G_OtherServer'));
  await tap(text('mob.G_Annulla'));
  expect([await updated, address.value]).toEqual([false, serverAddress()]);
});
