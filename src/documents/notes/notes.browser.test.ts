import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { orderWith } from '../../../test/order.ts';
import { button, show } from '../../../test/page.ts';
import { readNotes, writeNotes } from '../storage/notes.ts';
import { openNotes } from './notes.ts';
import './screens/note-editor.ts';
import './screens/note-list.ts';

const write = async (note: string): Promise<void> => {
  await page.getByLabelText(text('mob.Doc_Nota')).fill(note);
  await button(text('mob.Doc_Salva')).click();
};
const flags = async (): Promise<unknown> => Object.values((await db.select<object>(sql`SELECT note, modificato_sn, tentato_invio FROM documenti WHERE id_app = 3`))[0]!).join('');

beforeEach(async () => {
  show();
  await insert(db, 'documenti', [{ id_app: 3, tentato_invio: 'S' }]);
  await writeNotes(3, []);
});

test('a document has a note, which is gone when it is emptied', async () => {
  const order = orderWith({ id_app: 3 });
  for (const [note, stored, flag] of [['Ring twice', [{ tipo: '', descr: 'Ring twice' }], 'SSN'], [' ', [], 'NSN']] as const) {
    const closed = openNotes(db, order);
    await write(note);
    await closed;
    expect([await readNotes(3), await flags()]).toEqual([stored, flag]);
  }
});

test('where notes have types, there is a list of them', async () => {
  void openNotes(db, orderWith({ id_app: 3, ambiente: 'Q9', NOTEI: 'A:Driver' }));
  await button(text('mob.G_Add')).click();
  await write('Ring twice'); // the only type is chosen already
  await expect.poll(() => readNotes(3)).toEqual([{ tipo: 'A', descr: 'Ring twice' }]);
  await button('Ring twice').click();
  await button(text('mob.Doc_Cancella')).click();
  await button(text('mob.G_Yes')).click();
  await expect.element(page.getByText(text('mob.Doc_NessunaNota'))).toBeVisible();
  expect(await readNotes(3)).toEqual([]);
});

test('a note that the office has written while the list is open stays when the user adds one', async () => {
  void openNotes(db, orderWith({ id_app: 3, ambiente: 'Q9', NOTEI: 'A:Driver' }));
  await expect.element(page.getByText(text('mob.Doc_NessunaNota'))).toBeVisible();
  await writeNotes(3, [{ tipo: 'Z', descr: 'From the office' }]);
  await button(text('mob.G_Add')).click();
  await write('Ring twice');
  await expect.poll(() => readNotes(3)).toEqual([{ tipo: 'Z', descr: 'From the office' }, { tipo: 'A', descr: 'Ring twice' }]);
});

test('a note has its type as the company writes it', async () => {
  void openNotes(db, orderWith({ id_app: 3, ambiente: 'Q9', NOTEI: 'A:Driver;offc:Office' }));
  await button(text('mob.G_Add')).click();
  await page.getBySelector('#idDocumentTipoSelectField button').click();
  await page.getByRole('option', { name: 'offc - Office' }).click();
  await write('Ring twice');
  await expect.poll(() => readNotes(3)).toEqual([{ tipo: 'offc', descr: 'Ring twice' }]);
});

test('the notes of a document that is only on the server can be read, and those of a refused one not be changed', async () => {
  const closed = openNotes(db, orderWith({ id_app: null, note_online: [{ tipo: 'X', descr: 'From the office' }] }));
  await expect.element(page.getByLabelText(text('mob.Doc_Nota'))).toBeDisabled();
  expect(document.querySelector('#idDocumentNoteSave')).toBeNull();
  await button(text('mob.Cohv_Indietro')).click();
  await closed;
  void openNotes(db, orderWith({ id_app: 3, err_trasf_mrv: 'R' }));
  await write('Ring twice');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.Doc_NonModifPerErr'));
  await button(text('mob.G_Ok')).click();
  expect(await readNotes(3)).toEqual([]);
});
