import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { Order } from '#documents/header.ts';
import { find, open } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { orderWith } from '../../../test/order.ts';
import { keypadOpened, show } from '../../../test/page.ts';
import { writeSizes } from '../variants.ts';
import './screens/barcode-camera.ts';
import './screens/barcode-page.ts';
import '../../document-editor/row/screens/plain-row.ts';

let order: Order;
/** A boot in sizes and colours for 40 euros with the barcodes 111, 112 without a colour and 113 without a size, a lace without a price with the barcode 222, and a brush for 5 euros with the barcode 333. */
beforeEach(async () => {
  use('S');
  await writeReferenceFiles({ idaz: 1, iva: JSON.stringify([{ idi: '1', cdi: '22', tpi: '0', pal: '22', dbi: '', dei: '' }]) });
  await insert(db, 'documenti', [{ id_app: 9, id_ditta: 1, id_sogg: '7' }]);
  order = orderWith({ id_app: 9, GERES: 'N', TREIVA: 'S' }, { list: '1', listDiscounts: true });
  const article = { id_az_mrv: 1, visibile_sn: 'S', um_v: 'PZ', cod_iva: '22' };
  await insert(db, 'articoli', [
    { ...article, id_articolo: '1', cod_art: 'B1', descr_art: 'Boot', cod_tp_taglia: 'SHOE', sn_colore: 'S' },
    { ...article, id_articolo: '2', cod_art: 'L1', descr_art: 'Lace' }, { ...article, id_articolo: '3', cod_art: 'R1', descr_art: 'Brush' },
  ]);
  await insert(db, 'colori', [{ id_colore: '5', id_az_mrv: 1, cod_colore: 'RED', des_colore: 'Red' }]);
  await insert(db, 'art_colori', [{ id_articolo: '1', id_az_mrv: 1, id_colore: '5', cod_esercizio: '' }]);
  await writeSizes(1, 'SHOE', [{ idt: '12', ctg: '42', pos: '10' }, { idt: '11', ctg: '41', pos: '9' }]);
  await insert(db, 'art_alt', [
    { id_articolo: '1', id_az_mrv: 1, tipo: 'E', cod_alternativo: '111', id_colore: '5', cod_taglia: '42' },
    { id_articolo: '1', id_az_mrv: 1, tipo: 'E', cod_alternativo: '112', cod_taglia: '42' }, { id_articolo: '1', id_az_mrv: 1, tipo: 'E', cod_alternativo: '113', id_colore: '5' },
    { id_articolo: '2', id_az_mrv: 1, tipo: 'E', cod_alternativo: '222' },
    { id_articolo: '3', id_az_mrv: 1, tipo: 'E', cod_alternativo: '333' },
  ]);
  await insert(db, 'listini_art', [['1', 40, null], ['1', 40, '5'], ['3', 5, null]].map(([id_articolo, prezzo, id_colore]) => ({
    id_az_mrv: 1, id_articolo: String(id_articolo), id_colore: id_colore === null ? null : String(id_colore), id_listino: '1', prezzo: amount(Number(prezzo)), cod_um: 'PZ', dt_inizio: 1, dt_fine: Date.now() * 2,
  })));
  await insert(db, 'sog_listini', [{ id_soggetto: '7', id_az_mrv: 1, id_listino: '1', progressivo: 1 }]);
  show();
});

const use = (INBCR: 'S' | 'N'): void => { company.value = { ...company.value, id: 1, settings: { INBCR } }; };
const field = page.getByRole('searchbox');
/** Types like a hand scanner: fast, with Enter at the end, wherever the focus is. */
function scan(...codes: string[]): void {
  for (const key of codes.flatMap((code) => [...code.split(''), 'Enter'])) document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
}
const added = (): string[] => [...document.querySelectorAll('#listaArtInseriti .row')].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());

test('each scan adds one more to the document, and the page lists what was added', async () => {
  void open('idBarcodePage', order);
  await expect.element(field).toHaveFocus();
  scan('999', '222', '333', '111', '333', '111'); // faster than they are added
  for (const problem of ['mob.G_BarcodeNonValido', 'mob.Doc_ImpossInsArtNoPrezzo'] as const) {
    await expect.element(page.getByText(text(problem))).toBeVisible();
    await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  }
  await expect.poll(added).toHaveLength(4);
  expect(added().slice(2)).toEqual(['B1 Boot 40,00€/PZ+1PZ', 'R1 Brush 5,00€/PZ+1PZ']);
  expect(await db.select(sql`SELECT id_articolo, r.qta, id_colore, id_taglia FROM documenti_r r LEFT JOIN documenti_r_tg USING (id_rigo_app)`)).toEqual([
    { id_articolo: '3', qta: 2, id_colore: null, id_taglia: null }, { id_articolo: '1', qta: 2, id_colore: '5', id_taglia: '12' },
  ]);
});

test('a typed code is found with a blank behind it', async () => {
  void open('idBarcodePage', order);
  await field.fill('333 ');
  await userEvent.keyboard('{Enter}');
  await expect.poll(added).toEqual(['R1 Brush 5,00€/PZ+1PZ']);
});

test('an article without its colour or size is not added at once, but its row is opened', async () => {
  void open('idBarcodePage', order);
  for (const [code, chosen] of [['112', { id_colore: null, cod_taglia: '42' }], ['113', { id_colore: '5', id_taglia: null }]] as const) {
    scan(code);
    await page.getByRole('button', { name: text('mob.G_Ok') }).click();
    expect(find('idInsRigaNoTC')!.params.draft).toMatchObject(chosen);
    expect(find('idInsRigaNoTC')!.params.draft.des_colore ?? '').toBe(chosen.id_colore ? 'Red' : '');
    await page.getByRole('button', { name: text('mob.Doc_Annulla') }).click();
  }
  expect(await db.select(sql`SELECT * FROM documenti_r`)).toEqual([]);
});

test('the row of an article is opened if it is not added at once, and the next barcode waits until it is closed', async () => {
  use('N');
  void open('idBarcodePage', order);
  await expect.element(field).toHaveFocus();
  scan('111');
  await expect.element(page.getByText(text('mob.Doc_InserisciRigo'))).toBeVisible();
  expect(find('idInsRigaNoTC')!.params.draft).toMatchObject({ id_colore: '5', id_taglia: '12', unitario: 40 });
  await page.getByRole('button', { name: text('mob.Doc_Quantita') }).click();
  await keypadOpened();
  await userEvent.keyboard('4'); // by hand
  await expect.poll(() => document.getElementById('idInsRigaNoTCQtaInsField')!.textContent).toContain('4');
  scan('333');
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: text('mob.Doc_Salva') }).click();
  await expect.element(page.getByText('Brush')).toBeVisible();
  expect(added()).toEqual(['B1 Boot 40,00€/PZ+4PZ']);
  await page.getByRole('button', { name: text('mob.Doc_Annulla') }).click();
  await expect.element(field).toHaveFocus();
});

test('the camera reads a barcode that it sees twice in a row', async () => {
  const seen = ['', '777', '111', '111'];
  vi.stubGlobal('BarcodeDetector', class {
    static getSupportedFormats = async () => ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'qr_code', 'data_matrix', 'pdf417'];
    detect = async () => [{ rawValue: seen.shift() }];
  });
  const picture = document.createElement('canvas');
  const stream = picture.captureStream();
  const drawing = setInterval(() => picture.getContext('2d')!.fillRect(0, 0, 9, 9), 50); // without a drawing there is no picture to show
  onTestFinished(() => clearInterval(drawing));
  const camera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new Error('refused')).mockResolvedValueOnce(stream);
  void open('idBarcodePage', order);
  const button = page.getByRole('button', { name: text('mob.CT_Barcode') });
  await button.click();
  await expect.element(page.getByText(text('mob.Doc_LetturaBarcodeNonRiuscita'))).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await button.click();
  await expect.element(page.getByText('Boot')).toBeVisible();
  expect(stream.getTracks()[0]!.readyState).toBe('ended');
  camera.mockRestore();
});
