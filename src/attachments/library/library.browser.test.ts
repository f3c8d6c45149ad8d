import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { open } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { button } from '../../../test/page.ts';
import './screens/library-filter.ts';
import './screens/library.ts';

const titles = () => expect.poll(() => Array.from(document.querySelectorAll('#listDocz .row-title'), (title) => title.textContent.trim()));

test('publications are found by category, keywords and title; whoever has no connection is told so', async () => {
  company.value = { ...company.value, id: 1 };
  await logIn(db, 'missing=getDocumentazT');
  void open('idPanelDocz');
  await expect.element(page.getByText('DOCZ')).toBeVisible();
  address.value = serverAddress();
  await button(text('mob.G_Riprova')).click();
  await titles().toHaveLength(9);

  await button(text('mob.Docz_FiltriDocz')).click();
  await button('Commerciale').first().click();
  await button('Novità').click();
  await button(text('mob.Ris_Ricerca')).click();
  await titles().toEqual(['Anticipazioni del nuovo listino']);

  await page.getByRole('button', { name: text('mob.Docz_FiltriDocz') }).click();
  await page.getByRole('textbox', { name: text('mob.Docz_TestoRicerca') }).fill('LISTINO '); // a keyboard adds a blank after a word that it suggests
  await button(text('mob.Ris_Ricerca')).click();
  await titles().toHaveLength(3);
});
