import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { big, rounded } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { nobody, priceContext } from '#catalogue/price-context.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { documentHeader, type DocumentHeader } from '#documents/header.ts';
import { back, open } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import { writeSizes } from '../variants.ts';
import { idBar_DatiLettiDaCodice } from './search.ts';
import './screens/barcode-camera.ts';
import './screens/barcode-page.ts';

/** A boot in sizes and colours for 40 euros with the barcode 111, and a lace without a price with the barcode 222. */
beforeEach(async () => {
  company.value = { ...company.value, id: 1, settings: {} };
  priceContext.value = { ...nobody, customer: '7', list: '1', listDiscounts: true };
  documentHeader.value = { id_sogg: '7', dt_ord: Date.now(), AHUPV: '', GUMIS: '1', cat_sog: [], depositi: [] } as unknown as DocumentHeader;
  await insert(db, 'articoli', [
    { id_articolo: '1', id_az_mrv: 1, cod_art: 'B1', descr_art: 'Boot', visibile_sn: 'S', um_v: 'PZ', cod_tp_taglia: 'SHOE', sn_colore: 'S' },
    { id_articolo: '2', id_az_mrv: 1, cod_art: 'L1', descr_art: 'Lace', visibile_sn: 'S', um_v: 'PZ' },
  ]);
  await insert(db, 'colori', [{ id_colore: '5', id_az_mrv: 1, cod_colore: 'RED', des_colore: 'Red' }]);
  await writeSizes(1, 'SHOE', [{ idt: '12', ctg: '42', pos: '10' }, { idt: '11', ctg: '41', pos: '9' }]);
  await insert(db, 'art_alt', [
    { id_articolo: '1', id_az_mrv: 1, tipo: 'E', cod_alternativo: '111', id_colore: '5', cod_taglia: '42' }, { id_articolo: '2', id_az_mrv: 1, tipo: 'E', cod_alternativo: '222' },
  ]);
  await insert(db, 'listini_art', [{ id_az_mrv: 1, id_articolo: '1', id_listino: '1', prezzo: rounded(big(40)), cod_um: 'PZ', dt_inizio: 1, dt_fine: Date.now() * 2 }]);
  await insert(db, 'sog_listini', [{ id_soggetto: '7', id_az_mrv: 1, id_listino: '1', progressivo: 1 }]);
  show();
});

const field = page.getByRole('searchbox');
/** Types like a scanner: into the field that has the focus, with Enter at the end. */
async function scan(code: string): Promise<void> {
  await expect.element(field).toHaveFocus();
  (document.activeElement as HTMLInputElement).value = code;
  document.activeElement!.dispatchEvent(new Event('input'));
  (document.activeElement as HTMLInputElement).form!.requestSubmit();
}

test('one barcode after the other is scanned, and colour and size of the last one are kept until the page is closed', async () => {
  void open('idBarcodePage');
  for (const [code, problem] of [['999', 'mob.G_BarcodeNonValido'], ['222', 'mob.Doc_ImpossInsArtNoPrezzo']] as const) {
    await scan(code);
    await expect.element(page.getByText(text(problem))).toBeVisible();
    await page.getByRole('button', { name: text('mob.G_Ok') }).click();
    await expect.element(field).toHaveValue('');
  }
  await scan('111');
  await expect.element(page.getByText('Boot')).toBeVisible();
  await expect.element(page.getByText('40,00')).toBeVisible();
  expect(idBar_DatiLettiDaCodice.value).toMatchObject({ id_colore: '5', cod_colore: 'RED', id_tag: '12', cod_tag: '42', n_tag: '10' });
  await back();
  await expect.poll(() => idBar_DatiLettiDaCodice.value).toEqual({});
});

test('the camera reads a barcode that it sees twice in a row', async () => {
  const seen = ['', '777', '111', '111'];
  vi.stubGlobal('BarcodeDetector', class {
    static getSupportedFormats = async () => ['ean_13', 'ean_8', 'upc_a', 'upc_e', 'code_128', 'code_39', 'qr_code', 'data_matrix', 'pdf417'];
    detect = async () => [{ rawValue: seen.shift() }];
  });
  const picture = document.createElement('canvas');
  picture.getContext('2d')!.fillRect(0, 0, 9, 9); // without a drawing there is no picture to show
  const stream = picture.captureStream();
  const camera = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(new Error('refused')).mockResolvedValueOnce(stream);
  void open('idBarcodePage');
  const button = page.getByRole('button', { name: text('mob.CT_Barcode') });
  await button.click();
  await expect.element(page.getByText(text('mob.Doc_LetturaBarcodeNonRiuscita'))).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await button.click();
  await expect.element(page.getByText('Boot')).toBeVisible();
  expect(stream.getTracks()[0]!.readyState).toBe('ended');
  camera.mockRestore();
});
