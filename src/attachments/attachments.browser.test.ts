import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { connection } from '#device/network.ts';
import { back, open } from '#ui/stack.ts';
import { offerFiles } from '../../test/offer-files.ts';
import { button } from '../../test/page.ts';
import { addAttachments, changeAttachment } from './change.ts';
import type { AttachmentListEntry, AttachmentOwner } from './owner.ts';
import type { PickedAttachment } from './picked.ts';
import './screens/attachments.ts';
import './screens/failed-uploads.ts';
import './screens/picked-files.ts';
import { failing, type FailedUpload } from './upload.ts';

afterEach(() => page.viewport(390, 844));

const entry = (id: number, more: Partial<AttachmentListEntry> = {}): AttachmentListEntry => ({
  tipo_tp: 3, desc_tp: 'Photos', id_allegato: id, name: `${id}.pdf`, desc: `File ${id}`, dim_kb: '12 kB', dt_ini: 0, ute_ins: 'Anna', mime_type: 'application/pdf', path: '', ...more,
});

const change = () => vi.fn<() => Promise<void>>(async () => {});
const changes = () => ({ send: change(), describe: change(), replace: vi.fn<() => Promise<FailedUpload[]>>(async () => []), remove: change() });

async function show(owner: Partial<AttachmentOwner>): Promise<void> {
  void open('allegatiPanel', { owner: { area: 'DOCUM', company: 1, list: async () => [entry(1), entry(2, { offline: true }), entry(3, { offline: true, sn_upload: 'N' })], ...owner } });
  await expect.element(page.getByText('File 1')).toBeVisible();
}

const buttonsOf = (row: number): (string | null)[] =>
  [...document.querySelectorAll('attachment-list .row')[row]!.querySelectorAll('.btn')].map((one) => one.getAttribute('aria-label'));

test('on tablets each attachment has the buttons for what can be done to it', async () => {
  await page.viewport(1180, 820);
  await show(changes());
  const [send, ...others] = (['mob.Doc_Invia', 'mob.All_ModificaAllegato', 'mob.All_SostituisciAllegato', 'mob.All_CancellaAllegato'] as const).map(text);
  expect([0, 1, 2].map(buttonsOf)).toEqual([others, [send, ...others], []]);
});

test('attachments that can only be read have no buttons', async () => {
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 3, area_allegato: 'DOCUM', sn_upload: 'S' }]);
  await show({});
  expect([buttonsOf(0), button(text('mob.Pra_NuovoAllegato')).query()]).toEqual([[], null]);
});

test('an attachment whose file is missing on the server says so when it is opened', async () => {
  await show({});
  await button(/^File 1/).click();
  await expect.element(page.getByText(text('mob.G_DownloadFallito'), { exact: true })).toBeVisible();
});

test('nothing happens to an attachment if the user cancels, or if the server is needed and there is no network', async () => {
  const owner = changes();
  await show(owner);
  const choose = async (row: number, word: string): Promise<void> => {
    await button(text('mob.G_Menu')).nth(row).click();
    await page.getByRole('menuitem', { name: word }).click();
  };
  await choose(0, text('mob.All_CancellaAllegato'));
  await button(text('mob.G_Annulla')).click();
  await choose(0, text('mob.All_ModificaAllegato'));
  await button(text('mob.G_Annulla')).click();
  connection.value = 'none';
  for (const [row, word] of [[0, 'mob.All_SostituisciAllegato'], [1, 'mob.Doc_Invia']] as const) {
    await choose(row, text(word));
    await expect.element(page.getByText(text('mob.G_NoConnAlert'))).toBeVisible();
    await button(text('mob.G_Ok')).click();
  }
  expect(Object.values(owner).flatMap(({ mock }) => mock.calls)).toEqual([]);
  await choose(1, text('mob.All_ModificaAllegato'));
  await page.getByLabelText(text('mob.G_DescrizioneAllegato')).fill('Door');
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => owner.describe.mock.lastCall).toEqual([expect.objectContaining({ id_allegato: 2 }), 'Door']);
});

test('another description leaves the name that an attachment has got meanwhile, and the same one changes nothing', async () => {
  const owner = { area: 'DOCUM', company: 1, list: async () => [entry(1, { name: 'renamed.pdf', desc: 'Office' })], ...changes() } as const;
  const describe = async (description: string): Promise<boolean> => {
    const done = changeAttachment(db, owner, entry(1), 'describe');
    await page.getByLabelText(text('mob.G_DescrizioneAllegato')).fill(description);
    await button(text('mob.G_Ok')).click();
    return done;
  };
  expect([await describe('File 1'), await describe('Door')]).toEqual([false, true]);
  expect(owner.describe.mock.calls).toEqual([[expect.objectContaining({ name: 'renamed.pdf' }), 'Door']]);
});

test('a list that can\'t be loaded is not an empty one, and can be loaded again', async () => {
  const list = vi.fn<() => Promise<AttachmentListEntry[]>>(async () => [entry(1)]).mockRejectedValueOnce(new Failure('Too busy'));
  void open('allegatiPanel', { owner: { area: 'DOCUM', company: 1, list } });
  await expect.element(page.getByText('Too busy')).toBeVisible();
  await button(text('mob.G_Riprova')).click();
  await expect.element(page.getByText('File 1')).toBeVisible();
});

test('a photo that was to replace another one can be sent again, too, and the back button doesn\'t drop it', async () => {
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 3, area_allegato: 'DOCUM', sn_upload: 'S' }]);
  offerFiles(new File(['2'], 'sharp.pdf'));
  const sent: PickedAttachment[] = [];
  const replace = (_: AttachmentListEntry, file: PickedAttachment): Promise<FailedUpload[]> => failing([file], async () => { if (sent.push(file) === 1) throw new Error('No line'); });
  const replaced = changeAttachment(db, { area: 'DOCUM', company: 1, list: async () => [], replace }, entry(1), 'replace');
  await button(text('mob.G_Galleria')).click();
  await button(text('mob.G_Ok')).click();
  await expect.element(page.getByText('No line')).toBeVisible();
  void back();
  await page.getByRole('alertdialog').getByRole('button', { name: text('mob.G_Annulla') }).click();
  await button(text('mob.G_Riprova')).click();
  expect([await replaced, sent.map(({ nome }) => nome)]).toEqual([true, ['sharp.pdf', 'sharp.pdf']]);
});

test('photos that can\'t be sent can be sent again, and those that have arrived are not sent twice', async () => {
  await insert(db, 'allegato_tipo', [{ id_tipo_allegato: 3, area_allegato: 'PRA_T', descrizione: 'Photos', sn_upload: 'S' }]);
  offerFiles(new File(['1'], 'first.pdf'), new File(['2'], 'second.pdf'));
  const sent: string[][] = [];
  const add = async (files: readonly PickedAttachment[]): Promise<FailedUpload[]> => {
    sent.push(files.map(({ nome }) => nome));
    return sent.length > 2 ? [] : failing(files.slice(-1), () => Promise.reject(new Error('No line')));
  };
  const added = addAttachments(db, { area: 'PRA_T', company: 1, add });
  await button(text('mob.G_Galleria')).click();
  await button(text('mob.G_Ok')).click();
  for (let i = 0; i < 2; i++) await button(text('mob.G_Riprova')).click();
  expect([await added, sent]).toEqual([true, [['first.pdf', 'second.pdf'], ['second.pdf'], ['second.pdf']]]);
});
