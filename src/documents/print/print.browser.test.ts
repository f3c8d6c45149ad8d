import { PDFDict, PDFDocument, PDFName, PDFPage } from '@cantoo/pdf-lib';
import { beforeEach, expect, test, vi } from 'vitest';
import { fromBase64 } from '#base/base64.ts';
import { text } from '#base/texts.ts';
import '#attachments/signature/screens/signature-pad.ts';
import { company } from '#core/company/company.ts';
import { writeReferenceFiles } from '#core/configuration/files.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { documentsFolder } from '#device/files.ts';
import { find } from '#ui/stack.ts';
import { amount } from '../../../test/amount.ts';
import { headerWith } from '../../../test/order.ts';
import { show } from '../../../test/page.ts';
import { savePrint } from './print.ts';
import { stampaQuestionarioCompilato } from './questionnaire.ts';
import { PDF_applicaFirmeInTemplate } from './signatures.ts';

const templates = { testaD: '<h1>($desDoc$) ($nrDoc$)</h1>', corpoD: '<table><tbody><tr><td>($cod_art$)</td><td>($tot_rigo$)</td></tr></tbody></table>' };
const use = (type: object): Promise<void> => writeReferenceFiles({ idaz: 1, cdd: JSON.stringify([{ cod: 'ORD', ...templates, ...type }]), iva: '[]' });

/** An empty picture. Each test has others, because the browser shows those at once that it has shown before. */
const picture = (width: number): string => Object.assign(document.createElement('canvas'), { width, height: 10 }).toDataURL();

const order = headerWith({ id_app: 3, cod_doc: 'ORD', nr_doc_web: 417, TPFIR: 'C' });

/** An order with 60 rows, which is signed on the device. */
beforeEach(async () => {
  show();
  company.value = { ...company.value, id: 1 };
  await insert(db, 'anasog', [{ id_az_mrv: 1, tipo: 'S', id_sogg: '7', rag_soc_1: 'Rossi' }]);
  await insert(db, 'documenti', [{ id_app: 3, id_ditta: 1, id_sogg: '7', cod_doc: 'ORD', nr_doc_web: 417, id_ese_stag: '2026' }]);
  await insert(db, 'documenti_r', Array.from({ length: 60 }, () => ({ id_testa_app: 3, cod_art: 'A1', qta: amount(3), unitario: amount(10), tipo_r: 'A' })));
});

/** How many pages a PDF has, and how often a picture is drawn on them. */
async function contentOf(path: string): Promise<{ pages: number; pictures: number }> {
  const pages = (await PDFDocument.load(await documentsFolder.read(path))).getPages();
  const pictures = pages.map(({ node }) => node.Resources()?.lookupMaybe(PDFName.of('XObject'), PDFDict)?.keys().length ?? 0);
  return { pages: pages.length, pictures: pictures.reduce((sum, count) => sum + count, 0) };
}

/** Prints, and answers the question for signatures. */
async function print(signatures?: readonly string[]): Promise<string> {
  const path = savePrint(db, order, 'Veprado/DOC_1');
  await expect.poll(() => find('firmaPanel')).toBeDefined();
  find('firmaPanel')!.close(signatures);
  return path;
}

test('a signed print is a PDF with its signature', async () => {
  await use({ testaD: '<link rel="stylesheet" href="https://elsewhere.invalid/print.css">', piedeD: '<p>($firma$)</p>' }); // such a sheet can't be read
  const path = await print([picture(10)]);
  expect(path).toMatch(/^Veprado\/DOC_1\/ORD-417-\d\d-\d\d-\d{4}_\d+_\d\d_\d\d\.pdf$/);
  expect(await contentOf(path)).toEqual({ pages: 2, pictures: 1 });
});

test('a logo is printed if it lies on another server, or if its address names the wrong type', async () => {
  const jpeg = Object.assign(document.createElement('canvas'), { width: 50, height: 10 }).toDataURL('image/jpeg');
  vi.stubGlobal('fetch', async () => new Response(fromBase64(picture(40).split(',')[1]!))); // the phone loads it, although the server doesn't allow pages to
  await use({ testaD: `<img src="https://elsewhere.invalid/logo.png"><img src="${jpeg.replace('jpeg', 'png')}">`, tpfir: 'L' });
  expect(await contentOf(await savePrint(db, { ...order, TPFIR: 'L' }, 'Veprado/DOC_1'))).toMatchObject({ pictures: 2 });
});

test('what is too wide for the paper is printed smaller: nothing is cut off', async () => {
  await use({ testaD: '<div style="width: 372mm">($nrDoc$)</div>' }); // twice as wide as the room on the paper
  const drawn = vi.spyOn(PDFPage.prototype, 'pushOperators');
  await savePrint(db, { ...order, TPFIR: 'L' }, 'Veprado/DOC_1');
  expect(String(drawn.mock.calls[0]![0])).toMatch(/^0?\.(5|49)\d* 0 0 .* cm$/);
});

test('without templates, a place for the signature or the signature itself nothing is printed', async () => {
  await use({ piedeD: '<p>($firma$)</p>' });
  await expect(print()).rejects.toThrow(text('mob.Doc_FirmaNonRilevata'));
  await use({ piedeD: '<p></p>' });
  await expect(savePrint(db, order, 'Veprado/DOC_1')).rejects.toThrow(text('mob.Doc_NoTagFirmaInTpl'));
  await use({ corpoD: null });
  await expect(savePrint(db, order, 'Veprado/DOC_1')).rejects.toThrow(text('mob.Doc_impossibileStampare'));
});

test('a print has the text, code and VAT that a row has on the screen, not those of its article, and no country before the province of a prospect', async () => {
  await writeReferenceFiles({
    idaz: 1, cdd: JSON.stringify([{ cod: 'ORD', testaD: '<p>($provinciaSogg$)</p>', corpoD: '<tbody>[($cod_art$) ($descr_art$) ($cod_iva$) ($des_iva$)]</tbody>' }]),
    iva: JSON.stringify([{ idi: '1', cdi: '22', dbi: '22 %' }, { idi: '2', cdi: 'E15', dbi: 'Esente art. 15 ' }]),
  });
  await insert(db, 'anasog', [{ id_az_mrv: 1, tipo: 'P', id_qel: 9, rag_soc_1: 'Neri', provincia: 'ITMO' }]);
  await insert(db, 'info_com', [{ id_ditta: 1, id_sogg: 7, idProsp: 9 }]);
  await insert(db, 'articoli', [{ id_az_mrv: 1, id_articolo: 'screw', cod_art: 'A1', descr_art: 'Screw', cod_iva: '22' }]);
  const row = { id_testa_app: 4, id_articolo: 'screw', cod_art: 'A1', tipo_r: 'A', id_iva: '1' };
  await insert(db, 'documenti', [{ id_app: 4, id_ditta: 1, id_prosp: 9, cod_doc: 'ORD' }]);
  await insert(db, 'documenti_r', [row, { ...row, des_artsos: 'Steel screw', id_iva: '2' }, { ...row, id_articolo: 'gone', cod_art: 'B1', id_iva: null }]);
  const laidOut = vi.spyOn(HTMLIFrameElement.prototype, 'srcdoc', 'set');
  await savePrint(db, headerWith({ id_app: 4, id_sogg: null, id_prosp: 9, cod_doc: 'ORD', TPFIR: 'L' }), 'Veprado/DOC_1');
  const [html] = laidOut.mock.lastCall!;
  expect(html).toContain('<p>MO</p>');
  expect(html).toContain('[A1 Screw 22 22 %][A1 Steel screw E15 Esente art. 15][B1   ]');
});

test('each signature fills the element around its place', () => {
  const place = '<span data-signature>($firma$)</span>';
  const page = new DOMParser().parseFromString(PDF_applicaFirmeInTemplate(`<table><tr><td>A${place}${place}</td><td><b>${place}</b></td></tr></table>`, ['a', 'b', 'c']), 'text/html');
  expect([...page.querySelectorAll('img')].map((image) => [image.parentElement!.localName, image.getAttribute('src')])).toEqual([['td', 'a'], ['b', 'b']]);
  expect(page.body.textContent).not.toContain('firma');
});

test('a filled-in questionnaire is printed, and signed where its layouts have a place for it', async () => {
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', descr: 'Demo', ambiente: '' }]);
  await insert(db, 'questionari', [{ id_questionario: 2, id_ditta: 1, layout_testa: `<style>p { height: 40mm }</style><p><img src="${picture(20)}">($ragioneSociale$)</p>`,
    layout_corpo: '<table><tbody><tr><td>($rispDomanda$)</td></tr></tbody></table>', layout_piede: '<p>($firma$)</p>' }]);
  await insert(db, 'quest_compila', [{ id_quest_compila: 5, id_questionario: 2, dt_compilazione: Date.now() }]);
  expect(await stampaQuestionarioCompilato(db, 5, 'L')).toContain('PDFPRINT_2-5'); // a questionnaire can consist of a note
  await insert(db, 'quest_domande', [{ id_domanda: 3, id_questionario: 2, testo_r: 'Clean?' }]);
  await insert(db, 'quest_scelte', [{ id_scelta: 4, id_domanda: 3, scelt_testo: 'Yes' }]);
  await expect(stampaQuestionarioCompilato(db, 5, 'C')).rejects.toThrow('(NO_DATA_R)');
  await insert(db, 'quest_compila_r', Array.from({ length: 50 }, () => ({ id_quest_compila: 5, id_scelta: 4 })));
  const path = stampaQuestionarioCompilato(db, 5, 'C');
  await expect.poll(() => find('firmaPanel')).toBeDefined();
  find('firmaPanel')!.close([picture(30)]);
  expect(await path).toMatch(/^Veprado\/QUEST_1\/PDFPRINT_2-5-\d\d_\d\d_\d\d_\d+_\d\d_\d\d\.pdf$/);
  expect(await contentOf(await path)).toEqual({ pages: 2, pictures: 4 }); // head and foot take a third of each
});

test('a head that leaves hardly any room on a page, because there are many installations, is printed once', async () => {
  await insert(db, 'aziende', [{ id_az_mrv: 1, cod_ditta: '01', descr: 'Demo', ambiente: '' }]);
  await insert(db, 'questionari', [{ id_questionario: 2, id_ditta: 1, layout_testa: '<div style="height: 260mm"></div>', layout_corpo: '<p style="height: 200mm"></p>', layout_piede: '' }]);
  await insert(db, 'quest_compila', [{ id_quest_compila: 5, id_questionario: 2, dt_compilazione: Date.now() }]);
  expect(await contentOf(await stampaQuestionarioCompilato(db, 5, 'L'))).toMatchObject({ pages: 2 });
});
