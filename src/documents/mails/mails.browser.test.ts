import { html } from 'lit';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import type { MailAddress } from '#contacts/subject.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { erpMenu } from '#document-editor/parts/erp-menu.ts';
import { find, open } from '#ui/stack.ts';
import { logInTo } from '../../../test/log-in.ts';
import { orderWith } from '../../../test/order.ts';
import { button, show } from '../../../test/page.ts';
import { withAddresses } from './rules/recipients.ts';
import './screens/mail-editor.ts';
import './screens/mail-list.ts';

/** An order that the server doesn't have yet, with a mail that was sent. */
beforeEach(async () => {
  show();
  company.value = { ...company.value, id: 1 };
  await insert(db, 'mail_doc', [{ id_mail_doc: 8, id_doc_app: 3, id_template: 2, esito_invio: 'OK' }]);
  await insert(db, 'indirizzi_mail_doc', [{ id_mail_doc: 8, tipo: 'TO', email: 'old@example.com' }]);
});

const stored = () => db.select(sql`
  SELECT m.id_template, nr_doc_web, tp_doc, tipo, email FROM mail_doc m JOIN indirizzi_mail_doc a USING (id_mail_doc) WHERE m.id_mail_doc > 8 ORDER BY a.rowid`);
const add = async (address: string): Promise<void> => {
  await page.getByLabelText(text('mob.Doc_IndirizzoLibero')).fill(address);
  await button(text('mob.G_Add')).click();
};

test('a mail is written, changed and deleted; one that was sent stays as it is', async () => {
  void open('idDocMail', orderWith({ id_app: 3, nr_doc_web: 417, template: [{ idtpl: 1, descr: 'Confirmation' }], lista_email: [{ email: 'office@example.com' } as MailAddress] }));
  await expect.element(page.getByText('TO: old@example.com')).toBeVisible();
  expect(document.querySelectorAll('.row-open')).toHaveLength(0);

  await button(text('mob.Doc_NuovaMail')).click();
  await button(text('mob.Doc_Salva')).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.Doc_NoDestMail'));
  await button(text('mob.G_Ok')).click();
  await add('nobody');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('nobody');
  await button(text('mob.G_Ok')).click();
  await add('a.rossi@example.com');
  await page.getByLabelText(text('mob.Doc_IndirizzoLibero')).fill('verdi@example.com'); // is added by the save
  await expect.element(button(text('mob.Doc_Invia'))).toBeDisabled(); // the server doesn't have the order
  await button(`${text('mob.G_Add')} Cc`).click();
  await button('office@example.com').click();
  await button(text('mob.Doc_Salva')).click();
  const mail = { id_template: 1, nr_doc_web: 417, tp_doc: 'C', tipo: 'TO' };
  await expect.poll(stored).toEqual([{ ...mail, email: 'a.rossi@example.com' }, { ...mail, email: 'verdi@example.com' }, { ...mail, tipo: 'CC', email: 'office@example.com' }]);

  await button('Confirmation').click();
  await button(text('mob.CD_Cancella')).first().click();
  await button(text('mob.Doc_Salva')).click();
  await expect.poll(stored).toEqual([{ ...mail, email: 'verdi@example.com' }, { ...mail, tipo: 'CC', email: 'office@example.com' }]);

  await button('Confirmation').click();
  await page.getBySelector('#idDocMailEditDeleteButton').click();
  await button(text('mob.G_Yes')).click();
  await expect.poll(stored).toEqual([]);
  await expect.poll(() => find('idDocMailEdit')).toBeUndefined();
});

test('a changed order is not mailed before the server has its changes', async () => {
  const order = orderWith({ id_app: 3, id_mrv: 901, modificato_sn: 'S', template: [{ idtpl: 1, descr: 'Confirmation' }] });
  void open('idDocMail', order);
  await button(text('mob.Doc_NuovaMail')).click();
  await expect.element(button(text('mob.Doc_Invia'))).toBeDisabled();
  find('idDocMailEdit')!.close();
  order.value = { ...order.value, modificato_sn: 'N' };
  await button(text('mob.Doc_NuovaMail')).click();
  await expect.element(button(text('mob.Doc_Invia'))).toBeEnabled();
});

test('a mail with a document of the ERP has the number from there, and the ERP sends it', async () => {
  await logInTo(db, 1);
  const order = orderWith({ id_app: 3, isDocERP: true, id_doc_erp: 'E903', nr_doc_web: 417, nr_doc_erp: 5020 });
  find('testPage')!.params = () => html`${erpMenu(order)}`;
  await button(text('mob.G_Menu')).click();
  await page.getByRole('menuitem', { name: text('mob.G_Mail') }).click(); // it has a mail, although there is no template any more
  order.value = { ...order.value, template: [{ idtpl: 9, descr: 'Copy' }] };
  await button(text('mob.Doc_NuovaMail')).click();
  await page.getByLabelText(text('mob.Doc_IndirizzoLibero')).fill('verdi@example.com');
  await button(text('mob.Doc_Invia')).click();
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.G_InvioMailCompletato'));
  expect(await db.select(sql`SELECT tp_doc, nr_doc_erp, nr_doc_web, id_doc_erp, esito_invio FROM mail_doc WHERE id_mail_doc > 8`))
    .toEqual([{ tp_doc: 'E', nr_doc_erp: 5020, nr_doc_web: null, id_doc_erp: 'E903', esito_invio: 'OK' }]);
});

test.each([['a.b+c@example.com', true], [' a@b.c ', true], ['a@b', false], ['@example.com', false], ['', undefined]])('"%s" is an address: %s', (address, isOne) => {
  const { recipients, refused } = withAddresses({ TO: [], CC: ['x'], CCN: [] }, 'CC', [address]);
  expect([recipients.CC.length - 1, refused.length]).toEqual(isOne === undefined ? [0, 0] : isOne ? [1, 0] : [0, 1]);
});
