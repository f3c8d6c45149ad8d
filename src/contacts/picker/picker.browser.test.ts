import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import './screens/subject-picker.ts';

const rows = () => document.querySelectorAll('#listaSogAttivita .row');

async function search(wanted: string): Promise<void> {
  await page.getByRole('searchbox').fill(wanted);
  await page.getByRole('button', { name: text('mob.Ris_Ricerca') }).click();
  await expect.poll(() => rows().length).toBeGreaterThan(0);
}

test('the picker answers with the customer that is tapped; a page that failed is loaded at the next scroll', async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1 };
  const chosen = open('ricercaSoggettiProspect', {});
  await search('');
  const list = document.querySelector('#listaSogAttivita .scroll')!;
  await expect.poll(() => rows().length).toBe(20);
  address.value = serverAddress(['refused=getAnagrafica']);
  list.scrollTo(0, list.scrollHeight);
  const ok = page.getByRole('button', { name: text('mob.G_Ok') });
  await expect.element(ok).toBeVisible();
  address.value = serverAddress(); // before the message goes, because the list may scroll again at once
  await ok.click();
  await expect.poll(() => document.querySelector('list-end.spinner')).toBeNull(); // until the message is gone, a scroll loads nothing
  list.scrollTo(0, 0);
  list.scrollTo(0, list.scrollHeight);
  await expect.poll(() => rows().length).toBeGreaterThan(20); // while the list stands at its end, it may load more than one page
  expect(rows()[20]!.textContent).toContain('000121');

  await search('000104');
  await expect.poll(() => rows().length).toBe(1);
  await page.elementLocator(rows()[0]!.querySelector('.row-open')!).click();
  expect(await chosen).toMatchObject({ id_ele: '104', cod_ele: '000104', tp_ele: 'C' });
});

test.each([[true, 2], [false, 1]])('without the server the address book of the company is searched, also for prospects; new ones are only for what waits to be sent: %s', async (offline, found) => {
  company.value = { ...company.value, id: 1, settings: { PROSP: 'S' } };
  for (const [kind, id, name] of [['P', 1, 'ÈTOILE'], ['P', 2, 'ÈTOILE'], ['S', 1, 'ÈTOILE CUSTOMER'], ['P', 1, 'SOMEBODY ELSE']] as const) {
    await db.run(sql`INSERT INTO anasog (tipo, id_az_mrv, id_qel, rag_soc_1, rag_soc_ric) VALUES (${kind}, ${id}, ${id * 7}, ${name}, ${name})`);
  }
  await db.run(sql`INSERT INTO anasog (tipo, id_az_mrv, id_qel, rag_soc_1, rag_soc_ric) VALUES ('P', 1, -9, 'ÈTOILE NEW', 'ÈTOILE NEW')`);
  const chosen = open('ricercaSoggettiProspect', { offline });
  await page.getByRole('button', { name: text('mob.Att_Tipo') }).click();
  await page.getByRole('option', { name: text('mob.Att_Prospect') }).click();
  await search('ètoile');
  expect(rows()).toHaveLength(found);
  await page.elementLocator(rows()[0]!.querySelector('.row-open')!).click();
  expect(await chosen).toMatchObject({ id_ele: '7', tp_ele: 'P' });
});
