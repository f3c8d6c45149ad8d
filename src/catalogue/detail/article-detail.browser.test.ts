import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { everybody } from '#articles/buyer.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { serverVersion } from '#core/configuration/stored.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { dataFolder } from '#device/files.ts';
import { connection } from '#device/network.ts';
import type { DocumentHeader, Order } from '#documents/header.ts';
import { attempt } from '#ui/act.ts';
import { find } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import { goBack, show } from '../../../test/page.ts';
import { idCat_apriDettaglioArt } from './open-detail.ts';
import './screens/article-detail.ts';

const none = amount(0);
const vest = {
  id: 1, id_articolo: '1', id_az_mrv: 1, cod_art: 'GIL/2', descr_art: 'Vest', um_v: 'PZ', cod_um_prz: 'PZ', cod_divisa: '', sn_colore: 'S', cod_tp_taglia: '', VIPRZ: 'S', AHUPV: 'N',
  prezzo: amount(14.9), prezzo_vis: '12.74', prezzo_no_sco: '14.90', sco1: amount(10), sco2: amount(5), sco3: none, sco4: none, sco5: none, sco6: none,
  disp: amount(1284), nr_righe: 2, qta: amount(48), buyer: { ...everybody, customer: '7', list: '1' },
} as unknown as PricedArticle;

beforeEach(async () => {
  company.value = { ...company.value, id: 1, code: '01', settings: { MRICO: 'AC' } };
  await insert(db, 'articoli', [{ id_articolo: '1', id_az_mrv: 1, cod_art: 'GIL/2', descr_art: 'Vest' }]);
  await insert(db, 'colori', [['1', 'ORA 1', 'Orange'], ['2', 'BLU', 'Blue']].map(([id_colore, cod_colore, des_colore]) => (
    { id_az_mrv: 1, id_colore: id_colore!, cod_colore: cod_colore!, des_colore: des_colore! })));
  await insert(db, 'art_colori', ['1', '2'].map((id_colore) => ({ id_az_mrv: 1, id_articolo: '1', id_colore, cod_esercizio: '' })));
  await insert(db, 'confezioni', [['', 10], ['KG', 50]].map(([cod_um, size]) => ({
    cod_ditta: '01', id_art_conf: '1', id_articolo: '1', cod_conf: `B${size}`, des_conf: '', cod_um: String(cod_um), tp_conf: 'Specifica', operatore: '*', coefficiente: amount(Number(size)),
  })));
  await insert(db, 'art_conv_um', [{ cod_ditta: '01', id_articolo: '1', um_da: 'PZ', um_a: 'CT', moltiplicatore: amount(1), divisore: amount(50) }]);
  await dataFolder.write('Articoli/ImgColori/1/A_GIL_2_ORA_1', 'picture');
  show();
});

const openIt = (changes: Partial<PricedArticle> = {}, order?: Order): Promise<void> => attempt(() => idCat_apriDettaglioArt(db, { ...vest, ...changes }, order));
const leave = async (done: Promise<void>): Promise<void> => {
  await goBack();
  await done;
};
/** Each line with its label. */
const lines = (): string[] => [...document.querySelectorAll('.value')].map((line) => [...line.children].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim()).join(': '));
const buyButton = (): string | undefined => document.querySelector('#idArtDetailBuyButton')?.textContent.trim();

test('the details show the price with its discounts, what is in stock, and the pictures of the colours that have one', async () => {
  const done = openIt();
  await expect.poll(lines).toEqual([
    `${text('mob.CT_DetPrice')} (${text('mob.Doc_IVA')} ${text('mob.CT_DetIncN')}): 14,9012,74€/PZ`, `${text('mob.CT_DetDisc')}: -10% -5%`, `${text('mob.CT_Disponibilita')}: 1.284PZ`,
    `${text('mob.CT_DetCodArt')}: GIL/2`, `${text('mob.CT_DetUmv')}: PZ`, `${text('mob.CT_DetCol')}: `, `${text('mob.CT_Confe')}: x10 PZx50 KG`,
    `${text('mob.CT_DetUmv')}: 50 PZ - 1 CT`,
  ]);
  const coloured = [...document.querySelectorAll('.value button')].map((button) => [button.ariaLabel, button.querySelector('img') !== null]);
  expect(coloured).toEqual([['Blue', false], ['Orange', true]]);
  expect(buyButton()).toBeUndefined(); // there is no document
  await leave(done);
});

test.each<[string, Partial<DocumentHeader>, Partial<PricedArticle>, string | undefined, string | undefined]>([
  ['an article with a price can be added', {}, {}, '14,9012,74€/PZ', '48'],
  ['prices that the document hides', { VIPRZ: 'N' }, { VIPRZ: 'N' }, undefined, '48'],
  ['an article without a price can be added only by those who may type one', {}, { prezzo: null, prezzo_vis: null, prezzo_no_sco: null }, text('mob.CT_DetNoPrice'), undefined],
  ['packed goods are counted in their unit, which the button can\'t name', {}, { nr_righe: 1, cod_conf: 'B24', qta_base: amount(2) }, '14,9012,74€/PZ', '48'],
  ['a price of 0 is none, but the article can be added', {}, { prezzo: none, prezzo_vis: '0.00', prezzo_no_sco: null }, text('mob.CT_DetNoPrice'), '48'],
])('in a document: %s', async (_, header, changes, price, ordered) => {
  const done = openIt(changes, orderWith(header));
  await expect.element(page.getByText('GIL/2')).toBeVisible();
  expect(lines().find((line) => line.startsWith(text('mob.CT_DetPrice')))?.split(': ')[1]).toBe(price);
  expect(buyButton()).toBe(ordered && `${text('mob.G_Add')}${ordered}`);
  await leave(done);
});

test('attachments need a server that has them, and a network', async () => {
  serverVersion.value = '37699';
  const button = page.getByRole('button', { name: text('mob.G_Allegati') });
  let done = openIt();
  await expect.element(page.getByText('GIL/2')).toBeVisible();
  expect(button.query()).toBeNull();
  await leave(done);
  serverVersion.value = '37700';
  connection.value = 'none';
  done = openIt();
  await button.click();
  await expect.element(page.getByText(text('mob.G_NoConnAlert'))).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  expect(find('idArtDetail')).toBeDefined();
  await leave(done);
});
