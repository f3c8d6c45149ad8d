import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { big, rounded } from '#base/amount.ts';
import { dateText, dayOf, daysAfter } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { deviceNumber } from '#core/server/tokens.ts';
import type { Settings } from '#core/setting-codes.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { DocumentType } from '#documents/configuration.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { attempt } from '#ui/act.ts';
import type { DateField } from '#ui/fields/date-field.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../test/log-in.ts';
import { button, keepBusy, show } from '../../test/page.ts';
import { newDocument } from './new-document.ts';
import { openDocument } from './open-document.ts';
import './screens/document-editor.ts';
import './screens/header-form.ts';

const today = dayOf(Date.now());
const type = { tp_vis: 'U', intesta_cli: 'S', tp_num: 'E', gumis: '1' } as const;
const types: Partial<DocumentType>[] = [
  { ...type, cod: 'ORD', des: 'Order', cod_num: 'N1' },
  { ...type, cod: 'SEA', des: 'Season order', cod_num: 'N2', vicos: 'S', dtclc: 3, dtnow: 'N' },
];

/** The only season is open for ten days. A customer pays in cash, and another one has no usual payment. */
beforeEach(async () => {
  use({});
  deviceNumber.value = '345';
  const season = { ide: 7, idi: '26', cdi: 'Year', tpi: 'E', sn: 'S', dini: 0, dfine: daysAfter(today, 99), dic: today, dfc: daysAfter(today, 10) };
  const payments = JSON.stringify([{ cdp: 'CASH', ddp: 'Cash', psm: '2;;' }, { cdp: 'BANK', ddp: 'Bank' }]);
  await writeReferenceFiles({ idaz: 1, cdd: JSON.stringify(types), vsgese: JSON.stringify([season]), cdpall: payments, cdpabi: payments, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: 'VAT' }]) });
  await insert(db, 'anasog', ['104', '105'].map((id_sogg) => ({ tipo: 'S', id_az_mrv: 1, id_sogg, tp_sog: 'C', rag_soc_1: 'Rossi', attivo_sn: 'S' })));
  await insert(db, 'info_com', [{ id_ditta: 1, id_sogg: 104, cod_pagamento: 'CASH', des_pagamento: 'Cash' }]);
  show();
});

const use = (settings: Settings): void => { company.value = { ...company.value, id: 1, code: '01', settings: { DTCON: 'S', ABPAG: 'N', '-DOCST': 'S', ...settings } }; };
const part = async (id: string) => {
  await expect.poll(() => document.querySelector(`#${id}`)).toBeTruthy();
  return page.elementLocator(document.querySelector(`#${id} button`) ?? document.querySelector(`#${id}`)!);
};
const tap = async (id: string) => (await part(id)).click();
const begin = async (name: string, id = '104') => {
  void attempt(() => newDocument(db, { subject: { tipo: 'S', id } }));
  await button(name).click();
};
const documents = () => db.select(sql`SELECT cod_doc, nr_doc_web, dt_cons, cod_pag, p_sco1 FROM documenti ORDER BY id_app`);
/** The document in the editor. */
const shown = (): DocumentHeader | undefined => find('idEditDoc')?.params.value;

test('on the first days of a year, the season of an order comes from the server', async () => {
  const last = { ide: 6, idi: '25', tpi: 'E', sn: 'S', dini: 0, dfine: daysAfter(today, -1) };
  await writeReferenceFiles({ idaz: 1, vsgese: JSON.stringify([last]) });
  await begin('ORD - Order');
  await expect.element(page.getByText(text('mob.Doc_NoCurrentSeason'))).toBeVisible(); // the server can't be asked yet
  await button(text('mob.G_Ok')).click();
  await logIn(db);
  await begin('ORD - Order');
  await expect.element(page.getBySelector('#idTestaDocEsestag')).toHaveTextContent(`Anno ${new Date().getFullYear()}`);
});

test('an order is begun, changed and deleted; the next one gets its number', async () => {
  await begin('ORD - Order');
  await tap('idEditDocSaveButton');
  await expect.poll(shown).toBeDefined();
  const order = { cod_doc: 'ORD', nr_doc_web: 1, dt_cons: today, cod_pag: 'CASH', p_sco1: null };
  expect(await documents()).toEqual([order]);
  expect(shown()).toMatchObject({ pag_sco1: 2, id_ese_stag: '7' });

  await insert(db, 'documenti_r', [{ id_testa_app: 1, id_iva: '1', qta: rounded(big(1)), unitario: rounded(big(100)) }]);
  await button(text('mob.Doc_ModTesta')).click();
  await tap('idTestaDocSco1');
  for (const key of ['5', '0', 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await tap('idNacondiTestaButton');
  await page.getByRole('alertdialog').getByRole('button', { name: text('mob.G_Annulla') }).click(); // the change is not lost by accident
  await tap('idEditDocSaveButton');
  await expect.element(page.getByText('59,78')).toBeVisible();
  expect(await documents()).toEqual([{ ...order, p_sco1: 50 }]);

  await button(text('mob.Doc_ModTesta')).click();
  await tap('idEliminaTestaButton');
  await page.getBySelector('ion-alert .alert-button').click();
  await expect.poll(() => find('idEditDoc')).toBeUndefined();
  expect(await documents()).toEqual([]);
  await begin('ORD - Order');
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toEqual([order]);
});

test('an order for a season needs a delivery date in its window', async () => {
  await begin('SEA - Season order');
  await tap('idEditDocSaveButton');
  await expect.element(page.getByText(text('mob.Doc_CampiMancantiAlert'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  expect(await documents()).toEqual([]);
  const field = document.querySelector<DateField>('date-field')!;
  field.value = daysAfter(today, 30);
  field.dispatchEvent(new Event('ionChange'));
  await expect.element(page.getByText(`(Max: ${dateText(daysAfter(today, 10))})`)).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toMatchObject([{ dt_cons: daysAfter(today, 10) }]);
});

test('an order for a season that is delivered in periods goes into the season of the chosen period, and stays there once it is stored', async () => {
  use({ GEDEC: 'S' });
  const season = { tpi: 'E', sn: 'S', dini: 0, dfine: daysAfter(today, 99) };
  const [summer, winter] = [{ ...season, ide: 7, idi: 'SUMMER', dic: daysAfter(today, 5), dfc: daysAfter(today, 10) }, { ...season, ide: 8, idi: 'WINTER', dic: daysAfter(today, 11), dfc: daysAfter(today, 50) }];
  await writeReferenceFiles({ idaz: 1, vsgese: JSON.stringify([summer, winter]) });
  await insert(db, 'documenti', [{ id_ditta: 1, id_sogg: '104', cod_doc: 'SEA', id_doc_erp: '', id_ese_stag: '8', nr_doc_web: 4, id_mob_crea: 345 }]);
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'SEA', cod_ditta: '01', cod_tab_consegne: 'D' }]);
  await insert(db, 'ord_decadi', [4, 5, 20, 30].map((days) => ({ cod_tab_consegne: 'D', cod_ditta: '01', d_consegna: daysAfter(today, days), descrizione: `In ${days} days`, stato: 'A' })));
  await begin('SEA - Season order');
  await expect.element(page.getBySelector('#idTestaDocEsestag')).toHaveTextContent('SUMMER'); // the first period is in no season
  await tap('idTestaDocDecadeCons');
  await page.getByRole('option', { name: 'In 20 days' }).click();
  await expect.element(page.getBySelector('#idTestaDocEsestag')).toHaveTextContent('WINTER');
  await tap('idEditDocSaveButton');
  await expect.poll(shown).toMatchObject({ id_ese_stag: '8', nr_doc_web: 5, dt_cons: daysAfter(today, 20) });
  await button(text('mob.Doc_ModTesta')).click();
  await tap('idTestaDocDecadeCons');
  await expect.poll(() => page.getByRole('option').elements().map(({ textContent }) => textContent!.trim())).toEqual(['In 20 days', 'In 30 days']);
});

test('what a quick user enters in the header before all choices are there is saved', async () => {
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_doc_erp: '', dt_ord: today, dt_cons: today, id_ese_stag: '7', cod_pag: 'CASH' }]);
  void openDocument(db, { id: 5 });
  await expect.poll(shown).toBeDefined();
  const finish = keepBusy();
  const saved = open('idTestaDocContainer', shown()!);
  await page.getBySelector('#idTestaDocSuff input').fill('B');
  await finish();
  await tap('idEditDocSaveButton');
  await saved;
  expect(await db.select(sql`SELECT suff FROM documenti`)).toEqual([{ suff: 'B' }]);
});

test('an order that is opened again gets its delivery dates from the header, and is deleted on the server if it was sent meanwhile', async () => {
  use({ GEDEC: 'S' });
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'ORD', cod_ditta: '01', cod_tab_consegne: 'D' }]);
  await insert(db, 'ord_decadi', [{ cod_tab_consegne: 'D', cod_ditta: '01', d_consegna: daysAfter(today, 5), stato: 'A' }]);
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_doc_erp: '', dt_ord: today, id_ese_stag: '7', cod_pag: 'CASH', modificato_sn: 'N' }]);
  void openDocument(db, { id: 5 });
  await button(text('mob.Doc_ModTesta')).click();
  await tap('idEditDocSaveButton');
  await expect.poll(() => shown()?.cod_decade).toBe('D'); // rows are delivered on the wanted date if they have the same table
  expect(await db.select(sql`SELECT modificato_sn, dt_cons FROM documenti`)).toEqual([{ modificato_sn: 'N', dt_cons: null }]); // the form has only proposed one
  await button(text('mob.Doc_ModTesta')).click();
  await page.getBySelector('#idTestaDocSuff input').fill('B');
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toMatchObject([{ dt_cons: daysAfter(today, 5) }]); // it is saved with whatever the user enters
  await button(text('mob.Doc_ModTesta')).click();
  await expect.poll(() => find('idTestaDocContainer')).toBeTruthy();
  await db.run(sql`UPDATE documenti SET id_mrv = 900`);
  await tap('idEliminaTestaButton');
  await expect.element(page.getByText(text('mob.Doc_VuoiCancellareDocTrasfAlert'))).toBeVisible();
});

test('the rows follow the delivery date only if the user has wanted it of the last one', async () => {
  await insert(db, 'documenti', [{ id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_doc_erp: '', dt_ord: today, dt_cons: today, id_ese_stag: '7', cod_pag: 'CASH' }]);
  await insert(db, 'documenti_r', [{ id_testa_app: 5, dt_consegna: today }]);
  void openDocument(db, { id: 5 });
  await button(text('mob.Doc_ModTesta')).click();
  await expect.poll(() => document.querySelector('date-field')).toBeTruthy();
  const field = document.querySelector<DateField>('date-field')!;
  for (const [days, answer] of [[3, 'mob.G_Yes'], [4, 'mob.G_No']] as const) {
    field.value = daysAfter(today, days);
    field.dispatchEvent(new Event('ionChange'));
    await button(text(answer)).click();
  }
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toMatchObject([{ dt_cons: daysAfter(today, 4) }]);
  expect(await db.select(sql`SELECT dt_consegna FROM documenti_r`)).toEqual([{ dt_consegna: today }]);
});

test('a company with periods but without planned deliveries lets the user choose any day', async () => {
  use({ GEDEC: 'S', DTCON: 'N' });
  await insert(db, 'ord_tp_dec', [{ cod_doc: 'SEA', cod_ditta: '01', cod_tab_consegne: 'D' }]); // a table without open dates
  await begin('SEA - Season order');
  await expect.poll(() => document.querySelector('date-field')).toBeTruthy();
  const field = document.querySelector<DateField>('date-field')!;
  field.value = daysAfter(today, 4);
  field.dispatchEvent(new Event('ionChange'));
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toMatchObject([{ dt_cons: daysAfter(today, 4) }]);
});

test('without a usual payment the user chooses one, if the company allows it', async () => {
  use({ ABPAG: 'F' });
  await begin('ORD - Order', '105');
  await tap('idEditDocSaveButton');
  await button(text('mob.G_Ok')).click();
  await tap('idNacondiTestaButton');
  await button(text('mob.Doc_Esci')).click();
  await expect.poll(() => find('idTestaDocContainer')).toBeUndefined();
  use({});
  await begin('ORD - Order', '105');
  await tap('idEditDocSaveButton');
  await expect.poll(documents).toMatchObject([{ cod_pag: 'CASH' }]);
});

test('a document that the server has refused can\'t be changed; before a change the signatures can be made invalid', async () => {
  await insert(db, 'documenti', [
    { id_app: 5, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_doc_erp: '', dt_ord: today, err_trasf_mrv: 'R' }, { id_app: 6, id_ditta: 1, id_sogg: '104', cod_doc: 'ORD', id_doc_erp: '', dt_ord: today, stato_all: 'S' },
  ]);
  void openDocument(db, { id: 5 });
  await button(text('mob.Doc_ModTesta')).click();
  await expect.element(page.getByText(text('mob.Doc_NonModifPerErr'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  void openDocument(db, { id: 6 });
  await expect.poll(() => shown()?.id_app).toBe(6);
  await button(text('mob.Doc_ModTesta')).click();
  await button(text('mob.Doc_InvalidaEContinua')).click();
  await expect.poll(() => find('idTestaDocContainer')).toBeTruthy();
  expect(await db.select(sql`SELECT stato_all FROM documenti WHERE id_app = 6`)).toEqual([{ stato_all: null }]);
});
