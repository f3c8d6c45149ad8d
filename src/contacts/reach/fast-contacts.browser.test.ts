import { beforeEach, expect, test } from 'vitest';
import { page, server } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { find, open } from '#ui/stack.ts';
import type { PersonRecord } from '../record.ts';
import { storePeople } from '../store.ts';
import { idRubr_getAnagrafica } from '../subject.ts';
import { idExt_FastContactOpenPopup, idExt_getContacts } from './fast-contacts.ts';
import type { Way } from './rules/ways.ts';
import './screens/fast-contacts.ts';

/** A customer with two contact persons of the same name, and a prospect with the same id and one contact person. Another company has other numbers for them. */
beforeEach(async () => {
  const zoe: PersonRecord = { ti: 'C', idc: 1, fn: 'Rossi', ln: 'Zoe', mis: '104', ma: 'Buyer', cp: '333 1', em: 'zoe@acme.example' };
  for (const company of [2, 1]) {
    const lstem = [{ email: 'orders@acme.example', destp: 'Orders', nota: 'no calls' }];
    await storePeople(db, [{ ti: 'S', ids: '104', fn: 'Acme', ln: 'Ltd', op: `02 ${company}`, lstem }], company);
    await storePeople(db, [{ ti: 'P', idc: 104, fn: 'Verdi' }], company);
    const ada: PersonRecord = { ti: 'C', idc: 3, fn: 'Neri', ln: 'Ada', mi: 104, cp: '333 3' };
    await storePeople(db, [zoe, { ...zoe, idc: 2, fn: 'ROSSI', ma: 'Manager', cp: '333 2' }, ada], company);
  }
});

const inWords = (ways: readonly Way[]): string[] =>
  ways.map(({ dato, carica, des_tipo_indirizzo, nota }) => [dato?.trim(), carica, des_tipo_indirizzo, nota].filter(Boolean).join(' / '));

test('the numbers of the customer come first, then those of its contact persons, each once', async () => {
  expect(inWords(await idExt_getContacts(db, 'S', '104', 1))).toEqual([
    'Acme Ltd', '02 1', 'orders@acme.example / Orders / no calls', 'Zoe Rossi / Buyer, Manager', '333 1', 'zoe@acme.example', '333 2',
  ]);
  expect(inWords(await idExt_getContacts(db, 'P', 104, 1))).toEqual(['Verdi', 'Ada Neri', '333 3']);
});

test('a tap leads from a contact person to the company, and another one back', async () => {
  const [ada] = await idRubr_getAnagrafica(db, 'C', 3, 1);
  void idExt_FastContactOpenPopup(db, ada!);
  await page.getByRole('button', { name: 'Ada Neri' }).click();
  await expect.element(page.getByText('Verdi')).toBeVisible();
  await page.getByRole('button', { name: text('mob.Cohv_Indietro') }).click();
  await expect.element(page.getByText('333 3')).toBeVisible();
});

// Only Chromium tells which link was opened.
test.runIf(server.browser === 'chromium')('the user chooses whether to call a mobile number or to write to it', async () => {
  const opened: string[] = [];
  const listen = (event: NavigateEvent): void => {
    opened.push(event.destination.url);
    event.preventDefault();
  };
  navigation.addEventListener('navigate', listen);
  const [ada] = await idRubr_getAnagrafica(db, 'C', 3, 1);
  void idExt_FastContactOpenPopup(db, ada!);
  for (const answer of ['mob.G_Annulla', 'mob.Rubr_SMS', 'mob.Rubr_Chiamata'] as const) {
    await page.getByRole('button', { name: '333 3' }).click();
    await page.getByRole('button', { name: text(answer) }).click();
    await expect.element(page.getByRole('button', { name: text(answer) })).not.toBeInTheDocument();
  }
  navigation.removeEventListener('navigate', listen);
  expect(opened).toEqual(['sms:3333', 'tel:3333']);
});

test('people that were chosen for a case have a heading of their own', async () => {
  const ways = await idExt_getContacts(db, 'S', '104', 1);
  void open('FastContactPanel', { titoloContattiSel: 'Of the case', ways: ways.map((way, i) => ({ ...way, sn_contatto_sel: i < 2 ? 'S' : 'N' } as const)) });
  await expect.element(page.getByText('Of the case')).toBeVisible();
  const headings = [...find('FastContactPanel')!.querySelectorAll('h3.section')].map(({ textContent }) => textContent.trim().replace(/\s+/g, ' '));
  expect(headings).toEqual(['Of the case', 'Acme Ltd', text('mob.Pra_AltriContatti'), 'Zoe RossiBuyer, Manager']);
});
