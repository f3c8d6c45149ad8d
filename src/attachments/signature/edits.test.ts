import { PDFDocument } from '@cantoo/pdf-lib';
import { Capacitor } from '@capacitor/core';
import { expect, test, vi } from 'vitest';
import { documentsFolder } from '#device/files.ts';
import { all_checkAnnotazioni, all_checkFirmaGrafometrica, all_creaFileTimestamp } from './edits.ts';

const path = 'Veprado/DOC_1/order.pdf';
const isEdited = async (): Promise<unknown> => [(await all_checkAnnotazioni([path]))[path], (await all_checkFirmaGrafometrica([path]))[path]!.firmati];

/** A new print. */
async function print(): Promise<void> {
  const pdf = await PDFDocument.create();
  pdf.addPage().drawText('Order');
  await documentsFolder.write(path, await pdf.save());
  await all_creaFileTimestamp('Veprado/DOC_1');
}

/** Changes the print as another app would. */
async function edit(change: (pdf: PDFDocument) => unknown, forIncrementalUpdate = false): Promise<void> {
  const pdf = await PDFDocument.load(await documentsFolder.read(path), { forIncrementalUpdate });
  change(pdf);
  await documentsFolder.write(path, await pdf.save());
}

const sign = (pdf: PDFDocument): void => pdf.getPage(0).drawText('Signature');
const note = (pdf: PDFDocument): void => pdf.getPage(0).node.addAnnot(pdf.context.register(pdf.context.obj({ Type: 'Annot', Subtype: 'Ink' })));

test('a PDF is signed once another app has changed its size, and not because it was made with notes', async () => {
  await print();
  await edit(note, true);
  await all_creaFileTimestamp('Veprado/DOC_1');
  expect(await isEdited()).toEqual([false, 0]);
  await edit(sign);
  expect(await isEdited()).toEqual([true, 1]);
});

test('a PDF whose first size is unknown is read on Android; elsewhere nobody can say whether it is signed', async () => {
  for (const [change, isAdded, isSigned] of [[() => {}, false, false], [sign, true, true], [note, false, true]] as const) {
    await print();
    await edit(change, isAdded);
    await documentsFolder.remove('Veprado/DOC_1/timestamp_order.pdf');
    await expect(isEdited()).rejects.toThrow('0 - 1');
    const platform = vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('android');
    expect(await isEdited()).toEqual([isSigned, Number(isSigned)]);
    platform.mockRestore();
  }
});

test('a print that is added to a folder leaves the signed ones in it signed', async () => {
  await print();
  await edit((pdf) => pdf.getPage(0).drawText('Signature'));
  await documentsFolder.write('Veprado/DOC_1/second.pdf', 'new');
  await all_creaFileTimestamp('Veprado/DOC_1', 'second.pdf');
  expect(await isEdited()).toEqual([true, 1]);
});
