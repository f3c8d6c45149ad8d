import { PDFDocument, PDFName, PDFRef } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { form } from '../../backoffice/contracts/forms.ts';
import { signed } from '../../backoffice/contracts/signing.ts';
import { dataFolder, documentsFolder } from './files.ts';
import { checkFirme, esporta, takeSigned } from './pdf.ts';

test('a PDF is replaced by its signed copy only, and not by another file', async () => {
  const path = 'Veprado/contract.pdf';
  const copy = new Blob([Buffer.from(signed(form('Contract', 2).toString('latin1')), 'latin1')]);
  await documentsFolder.write(path, new Uint8Array(form('Contract', 2)));
  const taken: unknown[] = [];
  for (const file of [new Blob(['no PDF']), new Blob([new Uint8Array(form('Annex', 1))]), copy]) {
    taken.push([await takeSigned(path, file, true), (await checkFirme([path]))[path]!.firmati]);
  }
  expect(taken).toEqual([[false, 0], [false, 0], [true, 2]]);
});

test('the copy of a contract that another customer has signed is refused, or one with other consents, and what the customer has written into an empty field is not', async () => {
  await dataFolder.write('form.pdf', new Uint8Array(form('Contract', 2)));
  const printed = async (texts: Record<string, string>) => {
    await esporta(texts, 'form.pdf', 'Veprado/copy.pdf');
    return new Blob([Buffer.from(signed(Buffer.from(await documentsFolder.read('Veprado/copy.pdf')).toString('latin1')), 'latin1')]);
  };
  await esporta({ num_contr: '1', Group2: 'falso2' }, 'form.pdf', 'Veprado/own.pdf');
  const taken = async (texts: Record<string, string>) => takeSigned('Veprado/own.pdf', await printed(texts), true);
  expect([await taken({ num_contr: '2', Group2: 'falso2' }), await taken({ num_contr: '1', Group2: 'vero2' })]).toEqual([false, false]);
  expect(await taken({ num_contr: '1', Group2: 'falso2', descrizione_prodotto: 'Alfa' })).toBe(true);
});

test('a filled form needs no repair: everything that its end refers to is there', async () => {
  await dataFolder.write('form.pdf', new Uint8Array(form('Contract', 1)));
  await esporta({ num_contr: '1' }, 'form.pdf', 'Veprado/filled.pdf');
  const { context } = await PDFDocument.load(await documentsFolder.read('Veprado/filled.pdf'), { updateMetadata: false });
  const missing = Object.entries(context.trailerInfo).filter(([, entry]) => entry instanceof PDFRef && !context.lookup(entry));
  expect(missing.map(([name]) => name)).toEqual([]);
});

test('a protected form that only allows filling in is filled in, and can be signed', async () => {
  const pdf = await PDFDocument.load(form('Contract', 2));
  pdf.encrypt({ ownerPassword: 'owner', permissions: { fillingForms: true } });
  await dataFolder.write('form.pdf', await pdf.save());
  await esporta({ num_contr: '1' }, 'form.pdf', 'Veprado/filled.pdf');
  const filled = await PDFDocument.load(await documentsFolder.read('Veprado/filled.pdf'), { ignoreEncryption: true }); // its texts can be read without any password
  expect(filled.getForm().getTextField('line1').getText()).toContain('Contratto n. 1 ');
  expect(await checkFirme(['Veprado/filled.pdf'])).toEqual({ 'Veprado/filled.pdf': { firmati: 0, non_firmati: 2 } });
});

test('an IBAN that is longer than the boxes of a form is printed, too', async () => {
  const pdf = await PDFDocument.load(form('SEPA', 1));
  const field = pdf.getForm().getTextField('line1');
  field.setText('<fat_iban>');
  field.setMaxLength(27);
  field.enableCombing();
  await dataFolder.write('form.pdf', await pdf.save());
  await esporta({ fat_iban: 'MT84MALT011000012345MTLCAST001S' }, 'form.pdf', 'Veprado/long.pdf');
  const filled = await PDFDocument.load(await documentsFolder.read('Veprado/long.pdf'));
  expect(filled.getForm().getTextField('line1').getText()).toBe('MT84MALT011000012345MTLCAST001S');
});

test('a text is printed in the size of the form, and smaller only if some of it would be cut off', async () => {
  const pdf = await PDFDocument.load(form('Contract', 1));
  for (const [name, text, size] of [['line3', '<long>', 8], ['line4', '<long>', 0], ['line5', '<short>', 0], ['line6', '<short>', 8], ['line7', '<short>', 0]] as const) {
    const field = pdf.getForm().getTextField(name);
    field.setText(text);
    field.enableMultiline();
    field.setFontSize(size);
  }
  pdf.getForm().getTextField('line7').acroField.dict.delete(PDFName.of('DA')); // its size is that of all fields
  await dataFolder.write('form.pdf', await pdf.save({ updateFieldAppearances: false }));
  const name = 'Consorzio Cooperativo degli Installatori '.repeat(4);
  await esporta({ int_nome_cognome: name, num_contr: '1', long: name.repeat(2), short: 'Alfa' }, 'form.pdf', 'Veprado/long.pdf');
  const filled = (await PDFDocument.load(await documentsFolder.read('Veprado/long.pdf'))).getForm();
  const sizes = [1, 2, 3, 4, 5, 6, 7].map((line) => Number(/([\d.]+) Tf/.exec(filled.getTextField(`line${line}`).acroField.getDefaultAppearance()!)![1]));
  expect(sizes).toEqual([9, 6, 6, 6, 10, 8, 10]);
});
