import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { getAppVersion } from '#device/identity.ts';
import { idS_getDitteUtente } from './configuration/download.ts';
import { toldEnough, versionNotice } from './newer-app.ts';
import { accessToken } from './server/tokens.ts';

const [own, newer] = [getAppVersion(), getAppVersion() + 1].map(String) as [string, string];

/** Asks a server that offers the given version. Returns whether the user was told, whether the work went on, and what was stored. */
async function ask(offered: string, answer: 'mob.G_Continuare' | 'mob.G_NonMostrare' | 'mob.G_Interrompere' = 'mob.G_Continuare') {
  accessToken.value = 'good';
  const fetched = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ aziende: [{ idaz: 1, appver: offered }] }));
  const outcome = idS_getDitteUtente(db, 'appver').then(() => 'goes on', () => 'stops');
  const told = await Promise.race([outcome.then(() => false), vi.waitUntil(() => document.querySelector('ion-alert'), 10_000).then(() => true, () => false)]);
  if (told) await page.getByText(text(answer)).click();
  fetched.mockRestore();
  return [told, await outcome, versionNotice.value];
}

test.each([
  ['a newer app', newer, '', '', [true, 'goes on', 'V']],
  ['a newer app that the user knows of', newer, 'V', '', [true, 'goes on', 'V']],
  ['a newer app that the user does not want to hear of again', newer, 'N', '', [false, 'goes on', 'N']],
  ['a newer app after this one was up to date', newer, 'A', '', [true, 'goes on', 'V']],
  ['a newer app within a full synchronisation', newer, 'A', 'S', [false, 'goes on', '']],
  ['this app', own, 'V', '', [false, 'goes on', 'A']],
  ['no app', '', 'N', '', [false, 'goes on', 'A']],
  ['nonsense', 'new', 'V', '', [false, 'goes on', 'V']],
] as const)('the server offers %s', async (_, offered, notice, enough, expected) => {
  versionNotice.value = notice;
  toldEnough.value = enough;
  expect(await ask(offered)).toEqual(expected);
});

test('the user can stop to update the app, or choose not to be told again', async () => {
  expect(await ask(newer, 'mob.G_Interrompere')).toEqual([true, 'stops', 'V']);
  expect(await ask(newer, 'mob.G_NonMostrare')).toEqual([true, 'goes on', 'N']);
});
