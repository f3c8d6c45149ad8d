import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { documentsFolder } from '#device/files.ts';
import '#document-editor/screens/document-editor.ts';
import { serverAddress } from '../../backoffice/switches.ts';
import { logInTo } from '../../test/log-in.ts';
import { button, show } from '../../test/page.ts';
import { idO_getInfoAz } from './exchange/information.ts';
import { openListed } from './list/open-listed.ts';

test('the PDF of a document of the ERP comes from the server; if it refuses, the user is told', async () => {
  await logInTo(db, 1);
  await idO_getInfoAz(db);
  show();
  void openListed(db, { id_app: null, id_mrv: null, id_doc_erp: 'E903' }, 100001);
  const print = async () => {
    await button(text('mob.G_Menu')).click();
    await page.getByRole('menuitem', { name: text('mob.Doc_StampaPDF') }).click();
  };
  await print();
  await expect.poll(() => documentsFolder.readText('Veprado/Doc_ERP_E903.pdf').catch(() => '')).toContain('(E903.pdf)');
  address.value = serverAddress(['refused=linkPdfDoc']);
  await print();
  await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
});
