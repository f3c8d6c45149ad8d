import { beforeEach, expect, test, vi } from 'vitest';
import { text } from '#base/texts.ts';
import type { Database } from '#database/database.ts';
import { memoryDatabase } from '#database/memory.ts';
import { tell } from '#ui/dialogs.ts';
import type { Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { idL_getDitte } from '../company/company.ts';
import type { Section } from '../setting-codes.ts';
import { idS_getDitteUtente } from './download.ts';

let db: Database;
beforeEach(async () => { db = await memoryDatabase(); });

test('the download brings every company with its settings', async () => {
  await logIn(db);
  expect((await idS_getDitteUtente(db)).map(({ idaz }) => idaz)).toEqual([1, 2, 3]);
  expect((await idL_getDitte(db)).map(({ descr }) => descr)).toEqual(['Demo Srl', 'Demo Servizi Srl', 'Demo Vacanze Srl']);
});

test('if the server refuses one company, the user is told why, and goes on with the others', async () => {
  await logIn(db, 'refused-later=getDitteUtente');
  vi.mocked(tell).mockClear();
  for (const area of [undefined, 'appver', 'doc'] as const) expect((await idS_getDitteUtente(db, area)).map(({ idaz }) => idaz)).toEqual([1, 3]);
  expect((await idL_getDitte(db)).map(({ id_az_mrv }) => id_az_mrv)).toEqual([1, 3]);
  expect(vi.mocked(tell).mock.calls).toEqual([['Record rifiutato']]); // and not again before each area
});

test.each<[Switch, string, number]>([
  ['refused', `${text('mob.G_ImpCaricareDatiRiprovare')}<br> Richiesta rifiutata (GETDU - 2)`, 0],
  ['cut-off', `${text('mob.G_ImpossibileCaricareDati')} ( GETDU - 0 - ${text('mob.G_ErroreSconosciuto')} )`, 0],
])('an answer that is %s fails', async (on, message, stored) => {
  await logIn(db, `${on}=getDitteUtente` as Switch);
  await expect(idS_getDitteUtente(db)).rejects.toThrow(message);
  expect(await idL_getDitte(db)).toHaveLength(stored);
});

test.each<[object[], Section | undefined, string]>([
  [[], undefined, text('mob.G_NoCompanies')],
  [[{ idaz: 1, decrizione: 'Without a code' }], undefined, text('mob.G_NoCompanies')],
  [[], 'sog', `${text('mob.G_ImpCaricareDatiRiprovare')}<br> (GETDU - 1)`],
])('a list without a usable company fails: %j, section %s', async (aziende, section, message) => {
  await logIn(db);
  vi.stubGlobal('fetch', async () => Response.json({ aziende }));
  await expect(idS_getDitteUtente(db, section)).rejects.toThrow(message);
});
