import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { refreshCompany } from '#core/company/company.ts';
import { idO_updateDataPuntuale, idOrd_updateDataSync } from '#core/last-sync.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idO_ControllaScad, idO_verificaScaduto } from './credit.ts';

const day = (offset: number): string => new Date(Date.now() + offset * 86_400_000).toLocaleDateString('en-GB');
const synchronised = (whenlog: number | null = 5): Promise<void> => idO_updateDataPuntuale(db, { area: '_SURF', tp_object: 'SOG_S', id_object: '104', id_ditta: 1, whenlog });
const set = async (settings: Parameters<typeof replaceSettings>[1]): Promise<void> => {
  await replaceSettings(db, settings, 1);
  await refreshCompany(db);
};

/** The outcome of a check for customer 104, if the user taps this button. Without a button no message is expected. */
async function check({ inDispute = false, isNew = true, button }: { inDispute?: boolean; isNew?: boolean; button?: string } = {}) {
  const outcome = idO_ControllaScad(db, { subject: { tipo: 'S', id: '104' }, inDispute, isNew, show: true }).catch((error: Error) => error.message);
  if (button) await page.getByRole('alertdialog').getByRole('button', { name: button }).click();
  return outcome;
}

beforeEach(async () => {
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'P', azdef: 'S' }]);
  await insert(db, 'scadenze', [[-40, '1.120,00', 'RB'], [-10, '30,00', 'BB'], [9, '5,00', 'BB']].map(([days, imr, pag]) => (
    { id_az_mrv: 1, id_sogg: '104', tt: 'N', dts: day(Number(days)), imr: String(imr), pag: String(pag) })));
  await set({ GGBLO: '30' });
});

test('a customer with late payments can get a document, and the user is told', async () => {
  expect(await check()).toBe(text('mob.Doc_ScadNoSyncBloccato')); // nobody knows what it has to pay
  expect(await check({ isNew: false })).toMatchObject({ esposizione: 0, scadDtSync: 0 });
  await synchronised();
  expect(await check({ button: text('mob.G_Ok') })).toMatchObject({ GGBLO: '30', esposizione: 1155, scaduto: 1120, giorniAlBlocco: -1, scadDtSync: 5 });
  await set({ PECSC: 'XX, RB' }); // these may be late
  expect(await check({ button: text('mob.G_Ok') })).toMatchObject({ esposizione: 1155, scaduto: 30, giorniAlBlocco: 20 });
});

test('a customer that came after the last download of its company can get a document', async () => {
  await db.run(sql`DELETE FROM scadenze`);
  await idOrd_updateDataSync(db, 1, '_SURF', 7);
  await synchronised(null);
  expect(await check()).toMatchObject({ esposizione: 0, scadDtSync: 7 });
});

test('some payment terms never block a customer', async () => {
  await synchronised();
  const stateWith = async (cod_pagamento: string, PASSS: string) => {
    await db.run(sql`DELETE FROM info_com`);
    await insert(db, 'info_com', [{ id_sogg: 104, id_ditta: 1, cod_pagamento }]);
    await set({ PASSS });
    return idO_verificaScaduto(db, '104');
  };
  expect(await stateWith('RB30 ', 'AA, RB30')).toMatchObject({ state: 'free', late: 1120, days: 0 });
  expect(await stateWith('  ', '')).toMatchObject({ state: 'blocked' });
});

test('a customer in dispute gets a document if the company or the user allows it', async () => {
  await set({ GGBLO: '', CKCON: 'N' });
  expect(await check({ inDispute: true })).toMatchObject({ CKCON: 'N' });
  await set({ CKCON: 'V' });
  expect(await check({ inDispute: true, button: text('mob.G_Yes') })).toMatchObject({ CKCON: 'V' });
  expect(await check({ inDispute: true, button: text('mob.G_No') })).toBeUndefined();
  await set({ CKCON: 'B' });
  expect(await check({ inDispute: true })).toBe(text('mob.Doc_InsBloccato4Contenzioso'));
  expect(await check({ inDispute: true, isNew: false })).toMatchObject({ CKCON: 'B' });
});
