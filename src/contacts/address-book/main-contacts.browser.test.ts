/*
 * Drives the address book in a browser, with real data in the database: search, recent people, the
 * filter and the layout on tablets; the last tests ask only for the tiles of a subject. Before
 * each test the same thirteen people are stored for company 1 and the page is opened. The page is
 * redrawn some time after an action, so the rows are polled and not read once. Tests that enlarge
 * the viewport set it back at their end, as the others count on the size of a phone.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { dataFolder } from '#device/files.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { back, find, open } from '#ui/stack.ts';
import { button, show } from '../../../test/page.ts';
import { storePeople } from '../store.ts';
import type { SubjectData } from '../subject.ts';
import { tilesOf } from './parts/subject-tiles.ts';
import './screens/contact-filter.ts';
import './screens/main-contacts.ts';

/**
 * Modules and settings are replaced and not added to, so those of an earlier test do not linger.
 * Other fields of the company, such as environment, are kept.
 */
const use = (id: number, settings = {}, ...modules: readonly string[]): void => {
  company.value = { ...company.value, id, modules, settings: { MECFA: 'CF', ...settings } };
};

/** Twelve customers, "Shop 01" and so on, and Zoe, a contact person of the first. */
beforeEach(async () => {
  await storePeople(db, Array.from({ length: 12 }, (_, i) => ({ ti: 'S', tps: 'C', ids: String(i + 1), fn: `Shop ${String(i + 1).padStart(2, '0')}` })), 1);
  await storePeople(db, [{ ti: 'C', idc: 1, fn: 'Shopper', ln: 'Zoe', mis: '1' }], 1);
  use(1);
  show();
  // Not awaited, because open gives the answer of a screen, which comes when it is closed.
  void open('mainContacts');
});

const listed = (): string[] => [...find('contactlist')!.querySelectorAll('.row-title')].map(({ textContent }) => textContent.trim());
const search = (text: string): Promise<void> => page.getByRole('searchbox').fill(text);
/**
 * Waits for the heading, so that the person is really open before a test goes back.
 */
const choose = async (name: string): Promise<void> => {
  await button(name).click();
  await expect.element(page.getByRole('heading', { name })).toBeVisible();
};

test('the list shows the people that match what is typed, until another company is chosen', async () => {
  await expect.element(page.getByText(text('mob.Rub_SearchHint'))).toBeVisible();
  // Capitals do not matter. "Shop 01" has a 0 before its 1, so only the numbers from 10 on match.
  await search('shop 1');
  await expect.poll(listed).toEqual(['Shop 10', 'Shop 11', 'Shop 12']);
  use(2);
  await expect.element(page.getByText(text('mob.Rub_SearchHint'))).toBeVisible();
  await expect.element(page.getByRole('searchbox')).toHaveValue('');
});

test('the ten people that were opened last are listed, the latest first; on a phone the way back leads to the list', async () => {
  await button(text('mob.Rub_VisualizzaTutti')).click();
  for (let i = 1; i <= 12; i++) {
    await choose(`Shop ${String(i).padStart(2, '0')}`);
    await back();
  }
  // Opening a person again moves it to the front and does not list it twice. After 01 to 12 the
  // last ten are 12 down to 03; then 04 comes first, and 03 is still the tenth.
  await choose('Shop 04');
  await back();
  await button(text('mob.Doc_Recenti')).click();
  await expect.poll(listed).toEqual(['04', '12', '11', '10', '09', '08', '07', '06', '05', '03'].map((n) => `Shop ${n}`));
  // Only the database is changed here, and the open list has to follow. The gap is not filled with
  // 02, which had already dropped out, so nine are left.
  await db.run(sql`DELETE FROM anasog WHERE id_sogg = '12'`);
  await expect.poll(listed).toHaveLength(9);
});

test('the filter applies as soon as it is left', async () => {
  await search('shop');
  // The twelve customers and Zoe, whose other name, Shopper, also contains what was typed.
  await expect.poll(listed).toHaveLength(13);
  await button(text('mob.Plan_Filtro')).click();
  await button(text('mob.CD_Clienti')).click();
  // No search is started; going back is enough. Zoe then drops out, as she is a contact person and
  // no customer.
  await back();
  await expect.poll(listed).toHaveLength(12);
  // The name of the button ends with the number of conditions that are set.
  await page.getByRole('button', { name: `${text('mob.Plan_Filtro')} 1` }).click();
  await button(text('mob.CD_Cancella')).click();
  await page.getByText(text('mob.Ris_Ricerca'), { exact: true }).click();
  await expect.poll(listed).toHaveLength(13);
});

test('on a tablet the rows stay in their places when a person opens beside them', async () => {
  await page.viewport(1180, 820);
  await search('shop');
  const topOfList = (): number => find('contactlist')!.getBoundingClientRect().top;
  const before = topOfList();
  await button('Zoe Shopper, Shop 01').click();
  await expect.element(page.getByRole('heading', { name: 'Zoe Shopper' }).first()).toBeVisible();
  // The list must be measured only when the detail stands beside it; measured earlier, it would
  // have had no reason to move yet.
  await expect.poll(() => document.getElementById('idContactDetailTablet')!.checkVisibility()).toBe(true);
  expect(topOfList()).toBe(before);
  await page.viewport(390, 844);
});

test('on a low tablet, too, the filter stands below its button', async () => {
  await page.viewport(1024, 600);
  await button(text('mob.Plan_Filtro')).click();
  const { bottom } = document.getElementById('idfilter')!.getBoundingClientRect();
  // With 0 digits the two may differ by less than half a pixel, which leaves room for fractions in
  // the layout.
  await expect.poll(() => find('idFiltroRubr')?.getBoundingClientRect().top).toBeCloseTo(bottom, 0);
  await page.viewport(390, 844);
});

test('customers are found by their classes; a class whose description is missing is reported', async () => {
  await replaceSettings(db, { clssog_erp: 'ZONE,STAFF,SINCE' }, 1);
  for (const [cclssog, tipossog] of [['ZONE', 'V'], ['STAFF', 'N'], ['SINCE', 'D']]) {
    await idOrdWriteJSON('Rubrica/Classif', `1_${cclssog}`, { clssog: { cclssog, tipossog, dessog: cclssog } });
  }
  // Customers 4 and 5 are in the South, with a staff of 12 and 40. South and a staff from 20 leave
  // only customer 5.
  await db.runMany(`INSERT INTO attributi (id_az_mrv, area, id_oggetto, cod_cls, codice, descrizione, descrizione_n) VALUES (1, 'sog', ?, ?, ?, ?, ?)`, [
    ['3', 'ZONE', 'N', 'North', null], ['4', 'ZONE', 'S', 'South', null], ['5', 'ZONE', 'S', 'South', null],
    ['4', 'STAFF', null, null, 12], ['5', 'STAFF', null, null, 40],
  ]);
  await button(text('mob.Plan_Filtro')).click();
  await button('ZONE').click();
  await page.getByRole('option', { name: 'S - South' }).click();
  await button(`STAFF - ${text('mob.G_Da')}`).click();
  // Types 20 on the number pad and confirms it.
  for (const key of ['2', '0', 'OK']) await button(key).click();
  await expect.element(button(`SINCE - ${text('mob.G_Da')}`)).toBeVisible();
  await page.getByText(text('mob.Ris_Ricerca'), { exact: true }).click();
  await expect.poll(listed).toEqual(['Shop 05']);

  // The definitions are read again when the filter is opened, so the missing file shows up at the
  // next opening.
  await dataFolder.remove('Rubrica/Classif/1_SINCE.json');
  await page.getByRole('button', { name: text('mob.Plan_Filtro') }).click();
  await expect.element(page.getByText('NOT_FOUND_ERR')).toBeVisible();
});

test.each<[string, Partial<SubjectData>, string]>([
  ['a customer', { tipo: 'S', tp_sog: 'C' }, 'scheda scadenze incassi budget grafici girovisite sincronizza'],
  ['a supplier', { tipo: 'S', tp_sog: 'F' }, 'scheda scadenze budget grafici sincronizza'],
  ['a prospect', { tipo: 'P', id_qel: 900 }, 'scheda sincronizza'],
  ['a prospect that only the device knows', { tipo: 'P', id_qel: -1 }, 'scheda'],
  ['a contact person', { tipo: 'C', id_qel: 1 }, 'scheda'],
])('the tiles of %s', (_, subject, expected) => {
  // Switches on what the tiles of this subsystem ask for, so that a tile missing from the result
  // is missing because of the subject.
  use(1, { GINCA: 'S', INST: 'PELSO' }, '_SURF', '_GRAF', '_GIRI');
  company.value = { ...company.value, environment: 'ERP' };
  const own = ['scheda', 'scadenze', 'incassi', 'budget', 'grafici', 'girovisite', 'sincronizza']; // other subsystems add theirs
  expect(tilesOf(subject as SubjectData).map(([code]) => code).filter((code) => own.includes(code)).join(' ')).toBe(expected);
});
