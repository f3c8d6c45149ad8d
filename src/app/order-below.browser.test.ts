import { expect, test } from 'vitest';
import { formatted, type Amount } from '#base/amount.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { newDocument } from '#document-editor/new-document.ts';
import { attempt } from '#ui/act.ts';
import { activeScreen, back } from '#ui/stack.ts';
import { logInTo } from '../../test/log-in.ts';
import { button, show } from '../../test/page.ts';
import { idS_eseguiAziendeSyncAll, openNotifiedCase } from './subsystems.ts';

/** Chooses the type of a new document, and confirms its header. */
async function confirmNewOrder(): Promise<void> {
  await button('ORD - Ordine').click();
  await button(text('mob.G_Salva')).click();
  await expect.poll(() => activeScreen.value?.id).toBe('idEditDoc');
}

test('an order keeps its customer, prices and total while a notified case opens the order of another customer above it', async () => {
  await logInTo(db, 1);
  await idS_eseguiAziendeSyncAll(db, [1]);
  show();
  void attempt(() => newDocument(db, { subject: { tipo: 'S', id: '105' } }));
  await confirmNewOrder();
  await button(text('mob.Doc_Articoli')).click();
  await button(text('mob.Rub_VisualizzaTutti')).click();
  await expect.poll(() => document.querySelector('.article')).toBeTruthy();
  const [list, article] = [activeScreen.value!, document.querySelector<HTMLElement>('.article')!];
  const price = article.querySelector('.price .amount')!.textContent;

  void openNotifiedCase(db, 100_001, 1); // of customer 104, for whom everything costs something else
  await button(text('mob.Pra_Documenti')).click();
  await button(text('mob.Doc_NuovoDoc')).click();
  await confirmNewOrder();
  while (activeScreen.value !== list) await back();
  article.querySelector<HTMLElement>('.quantity')!.click();
  for (const key of ['3', 'OK']) await button(key).click();

  const written = () => db.select<{ unitario: Amount; tot_imp: Amount }>(sql`
    SELECT id_sogg, qta, unitario, tot_imp FROM documenti LEFT JOIN documenti_r ON id_testa_app = id_app WHERE modificato_sn = 'S' ORDER BY nr_doc_web`);
  await expect.poll(written).toMatchObject([{ id_sogg: '105', qta: 3 }, { id_sogg: '104', qta: null, tot_imp: 0 }]);
  const [first] = await written();
  expect(price).toContain(formatted(first!.unitario));
  expect(list.querySelector('document-label')!.textContent).toContain(formatted(first!.tot_imp));
});
