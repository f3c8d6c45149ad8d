import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text, type TextKey } from '#base/texts.ts';
import { withDevice, WS_POST } from '#core/server/calls.ts';
import { db } from '#database/db.ts';
import { oneOf, sql } from '#database/sql.ts';
import { connection } from '#device/network.ts';
import { act } from '#ui/act.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import '#attachments/screens/failed-uploads.ts';
import { logIn } from '../../../test/log-in.ts';
import { writeOrder } from '../../../test/orders.ts';
import { button } from '../../../test/page.ts';
import { documentArea } from './area.ts';
import { idO_getInfoAz } from './information.ts';
import { sendDocument } from './send-one.ts';
import { idO_inviaDocumenti } from './send.ts';
import { sendProvisional } from './send-provisional.ts';

beforeEach(async () => {
  await logIn(db);
  await idO_getInfoAz(db);
});

/** Waits for a message box that contains this text, and taps a button. */
async function answer(message: string, button: TextKey): Promise<void> {
  const box = page.getByRole('alertdialog').filter({ hasText: message });
  await box.getByRole('button', { name: text(button), exact: true }).click();
  await expect.poll(() => box.query()).toBeNull();
}
const state = (id: number) => db.select(sql`SELECT id_mrv IS NOT NULL AS sent, stato, stato_all, err_trasf_mrv FROM documenti WHERE id_app = ${id}`);

test('a single order is sent after a question, and its mails after another one', async () => {
  const id = await writeOrder(db, '');
  const refusal = idO_inviaDocumenti(db, [id]);
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_No');
  expect([await refusal, await state(id)]).toEqual([false, [{ sent: 0, stato: 'C', stato_all: 'S', err_trasf_mrv: null }]]);
  const sending = idO_inviaDocumenti(db, [id], { fromEditor: true });
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes');
  await answer(text('mob.Doc_ConfermaInvioMail'), 'mob.G_Yes');
  await answer(`1 ${text('mob.Doc_MailInviata')}`, 'mob.G_Ok');
  expect([await sending, await state(id)]).toEqual([true, [{ sent: 1, stato: 'C', stato_all: 'I', err_trasf_mrv: 'N' }]]);
});

test('several orders are sent together: provisional ones can be confirmed, and at the end there are a summary and the refused files', async () => {
  const ids = [await writeOrder(db, '', { stato: 'P' }), await writeOrder(db, '#no-files'), await writeOrder(db, '#refuse')];
  const empty = await writeOrder(db, '');
  await db.run(sql`DELETE FROM documenti_r WHERE id_testa_app = ${empty}`);
  const sending = idO_inviaDocumenti(db, [...ids, empty]);
  await answer(text('mob.Doc_NonConfermatoMultiAlert'), 'mob.Doc_Confermato');
  await answer(`4 ${text('mob.Doc_DocumentiInviati')}`, 'mob.G_Ok');
  await expect.element(page.getByRole('heading', { name: 'photo.jpg' })).toBeVisible();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  expect([await sending, await state(ids[0]!)]).toEqual([true, [{ sent: 1, stato: 'C', stato_all: 'I', err_trasf_mrv: 'N' }]]);
  expect((await Promise.all([...ids, empty].map(state))).flat().map((row) => (row as { err_trasf_mrv: string }).err_trasf_mrv)).toEqual(['N', 'N', 'S', 'S']);
});

test('who sends several orders of which none can be sent reads so, and is not asked anything', async () => {
  const ids = [await writeOrder(db, '', { stato: 'P' }), await writeOrder(db, '')];
  await db.run(sql`DELETE FROM documenti_r WHERE id_testa_app IN ${oneOf(ids)}`);
  const sending = idO_inviaDocumenti(db, ids);
  await answer(`( 2 ${text('mob.Doc_ConErrori')} )`, 'mob.G_Ok');
  expect(await sending).toBe(true);
});

test('if the answer to one of several orders is lost, the others wait, and the user reads what has become of all of them and of their mails', async () => {
  const ids = [await writeOrder(db, ''), await writeOrder(db, '#lost'), await writeOrder(db, '')];
  const errors = (count: number) => `<br>( ${count} ${text('mob.Doc_ConErrori')} )`;
  const summary = `3 ${text('mob.Doc_DocumentiInviati')}${errors(2)}<br>1 ${text('mob.Doc_MailInviata')}${errors(1)}`;
  await Promise.all([expect(idO_inviaDocumenti(db, ids)).rejects.toThrow(summary), answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes')]);
  expect((await Promise.all(ids.map(state))).flat().map((row) => (row as { sent: number }).sent)).toEqual([1, 0, 0]);
});

test('who sends a change to an order that the ERP has by now reads that it came too late, and can drop it', async () => {
  const id = await writeOrder(db, '#lost #to-erp');
  await Promise.all([expect(idO_inviaDocumenti(db, [id])).rejects.toThrow(text('mob.G_InvioFallito')), answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes')]);
  await db.run(sql`UPDATE documenti_r SET qta = 50 WHERE id_testa_app = ${id}`);
  await db.run(sql`UPDATE documenti SET modificato_sn = 'S', tentato_invio = 'N', whenlog = whenlog + 1 WHERE id_app = ${id}`);
  const sending = act(() => idO_inviaDocumenti(db, [id]));
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes');
  await answer(text('mob.Doc_ChangedTooLate'), 'mob.G_DropChanges');
  await sending;
  expect(await db.select(sql`SELECT DISTINCT qta, modificato_sn FROM documenti_r JOIN documenti ON id_app = id_testa_app WHERE id_app = ${id}`)).toEqual([{ qta: 3, modificato_sn: 'N' }]);
});

test('an order that fails keeps no other away, and for one that was deleted in the office the user is asked: it can be sent as a new one', async () => {
  const ids = [await writeOrder(db, '#not-allowed'), await writeOrder(db, ''), await writeOrder(db, '')];
  await sendDocument(db, ids[1]!, false);
  await WS_POST(db, 'res/mobile/RestMobile/eliminaDoc', withDevice({ aziende: '1', iddoc: 500_001 }), 'deldoc'); // as the office does it
  await db.run(sql`UPDATE mail_doc SET esito_invio = 'OK'`);
  const sending = idO_inviaDocumenti(db, ids);
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('Utente non abilitato');
  await answer(`( 2 ${text('mob.Doc_ConErrori')} )`, 'mob.G_Ok');
  await answer(text('mob.Doc_DeletedUnsent'), 'mob.Doc_SendAsNew');
  await answer(text('mob.Doc_InvioCompletato'), 'mob.G_Ok');
  await sending;
  expect(await db.select(sql`SELECT id_mrv FROM documenti WHERE id_app IN ${oneOf(ids)} ORDER BY id_app`)).toEqual([{ id_mrv: null }, { id_mrv: 500_003 }, { id_mrv: 500_002 }]);
});

test('if the network is lost before the photos of an order have left, the user reads which ones wait', async () => {
  const sending = idO_inviaDocumenti(db, [await writeOrder(db, '')]);
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes');
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent(text('mob.Doc_ConfermaInvioMail'));
  connection.value = 'none';
  await answer(text('mob.Doc_ConfermaInvioMail'), 'mob.G_No');
  await expect.element(page.getByRole('heading', { name: 'photo.jpg' })).toBeVisible();
  await expect.element(page.getByText(text('mob.G_NoConnAlert'))).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await sending;
});

test('whoever has not yet said what signed PDFs become is asked when the order is sent; without an answer it is not sent', async () => {
  const id = await writeOrder(db, '#remark', { cod_doc: 'CV', id_tipo_all: null });
  await Promise.all([expect(idO_inviaDocumenti(db, [id])).rejects.toThrow(text('mob.Doc_SelezAreaAll')), button(text('mob.G_Annulla')).click()]);
  const sending = idO_inviaDocumenti(db, [id]);
  await button('Foto').click();
  await answer(text('mob.Doc_ConfermaInvioQel'), 'mob.G_Yes');
  await answer(`1 ${text('mob.Doc_MailInviata')}`, 'mob.G_Ok'); // a document with a remark keeps its mail
  expect([await sending, await state(id)]).toEqual([true, [{ sent: 1, stato: 'C', stato_all: 'I', err_trasf_mrv: 'N' }]]);
});

test('after a synchronisation the user can read which files were refused, also when a notice says that it has ended', async () => {
  await writeOrder(db, '#no-files', { tentato_invio: 'S' });
  await documentArea.run(db, 1);
  await idS_mostraMessaggio(text('mob.G_SyncDocTerminata'));
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('photo.jpg');
});

test('without a network, or if it must not be sent, a confirmed order does not become provisional when it is to be signed', async () => {
  const id = await writeOrder(db, '', { err_trasf_mrv: 'R' });
  await expect(sendProvisional(db, id)).rejects.toThrow(text('mob.Doc_NonInviabilePerErr'));
  connection.value = 'none';
  await expect(sendProvisional(db, id)).rejects.toThrow(text('mob.G_NoConnAlert'));
  expect(await state(id)).toMatchObject([{ stato: 'C' }]);
});
