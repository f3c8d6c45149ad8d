import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { idArt_syncArticoli } from '#articles/download/articles.ts';
import { syncPriceLists } from '#articles/prices/download.ts';
import { notePricesChange } from '#articles/prices/missing.ts';
import { text, type TextKey } from '#base/texts.ts';
import '#cases/detail/screens/case-detail.ts';
import { downloadCases } from '#cases/download/run.ts';
import { idPra_getCfgPraticheManut } from '#cases/settings.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { idO_getInfoAz } from '#documents/exchange/information.ts';
import '#documents/last-sales/screens/last-sales.ts';
import { find, open } from '#ui/stack.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logInTo } from '../../test/log-in.ts';
import { button, show } from '../../test/page.ts';
import './billing/screens/billing-rows.ts';
import './billing/screens/document-form.ts';
import type { WorkRow } from './work/rules/work-row.ts';
import './work/screens/part-search.ts';
import './work/screens/serials.ts';
import './work/screens/work-row-editor.ts';
import './work/screens/work-rows.ts';

beforeEach(async () => {
  await logInTo(db, 1);
  await downloadCases(db, 1, { subjects: false });
  show();
});

async function openInstallation(): Promise<void> {
  void open('AvanzaPratica', { id: 100_001, company: 1 });
  await expect.element(page.getByText(text('mob.G_Online'))).toBeVisible();
  await expect.element(page.getByText('Encoder')).toBeVisible();
}

const type = async (keys: string): Promise<void> => {
  for (const key of keys) await page.elementLocator(find('numpad2')!).getByRole('button', { name: key, exact: true }).click();
  await page.elementLocator(find('numpad2')!).getByRole('button', { name: 'OK' }).click();
};

/** Opens the work on the motor. */
async function openWork(): Promise<void> {
  await page.elementLocator(document.querySelectorAll('.tree')[2]!).getByRole('button', { name: text('mob.G_Menu') }).click();
  await page.getByText(`${text('mob.Pra_Ricambi')} (2)`).click();
  await expect.element(page.getByText('Viti')).toBeVisible();
}

const search = async (wanted: string): Promise<void> => {
  await page.getByPlaceholder(text('mob.Pra_CodDescArtPlaceholder')).fill(wanted);
  await button(text('mob.Ris_Ricerca')).click();
};

/** Chooses an entry in the menu of the only article. */
async function inMenu(entry: TextKey): Promise<void> {
  await button(text('mob.Doc_Modifica')).click();
  await page.getByRole('menuitem', { name: text(entry) }).click();
}

test('the parts that the case is about are shown with what leads to them, until the user wants all', async () => {
  await openInstallation();
  const parts = () => document.querySelectorAll('.tree').length;
  await expect.poll(parts).toBe(8);
  await button('Ascensore scala A').click();
  await expect.poll(parts).toBe(1);
  await button(text('mob.Imp_soloElementiSelezionati')).click();
  await expect.poll(parts).toBe(2);
  await button('Ascensore scala A').click();
  await expect.poll(parts).toBe(10);
  for (const tab of ['mob.Pra_Pratica', 'mob.Pra_Impianti'] as const) await button(text(tab)).click();
  await expect.poll(parts).toBe(10); // also after a look at another tab
});

test('a case can be billed although there is only work on it as a whole, such as travel', async () => {
  await idPra_getCfgPraticheManut(db, 1);
  await openInstallation();
  connection.value = 'none';
  await db.run(sql`UPDATE pratiche_art SET id_pratica_imp_r = NULL`);
  await button(text('mob.Pra_Impianti')).click();
  await expect.element(page.getByText(text('mob.Pra_SincImpPraOffline'))).toBeVisible();
  await expect.element(button(text('mob.Imp_craDoc'))).toBeVisible();
});

test('whoever adds work to a case while prices are missing is asked once, and not before', async () => {
  await idO_getInfoAz(db);
  await openInstallation();
  notePricesChange(1);
  await page.elementLocator(document.querySelectorAll('.tree')[2]!).getByRole('button', { name: text('mob.G_Menu') }).click();
  await page.getByText(`${text('mob.Pra_Ricambi')} (2)`).click();
  const add = button(text('mob.Pra_Ricambi'));
  const question = page.getByText(text('mob.Doc_MissingPrices'));
  await add.click();
  await expect.element(question).toBeVisible();
  await button(text('mob.G_No')).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(find('ricercaArticoliRicambiImpianto')).toBeUndefined();
  await add.click();
  await button(text('mob.G_Yes')).click();
  for (let i = 0; i < 2; i++) {
    await expect.poll(() => find('ricercaArticoliRicambiImpianto')).toBeDefined();
    find('ricercaArticoliRicambiImpianto')!.close();
    await expect.poll(() => find('ricercaArticoliRicambiImpianto')).toBeUndefined();
    await add.click();
  }
});

test('labour is reported without a connection; when there is one, the server checks the serial numbers of spare parts', async () => {
  await idS_getDitteUtente(db, 'art');
  await idArt_syncArticoli(db, 1);
  await syncPriceLists(db, 1);
  await idO_getInfoAz(db);
  await openInstallation();
  address.value = serverAddress(['missing']);
  connection.value = 'none';
  await openWork();
  await button(text('mob.Pra_Forfait')).click();
  await search('ORD-TEC');
  await inMenu('mob.Doc_UltimiPrezziVenditaSigla');
  await expect.poll(() => find('idUltimiPrezziVenditaPanel')).toBeDefined();
  find('idUltimiPrezziVenditaPanel')!.close();
  await inMenu('mob.Doc_Modifica');
  await button(text('mob.Pra_SalvaRicambio')).click();
  await expect.element(page.getByText(text('mob.Pra_alertValDurataNonValido'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await page.getByRole('button', { name: text('mob.Pra_Durata') }).click();
  await type('0130');
  await page.getByText(text('mob.Pra_InGaranziaRicambio')).click();
  await expect.element(page.elementLocator(document.querySelector('#totale .amount')!)).toHaveStyle('text-decoration-line: line-through');
  await button(text('mob.Pra_SalvaRicambio')).click();
  await expect.element(page.getByText(text('mob.Doc_Da_Inviare'))).toBeVisible();

  address.value = serverAddress();
  connection.value = 'wifi';
  await button(text('mob.Pra_Ricambi')).click();
  await search('TR1');
  await page.getByRole('button', { name: text('mob.Pra_Qta') }).first().click();
  await type('2,125');
  await button(text('mob.G_Ok')).click(); // there is none in stock
  for (const serial of ['unreadable', 'SN-2']) {
    await page.getByLabelText(`${text('mob.Pra_MatricolaSigla')} 2`).fill(serial);
    await button(text('mob.Doc_Salva')).click();
    if (serial === 'unreadable') await button(text('mob.G_Ok')).click();
  }
  await expect.poll(() => db.select(sql`SELECT tipo_rigo, qta, matricola FROM pratiche_art LEFT JOIN pratiche_art_matr USING (id_pratica_art_app) WHERE qta <> round(qta)`))
    .toEqual([{ tipo_rigo: 'F', qta: 1.5, matricola: null }, { tipo_rigo: 'R', qta: 2.125, matricola: '' }, { tipo_rigo: 'R', qta: 2.125, matricola: 'SN-2' }]);
});

test('serial numbers can be saved while the phone has a network, but the server does not answer', async () => {
  address.value = serverAddress(['lost=checkMatricole']);
  const serials = open('idmPanelMatr', { company: 1, row: { qta: 1, article: { id_articolo: '1001' } } as WorkRow });
  await page.getByLabelText(`${text('mob.Pra_MatricolaSigla')} 1`).fill('SN-1');
  await button(text('mob.Doc_Salva')).click();
  expect(await serials).toEqual(['SN-1']);
});
