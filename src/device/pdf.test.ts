import { expect, test } from 'vitest';
import { form } from '../../backoffice/contracts/forms.ts';
import { signed } from '../../backoffice/contracts/signing.ts';
import { documentsFolder } from './files.ts';
import { checkFirme, takeSigned } from './pdf.ts';

test('a PDF is replaced by its signed copy only, and not by another file', async () => {
  const path = 'Veprado/contract.pdf';
  const copy = new Blob([Buffer.from(signed(form('Contract', 2).toString('latin1')), 'latin1')]);
  await documentsFolder.write(path, new Uint8Array(form('Contract', 2)));
  const taken: unknown[] = [];
  for (const file of [new Blob(['no PDF']), new Blob([new Uint8Array(form('Annex', 1))]), copy]) {
    taken.push([await takeSigned(path, file, 2), (await checkFirme([path]))[path]!.firmati]);
  }
  expect(taken).toEqual([[false, 0], [false, 0], [true, 2]]);
});
