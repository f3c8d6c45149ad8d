import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { all_scaricaModuli, formsOf } from '#attachments/event-forms.ts';
import { attachmentsOfCase } from '#attachments/on-server.ts';
import { asideOf } from '#attachments/signature/edits.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import type { AllegatoTipoRow } from '#database/rows.ts';
import { documentsFolder } from '#device/files.ts';
import { act } from '#ui/act.ts';
import { isMasked } from '#ui/mask.ts';
import { find } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { button, show } from '../../../test/page.ts';
import { openForms } from './open.ts';
import './screens/event-forms.ts';
import { sendForms } from './send.ts';

const event = { company: 1, id_eve: 9, id_pratica_t: 100_001 };

/** Waits for a message, and closes it. */
async function told(message: string): Promise<void> {
  await expect.element(page.getByText(message)).toBeVisible();
  await button(text('mob.G_Ok')).click();
}

/** Signs forms as another app does, and opens them again. */
async function sign(count: number): Promise<void> {
  for (const { path } of (await formsOf(event.company, event.id_eve)).slice(0, count)) await documentsFolder.write(path, new Blob([await documentsFolder.file(path), '\n% signed']));
  find('moduliCompilatiImpianto')!.close();
  await expect.poll(() => find('moduliCompilatiImpianto')).toBeUndefined();
  void act(() => openForms(db, event));
  await expect.poll(() => page.getByText(text('mob.G_Firma'), { exact: true }).elements().length).toBe(count);
}

const signed = async (): Promise<boolean[]> => (await formsOf(event.company, event.id_eve)).map(({ firmato }) => firmato);

beforeEach(async () => {
  show();
  await documentsFolder.clear();
  await logIn(db);
});

test('the forms of an event are sent to its case once all are signed, and signatures are lost only for new forms', async () => {
  void act(() => openForms(db, { ...event, id_pratica_t: null }));
  await told(text('mob.Plan_noPraPerModuli'));
  void act(() => openForms(db, event));
  await expect.element(page.getByText('modulo_3.pdf')).toBeVisible();
  await sign(2);
  await button(text('mob.Doc_Invia')).click();
  await told(text('mob.G_ModNonFirmatiInvBloccato'));
  await sign(3);

  address.value = serverAddress(['missing=modulo_2.pdf']);
  await button(text('mob.Pra_Aggiorna')).click();
  await button(text('mob.G_Yes')).click();
  await told('modulo_2.pdf');
  expect(await signed()).toEqual([true, true, true]);

  for (const on of [['lost=uploadModuloFirmato'], []] as const) {
    address.value = serverAddress(on);
    await button(text('mob.Doc_Invia')).click();
    await button('Documenti').click();
    if (on.length > 0) await told(text('mob.G_CaricamentoFallito'));
  }
  await expect.element(page.getByText(text('mob.G_CaricamentoCompletato'))).toBeVisible();
  const names = (await attachmentsOfCase(db, { company: 1, id: event.id_pratica_t }).list()).map(({ name }) => name);
  expect(names.filter((name) => name.startsWith('modulo')).toSorted()).toEqual(['modulo_1.pdf', 'modulo_2.pdf', 'modulo_3.pdf']);

  await button(text('mob.Pra_Aggiorna')).click();
  await button(text('mob.G_Yes')).click();
  await expect.poll(signed).toEqual([false, false, false]);
  await expect.poll(isMasked).toBe(false); // the next test deletes the files that are still being listed
});

test('forms of an older version, which noted nothing about them, are listed as unsigned, and without forms nothing is sent', async () => {
  const { files } = await all_scaricaModuli(db, event.company, event.id_eve);
  for (const { path } of files) await documentsFolder.remove(asideOf(path));
  void act(() => openForms(db, event));
  await expect.element(page.getByText('modulo_3.pdf')).toBeVisible();
  await button(text('mob.Doc_Invia')).click();
  await told(text('mob.G_ModNonFirmatiInvBloccato'));
  await expect(sendForms(db, [], { ...event, types: [{} as AllegatoTipoRow] })).rejects.toThrow(text('mob.Plan_NessunModuloCompilato'));
});

test('an event of another company with the same id has forms of its own, unless an older version has left some', async () => {
  const [form] = (await all_scaricaModuli(db, 1, 9)).files;
  await documentsFolder.write(form!.path, new Blob(['signed']));
  await all_scaricaModuli(db, 2, 9);
  const firstOf = async (company: number, id: number): Promise<boolean> => (await formsOf(company, id))[0]!.firmato;
  expect([await firstOf(1, 9), await firstOf(2, 9)]).toEqual([true, false]);
  await documentsFolder.write('Veprado/10/modulo_1.pdf', new Blob(['signed']));
  expect((await all_scaricaModuli(db, 1, 10)).files).toMatchObject([{ path: 'Veprado/10/modulo_1.pdf' }]);
});
