import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { newDocument } from '#document-editor/new-document.ts';
import { openDocument } from '#document-editor/open-document.ts';
import { duplicateDocument } from '#documents/erp-actions.ts';
import { idO_apriDocInCorso } from '#documents/open.ts';
import { attempt } from '#ui/act.ts';
import { activeScreen, find } from '#ui/stack.ts';
import { logInTo } from '../../../test/log-in.ts';
import { button, goBack, show } from '../../../test/page.ts';
import { idS_eseguiAziendeSyncAll } from '../../app/subsystems.ts';
import { notePricesChange } from './missing.ts';

const question = page.getByText(text('mob.Doc_MissingPrices'));

/** Answers the question, and waits until it is gone. */
async function answer(word: 'mob.G_Yes' | 'mob.G_No'): Promise<void> {
  await expect.element(question).toBeVisible();
  await button(text(word)).click();
  await expect.element(question).not.toBeInTheDocument();
}

const leave = async (): Promise<void> => {
  while (activeScreen.value?.id !== 'testPage') await goBack();
};

test('as long as prices are missing, the user is asked once before an order is written, opened or copied, and never when all are there', async () => {
  await logInTo(db, 1);
  await idS_eseguiAziendeSyncAll(db, [1]);
  show();
  const write = async (): Promise<void> => {
    void attempt(() => newDocument(db, { subject: { tipo: 'S', id: '105' } }));
    await button('ORD - Ordine').click();
  };
  const last = async (): Promise<number> => (await db.select<{ id: number }>(sql`SELECT max(id_app) AS id FROM documenti WHERE id_doc_erp = ''`))[0]!.id;
  const orders = async (): Promise<number> => (await db.select(sql`SELECT id_app FROM documenti`)).length;
  await write();
  await button(text('mob.G_Salva')).click(); // nothing was asked
  await expect.poll(() => find('idEditDoc')).toBeDefined();
  await leave();

  notePricesChange(1);
  await write();
  await answer('mob.G_No');
  expect(activeScreen.value?.id).toBe('testPage');
  await write();
  await answer('mob.G_Yes');
  await button(text('mob.G_Salva')).click();
  await button(text('mob.Doc_Articoli')).click();
  await button(text('mob.Rub_VisualizzaTutti')).click();
  await expect.poll(() => document.querySelector('.article .quantity')).not.toBeNull();
  document.querySelector<HTMLElement>('.article .quantity')!.click();
  for (const key of ['3', 'OK']) await button(key).click();
  await expect.poll(() => db.select(sql`SELECT id_testa_app FROM documenti_r WHERE qta = 3 AND id_rigo_mrv IS NULL`)).toHaveLength(1);
  await leave();

  void attempt(async () => openDocument(db, { id: await last() }));
  await answer('mob.G_Yes');
  await expect.poll(() => find('idEditDoc')).toBeDefined();
  await leave();

  const id = await last();
  await db.run(sql`UPDATE documenti SET id_doc_erp = 'E99' WHERE id_app = ${id}`);
  const source = (await idO_apriDocInCorso(db, { id }))!;
  const before = await orders();
  void attempt(() => duplicateDocument(db, source));
  await answer('mob.G_No');
  expect(await orders()).toBe(before);
  void attempt(() => duplicateDocument(db, source));
  await answer('mob.G_Yes');
  await button(text('mob.G_Ok')).click();
  await expect.poll(() => find('idEditDoc')).toBeDefined();
  expect(await orders()).toBe(before + 1);
});
