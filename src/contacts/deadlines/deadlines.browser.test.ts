import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import type { ScadenzeRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../../test/log-in.ts';
import { syncListedDeadlines } from '../address-book/sync-deadlines.ts';
import { idRubr_caricaInStoreContactList } from '../listed.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import './screens/deadlines.ts';

/** The day so many days ago. */
const ago = (days: number): string => dateText(Date.now() - days * 86_400_000);

/** Opens the deadlines of a customer that has these. */
async function show(...rows: readonly Partial<ScadenzeRow>[]): Promise<void> {
  company.value = { ...company.value, id: 1 };
  await db.run(sql`INSERT INTO anasog (tipo, id_az_mrv, id_sogg, rag_soc_1, rag_soc_ric) VALUES ('S', 1, '104', 'Bianchi', 'BIANCHI')`);
  for (const row of rows) {
    const all = { id_az_mrv: 1, id_sogg: '104', tt: 'N', ord: 4, msg: 'a', iss: '70,00', imr: '70,00', dts: ago(0), codp: 'RB', ...row };
    await db.runMany(`INSERT INTO scadenze (${Object.keys(all).join()}) VALUES (${Object.keys(all).map(() => '?').join()})`, [Object.values(all)]);
  }
  void open('idDeadLinesDetail', (await idRubr_getAnagrafica(db, 'S', '104', 1))[0]!);
  await expect.poll(() => find('idDeadLines')?.querySelector('.row')).toBeTruthy();
}

/** The texts of these parts of each row. */
const seen = (...parts: readonly string[]) => [...find('idDeadLines')!.querySelectorAll('.row')].map((row) =>
  parts.map((part) => row.querySelector(part)?.textContent.trim() ?? ''));

test('an overdue payment is red and says how many days it is late', async () => {
  await show(
    { dts: ago(10), iss: '1.000,00', imr: '612,00', soll: '2' }, { dts: ago(1), div: 'USD' },
    { dts: ago(-1), gr: '1' }, { dts: ago(-9), gr: '1' }, { dts: ago(9), imr: '0,00' },
  );
  expect(seen('.amount', '.badge.bad', '.badge.plain')).toEqual([
    ['612,00€', `2 ${text('mob.DL_Reminders')}, 10 ${text('mob.DL_Days')}`, ''],
    ['70,00USD', `1 ${text('mob.DL_Day')}`, ''],
    ['70,00€', '', ''],
    ['70,00€', '', `-8 ${text('mob.DL_Days')}`],
    ['70,00€', '', ''],
  ]);
  expect(seen('.row-text')[0]![0]).toContain('(1.000,00 €)');
});

test('the sums come first, with a line for each currency; a deadline that the user may not see shows nothing', async () => {
  await replaceSettings(db, { PECSC: 'CONT' }, 1);
  await show(
    { tt: 'ST', ord: 2, imr: '12,00' }, { tt: 'ST', ord: 2, imr: '5,00', div: 'USD' }, { tt: 'DS', ord: 3, msg: 'n' }, { pag: 'CONT' }, { pag: 'RB', msg: 'n' },
  );
  const sums = [...document.querySelectorAll('.value')].map(({ textContent }) => textContent.replace(/\s+/g, ''));
  expect(sums).toEqual([`${text('mob.DL_Scaduto')}12,00€5,00USD`]);
  expect(seen('.row-text').map(([row]) => row!.replace(/\s+/g, ' '))).toEqual([
    text('mob.DL_NotAuthorized'), expect.stringContaining(`(${text('mob.DL_ScadenzaNonBloccante')})`), text('mob.DL_NotAuthorized'),
  ]);
});

test('deadlines that were never downloaded are not taken for none: a tap fetches them', async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1 };
  await db.run(sql`INSERT INTO anasog (tipo, id_az_mrv, id_sogg, id_qel, rag_soc_1) VALUES ('S', 1, '105', 0, 'Bianchi')`);
  void open('idDeadLinesDetail', (await idRubr_getAnagrafica(db, 'S', '105', 1))[0]!);
  await expect.element(page.getByText(text('mob.G_SincMai'))).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_SyncScadenze') }).click();
  await expect.poll(() => seen('.amount').length).toBeGreaterThan(0);
  await db.run(sql`DELETE FROM scadenze`);
  await expect.element(page.getByText(text('mob.G_NoData'))).toBeVisible();
});

test('the deadlines of all listed customers are fetched when the user agrees', async () => {
  company.value = { ...company.value, id: 1 };
  await logIn(db);
  await db.run(sql`
    INSERT INTO anasog (tipo, id_az_mrv, id_sogg, id_qel, rag_soc_1) VALUES ('S', 1, '105', 0, 'Bianchi'), ('S', 1, '115', 0, 'Neri'), ('P', 1, NULL, 7, 'Verdi')`);
  idRubr_caricaInStoreContactList(db, [...await idRubr_getAnagrafica(db, 'S', '', 1), ...await idRubr_getAnagrafica(db, 'P', '', 1)]);
  for (const answer of ['mob.G_No', 'mob.G_Yes'] as const) {
    const done = syncListedDeadlines(db);
    await expect.element(page.getByText(`${text('mob.G_SogSelezionati')} : 2`)).toBeVisible();
    await page.getByRole('button', { name: text(answer) }).click();
    await done;
    const fetched = await db.select<{ id_sogg: string }>(sql`SELECT DISTINCT id_sogg FROM scadenze ORDER BY id_sogg`);
    expect(fetched.map(({ id_sogg }) => id_sogg)).toEqual(answer === 'mob.G_Yes' ? ['105', '115'] : []);
  }
});
