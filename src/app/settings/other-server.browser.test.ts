import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { idL_getDitte } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { accessToken } from '#core/server/tokens.ts';
import { idExt_getValoreCfgPropByCodice, replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { documentsFolder } from '#device/files.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import '../app.css';
import { updateLogin } from './account.ts';
import { isSameServer, returnToServer } from './other-server.ts';

test.each([
  ['http://a.example/', 'https://A.example/', true],
  ['http://a.example/merovan/', 'http://a.example/', false],
  ['http://a.example/', 'http://b.example/', false],
  ['http://a.example:8080/', 'http://a.example/', false],
])('%s and %s are the same server: %s', (one, other, same) => { expect(isSameServer(one, other)).toBe(same); });

test("another server gets no data of the first one, and the change needs the user's consent and a company there", async () => {
  await logIn(db);
  await idS_getDitteUtente(db);
  await replaceSettings(db, { scad_auto: 'S' });
  await insert(db, 'anasog', [{ tipo: 'P', rag_soc_1: 'Unsent', modificato: 1, id_az_mrv: 1 }, { tipo: 'S', rag_soc_1: 'Known', id_az_mrv: 1 }]);
  const state = async () => [
    address.value, (await idL_getDitte(db)).length, (await db.select(sql`SELECT id FROM anasog`)).length, await idExt_getValoreCfgPropByCodice(db, 'scad_auto'),
  ];
  const before = [...await state(), accessToken.value];
  await documentsFolder.write('Contratti_Firmati/12/contract.pdf', '');
  const answer = async (url: string, name: string) => {
    const updated = updateLogin(db, url, 'demo');
    await expect.element(page.getByText(`${text('mob.CD_Prosp')}: 1`)).toBeVisible();
    const [outcome] = await Promise.all([updated, page.getByRole('button', { name }).click()]);
    return outcome;
  };
  expect(await answer(serverAddress(['slow']), text('mob.G_Annulla'))).toBeUndefined();
  await expect(answer(serverAddress(['refused=getDitteUtente']), text('mob.Doc_Elimina'))).rejects.toThrow('GETDU - 2');
  expect([...await state(), accessToken.value]).toEqual(before);

  expect(await answer(serverAddress(['slow']), text('mob.Doc_Elimina'))).toBe('other');
  expect(await state()).toEqual([serverAddress(['slow']), 3, 0, 'S']);
  expect(await documentsFolder.list('Contratti_Firmati')).toEqual([]); // they are set aside
});

test('an app that was killed while the user tried another server belongs to the first one', async () => {
  await logIn(db);
  const login = async () => [address.value, accessToken.value, await idExt_getValoreCfgPropByCodice(db, 'url')];
  const before = await login();
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => (url.includes('getDitteUtente') ? new Promise(() => {}) : fetch(url, init)));
  void updateLogin(db, serverAddress(['slow']), 'demo');
  await page.getByRole('button', { name: text('mob.Doc_Elimina') }).click();
  await expect.poll(login).not.toContain(serverAddress());
  await returnToServer(db); // as at every start
  expect(await login()).toEqual(before);
});
