import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { all_creaFileTimestamp } from '#attachments/signature/edits.ts';
import '#attachments/signature/screens/signature-pad.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { replaceSettings } from '#core/settings.ts';
import { db } from '#database/db.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { cacheFolder, documentsFolder } from '#device/files.ts';
import { back, find, open } from '#ui/stack.ts';
import { serverAddress, type Switch } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { offerFiles } from '../../../test/offer-files.ts';
import { orderWith } from '../../../test/order.ts';
import { writeOrder } from '../../../test/orders.ts';
import { show } from '../../../test/page.ts';
import { sendDocument } from '../exchange/send-one.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { checkDocFirmati, listPdfs, renewPdfs, storeInDocument, takeBackPdf } from './pdfs.ts';
import './screens/signed-pdfs.ts';
import { all_scaricaDocumentiPratica } from './server-prints.ts';

/** Opens a document that the server has and prints. */
async function openSent(cod_doc: 'CV' | 'PRE', rest: Partial<DocumentHeader> = {}): Promise<Order> {
  const id = await writeOrder(db, '', { cod_doc, stato_all: null, id_tipo_all: null });
  await sendDocument(db, id, false);
  const [row] = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id}`);
  return orderWith({ ...row as unknown as DocumentHeader, ...rest });
}

beforeEach(async () => {
  show();
  await documentsFolder.clear();
  await logIn(db);
});

const pixel = document.createElement('canvas').toDataURL();

/** Answers the question for signatures: undefined gives up. */
async function sign(signatures: readonly string[] | undefined): Promise<void> {
  await expect.poll(() => find('firmaPanel')).toBeDefined();
  find('firmaPanel')!.close(signatures);
}

/** The PDFs with their state, as the user sees them, and what is stored. */
async function shown(order: Order): Promise<unknown> {
  const files = await checkDocFirmati(db, order, await listPdfs(db, order.value));
  const [stored] = await db.select<{ stato_all: string | null }>(sql`SELECT stato_all FROM documenti WHERE id_app = ${order.value.id_app}`);
  return [stored!.stato_all, ...files.map(({ firmato }) => firmato)];
}

test('signatures that are drawn on the device are in the PDFs; without them no PDF counts as signed', async () => {
  const order = await openSent('CV', { TPFIR: 'C', NFIRE: '012' });
  const types = renewPdfs(db, order);
  await expect.poll(() => find('firmaPanel')?.textContent).toContain('Cliente');
  await sign([pixel, pixel, pixel]);
  expect((await types).map(({ descrizione }) => descrizione)).toEqual(['Foto', 'Contratti firmati']);
  expect(await shown(order)).toEqual(['S', true, true]);
  const { size } = (await listPdfs(db, order.value))[0]!;

  address.value = serverAddress(['missing=getInfoFirmeDocumenti']);
  await renewPdfs(db, order);
  expect(await shown(order)).toEqual(['N', false, false]);
  expect((await listPdfs(db, order.value))[0]!.size).toBeLessThan(size);
});

test('whatever breaks off while PDFs are made anew, those that are signed stay', async () => {
  const order = await openSent('CV', { TPFIR: 'C', NFIRE: '012' });
  const [made] = await Promise.all([renewPdfs(db, order), sign([pixel, pixel, pixel])]);
  expect(made).toHaveLength(2);
  const before = await listPdfs(db, order.value);
  const endings: [signatures: readonly string[] | undefined, on: Switch[], message: string][] = [
    [undefined, [], text('mob.Doc_FirmaNonRilevata')],
    [[pixel], ['refused=getFileDocumenti'], 'Richiesta rifiutata'],
    [[pixel], ['missing=getFileDocumenti'], text('mob.Doc_impScaricareDoc')],
    [[pixel], ['missing=condizioni.pdf'], text('mob.Doc_impScaricareDoc')],
  ];
  for (const [signatures, on, message] of endings) {
    address.value = serverAddress(on);
    await Promise.all([expect(renewPdfs(db, order)).rejects.toThrow(message), sign(signatures)]);
    expect([await listPdfs(db, order.value), await shown(order)]).toEqual([before, ['S', true, true]]);
  }
});

test('what the office corrects while the customer signs is not signed', async () => {
  const order = await openSent('CV', { TPFIR: 'C', NFIRE: '012' });
  const signLate = async (): Promise<void> => {
    await expect.poll(() => find('firmaPanel')).toBeDefined();
    await db.run(sql`UPDATE documenti SET whenlog = whenlog + 1`); // as a download does
    await sign([pixel, pixel, pixel]);
  };
  await Promise.all([expect(renewPdfs(db, order)).rejects.toThrow(text('mob.Doc_ChangedMeanwhile')), signLate()]);
  expect(await shown(order)).toEqual(['N', false, false]);
  await Promise.all([renewPdfs(db, order), sign([pixel, pixel, pixel])]);
  expect(await shown(order)).toEqual(['S', true, true]);
});

test('whoever has PDFs says what they become before he leaves; without PDFs there is nothing to say', async () => {
  const aree_all = [3, 5].map((id) => ({ id_tipo_allegato: id, descrizione: `Type ${id}`, estensioni: 'pdf', filtro: id === 5 ? 'CV' : null })) as unknown as DocumentHeader['aree_all'];
  const order = await openSent('CV', { TPFIR: 'C', NFIRE: '012', aree_all, id_tipo_all: null, stato_all: null });
  const ok = page.getByRole('button', { name: text('mob.G_Ok'), exact: true });
  const given = open('documentiFirmati', { order, anew: true });
  await sign(undefined);
  await ok.click();
  await expect.poll(() => document.querySelector('ion-alert')).toBeNull();
  await back();
  await given;
  await Promise.all([renewPdfs(db, order), sign([pixel, pixel, pixel])]);
  void open('documentiFirmati', { order, anew: false });
  await expect.element(page.getByText('CV_1_2026.pdf')).toBeVisible();
  void back();
  await expect.element(page.getByText(text('mob.Doc_SelezAreaAll'))).toBeVisible();
  await ok.click();
});

/** Takes back a PDF that was signed in another app. */
async function takeBack(order: Order, name: string, content: Blob): Promise<void> {
  offerFiles(new File([content, '\n% signed'], name));
  await takeBackPdf(await listPdfs(db, order.value), 'PRE 1');
}

test('a document is signed once all its PDFs were signed in another app; invalid ones are not looked at again', async () => {
  const order = await openSent('PRE', { TPFIR: 'L' });
  await renewPdfs(db, order);
  const { path, name } = (await listPdfs(db, order.value))[0]!;
  await documentsFolder.copy(path, path.replace('.pdf', '_1.pdf'));
  await all_creaFileTimestamp(path.slice(0, path.lastIndexOf('/')));
  const content = await documentsFolder.file(path);
  await expect(takeBack(order, 'other.pdf', content)).rejects.toThrow(text('mob.Doc_noFileCorrispon'));
  await expect(takeBack(order, name, new Blob(['no PDF']))).rejects.toThrow(name);
  expect(await shown(order)).toEqual(['N', false, false]);
  await takeBack(order, name.replace('.pdf', '_1 (2).pdf'), content); // the browser has added a number
  expect(await shown(order)).toEqual(['N', false, true]);
  await takeBack(order, name, content);
  expect(await shown(order)).toEqual(['S', true, true]);
  await storeInDocument(db, order, { stato_all: null });
  expect(await shown(order)).toEqual([null]);
});

test('each document of a case is signed before the case is printed', async () => {
  await openSent('CV');
  await openSent('CV');
  await replaceSettings(db, { REPR2: 'case' }, 1);
  const opened = all_scaricaDocumentiPratica(db, 1, 1);
  for (const number of [1, 2]) {
    await expect.poll(() => find('firmaPanel')?.textContent).toContain(`CV ${number} - Cliente`);
    find('firmaPanel')!.close([pixel, pixel, pixel]);
  }
  await opened;
  expect((await cacheFolder.list()).map(({ name }) => name)).toEqual(['case.pdf']);
});
