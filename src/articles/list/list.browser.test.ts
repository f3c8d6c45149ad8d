import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import type { Settings } from '#core/setting-codes.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { Order } from '#documents/header.ts';
import { back, find, open } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { logIn } from '../../../test/log-in.ts';
import { orderWith } from '../../../test/order.ts';
import { button, show } from '../../../test/page.ts';
import './screens/article-filter.ts';
import './screens/article-list.ts';
import './screens/recent-articles.ts';

const DAY = 86_400_000;

let order: Order;
/** A bolt, which is in stock, and a nut. The customer of the order bought the bolt 5 days ago and the nut 50 days ago. */
beforeEach(async () => {
  use({});
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', ambiente: 'E' }]);
  await insert(db, 'articoli', [['1', 'Bolt'], ['2', 'Nut']].map(([id, name]) => (
    { id_articolo: id!, id_az_mrv: 1, cod_art: `A${id}`, descr_art: name!, visibile_sn: 'S', um_v: 'PZ' })));
  await insert(db, 'magazzino', [{ id_articolo: '1', id_az_mrv: 1, cod_dep: '01', cod_cont: 'ESI', tpum: 'V', um: 'PZ', valore: amount(12) }]);
  await insert(db, 'documenti', [5, 50].map((days, i) => (
    { id_app: i + 1, id_doc_erp: String(i + 1), id_ditta: 1, id_sogg: '7', cod_doc: 'OC', dt_ord: Date.now() - days * DAY })));
  await insert(db, 'documenti_r', [1, 2].map((id) => (
    { id_testa_app: id, id_articolo: String(id), tipo_r: 'A', qta: amount(3), cod_um: 'PZ', unitario: amount(10), p1: amount(5) })));
  order = orderWith({ id_app: 99, nr_doc_web: 417, tot_imp: amount(1234.5), depositi: [{ cod: '01', desc: '' }] });
  show();
});

const use = (settings: Settings): void => { company.value = { ...company.value, id: 1, code: '01', settings: { DAPPD: '90', ESIST: 'ESI', ...settings } }; };
const listed = (): string[] => [...document.querySelectorAll('.article .row-title')].map(({ textContent }) => textContent);
const typeDays = async (...keys: string[]): Promise<void> => {
  find('idArtRecGiorniLabel')!.querySelector('button')!.click();
  for (const key of [text('mob.CD_Cancella'), ...keys, 'OK']) await button(key).click();
  await expect.poll(() => document.querySelector('.keypad')).toBeNull();
};
const turnAvailable = async (): Promise<void> => {
  await page.getByRole('button', { name: text('mob.Plan_Filtro') }).click();
  await page.getByText(text('mob.Doc_SoloArtDisp')).click();
};

test('articles are listed once the user asks for them, and the filter counts even when it is only left', async () => {
  void open('idAnagraficaArticoliPanel', order);
  await expect.element(page.getByText(text('mob.Rub_SearchHint'))).toBeVisible();
  expect(listed()).toEqual([]);
  await button(text('mob.Rub_VisualizzaTutti')).click();
  await expect.poll(listed).toEqual(['Bolt', 'Nut']);
  await page.getByRole('searchbox').fill('nut');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(listed).toEqual(['Nut']);
  await turnAvailable();
  await back();
  await expect.element(page.getByText(text('mob.G_NoData'))).toBeVisible();
  await expect.element(page.getByRole('button', { name: text('mob.Plan_Filtro') })).toHaveTextContent('1');
});

test('a company may want that only available articles are listed at first', async () => {
  use({ FLDIS: 'S' });
  void open('idAnagraficaArticoliPanel', order);
  await button(text('mob.Rub_VisualizzaTutti')).click();
  await expect.poll(listed).toEqual(['Bolt']);
  await turnAvailable();
  await button(text('mob.Ris_Ricerca')).last().click();
  await expect.poll(listed).toEqual(['Bolt', 'Nut']);
});

test('a list of available articles asks the server for their stock until the user leaves or searches anew', async () => {
  await logIn(db);
  use({ CCONL: 'S', FLDIS: 'S' });
  await insert(db, 'articoli', Array.from({ length: 3000 }, (_, i) => (
    { id_articolo: `X${i}`, id_az_mrv: 1, cod_art: `X${i}`, descr_art: 'Sold out', visibile_sn: 'S', um_v: 'PZ' })));
  const asked: string[] = [];
  const answers: (() => void)[] = [];
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    asked.push(/"artadd":"(\w+)/.exec(init.body as string)![1]!);
    await new Promise<void>((resolve) => { answers.push(resolve); });
    return Response.json({ magdisp: { righe: '' } });
  });
  /** Answers what is asked, and returns what is asked then. */
  const next = async (): Promise<string[]> => {
    for (const answer of answers.splice(0)) answer();
    await new Promise((resolve) => setTimeout(resolve, 300));
    return asked.splice(0);
  };
  void open('idAnagraficaArticoliPanel', order);
  await page.getByRole('searchbox').fill('X');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(() => asked).toHaveLength(1);
  expect([(await next()).length, (await next()).length]).toEqual([2, 1]);
  await page.getByRole('searchbox').fill('Sold');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(() => asked).toHaveLength(1);
  expect(await next()).toHaveLength(2);
  await back();
  expect(await next()).toEqual([]);
});

test('recent articles are those of the chosen days; a period that is too long becomes the longest one', async () => {
  void open('idArticoliRecentiPanel', order);
  await expect.poll(listed).toEqual(['Bolt', 'Nut']);
  await expect.element(page.getByText(text('mob.Doc_QtaPeriodo')).first()).toHaveTextContent(/3\s*PZ/);
  await typeDays('3', '0');
  await expect.poll(listed).toEqual(['Bolt']);
  await typeDays('9', '9');
  await expect.poll(listed).toEqual(['Bolt', 'Nut']);
  expect(find('idArtRecGiorniLabel')!.value).toBe(90);
});

test('the days can also be chosen in a company that keeps documents for good', async () => {
  use({ DAPPD: '' });
  void open('idArticoliRecentiPanel', order);
  await expect.poll(listed).toEqual(['Bolt', 'Nut']);
  await typeDays('3', '0');
  await expect.poll(listed).toEqual(['Bolt']);
});

test('a quantity is typed in the list, in packagings if the article has some, and 0 takes the article out again', async () => {
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: '', dei: '' }]) });
  await insert(db, 'documenti', [{ id_app: 99, id_ditta: 1, id_sogg: '7' }]);
  await insert(db, 'confezioni', [['BOX', 6], ['BAG', 2]].map(([cod_conf, size]) => (
    { cod_ditta: '01', id_art_conf: '1', id_articolo: '1', cod_conf: String(cod_conf), des_conf: '', tp_conf: 'Specifica', operatore: '*', coefficiente: amount(Number(size)) })));
  await db.run(sql`UPDATE articoli SET tp_qta = 'C', cod_iva = '22'`);
  order.value = { ...order.value, GUMIS: '1C', TRECONF: 'ART', AHUPV: 'S', TREIVA: 'S', GERES: 'N' };
  void open('idAnagraficaArticoliPanel', order);
  await button(text('mob.Rub_VisualizzaTutti')).click();
  const entries = (): (string | undefined)[] => [...document.querySelectorAll('.entry')].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
  const type = async (...keys: string[]): Promise<void> => {
    document.querySelector<HTMLElement>('.article .quantity')!.click();
    for (const key of [...keys, 'OK']) await button(key).click();
    await expect.poll(() => document.querySelector('.keypad')).toBeNull();
  };
  const pack = async (name: string): Promise<void> => {
    document.querySelector<HTMLElement>('.btn.pack')!.click();
    await button(name).click();
  };
  const rows = () => db.select(sql`SELECT qta, cod_conf, qta_base FROM documenti_r WHERE id_testa_app = 99`);
  await expect.poll(entries).toEqual(['0 PZ', '0 PZ']);
  await pack('BOX -');
  await expect.poll(entries).toEqual(['0 x6 PZ', '0 PZ']);
  await type('3');
  await expect.poll(entries).toEqual(['3 x6 PZ', '0 PZ']);
  expect(await rows()).toEqual([{ qta: 18, cod_conf: 'BOX', qta_base: 3 }]);
  await pack('BAG -');
  await expect.poll(entries).toEqual(['3 x2 PZ', '0 PZ']);
  expect(await rows()).toEqual([{ qta: 6, cod_conf: 'BAG', qta_base: 3 }]);
  await type(text('mob.CD_Cancella'));
  await expect.poll(entries).toEqual(['0 x2 PZ', '0 PZ']);
  expect(await rows()).toEqual([]);
});

test('the foot shows the document: its quantity if all rows have the same unit, in the one that is typed, and its total unless prices are hidden', async () => {
  void open('idAnagraficaArticoliPanel', order);
  const foot = (): string | undefined => document.querySelector('document-label')?.textContent.replace(/\s+/g, ' ').trim();
  await expect.poll(foot).toBe('OC Nr. 417 Totale1.234,50€');
  const add = (cod_um: string, qta: number): Promise<void> =>
    insert(db, 'documenti_r', [{ id_testa_app: 99, id_articolo: '1', cod_um, qta: amount(qta), cod_um2: 'KG', qt2: amount(qta * 2) }]);
  await add('PZ', 2);
  await add('PZ', 3);
  await expect.poll(foot).toBe('OC Nr. 417 5PZ Totale1.234,50€');
  await add('CT', 1);
  await expect.poll(foot).toBe('OC Nr. 417 Totale1.234,50€');
  order.value = { ...order.value, VIPRZ: 'N', GUMIS: '2' };
  await add('CT', 1);
  await expect.poll(foot).toBe('OC Nr. 417 14KG');
});
