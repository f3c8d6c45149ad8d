import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { open } from '#ui/stack.ts';
import { logIn } from '../../test/log-in.ts';
import { offerFiles } from '../../test/offer-files.ts';
import { button } from '../../test/page.ts';
import './screens/failed-uploads.ts';
import './screens/picked-files.ts';
import './screens/requests.ts';

const ok = () => button(text('mob.G_Ok')).click();

beforeEach(() => { company.value = { ...company.value, id: 1 }; });

/** Chooses a file when the user is asked for one, and describes it. */
async function answer(): Promise<void> {
  offerFiles(new File(['text'], 'answer.pdf'));
  await button(text('mob.G_Sfoglia')).click();
  await ok();
}

test('requests are answered one after the other', async () => {
  await logIn(db);
  void open('caricaAllegati');
  await expect.element(page.getByText('Foto della targa del furgone')).toBeVisible();
  await answer();
  await expect.element(page.getByText(text('mob.All_CaricamentoCompletato'))).toBeVisible();
  await ok();
  await expect.element(page.getByText('Attestato del corso sulla sicurezza')).toBeVisible();
  await expect.element(page.getByText('1,02 GB')).toBeVisible();
  await answer();
  await ok();
  await expect.element(page.getByText(text('mob.All_NessunaRichiesta'))).toBeVisible();
});

test('a file is not refused when its answer gets lost and the user sends it again', async () => {
  await logIn(db, 'lost-once=caricaAllegatoRichiesto');
  void open('caricaAllegati');
  await answer();
  await button(text('mob.G_Riprova')).click(); // the answer to the form without the file was lost
  await button(text('mob.G_Riprova')).click(); // and now that to the file
  await expect.element(page.getByText(text('mob.All_CaricamentoCompletato'))).toBeVisible();
});

test('if the file itself doesn\'t arrive, the user is told why, can send it again, and is asked for another one', async () => {
  await logIn(db, 'refused-again=caricaAllegatoRichiesto');
  void open('caricaAllegati');
  await answer();
  for (const next of ['mob.G_Riprova', 'mob.G_Ok'] as const) {
    await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
    await button(text(next)).click();
  }
  await button(text('mob.G_Annulla')).click();
  await expect.element(page.getByText('Foto della targa del furgone')).toBeVisible();
});
