import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import '#core/attributes/screens/attribute-edit.ts';
import '#core/attributes/screens/attribute-search.ts';
import { company } from '#core/company/company.ts';
import { address } from '#core/server/request.ts';
import { db } from '#database/db.ts';
import { back, find, open } from '#ui/stack.ts';
import { serverAddress } from '../../../backoffice/switches.ts';
import { logIn } from '../../../test/log-in.ts';
import { button } from '../../../test/page.ts';
import './screens/resource-filter.ts';
import './screens/resource-form.ts';
import './screens/resource-page.ts';
import './screens/resource-search.ts';
import { idRis_cercaRisorse, idRis_getRisorsa } from './server.ts';

beforeEach(async () => {
  await logIn(db);
  company.value = { ...company.value, id: 1, modules: ['_RISO'], settings: { id_utente: '7' } };
  const coords = { latitude: 45.4, longitude: 9.1 } as GeolocationCoordinates;
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) => found({ coords } as GeolocationPosition));
});

test('a resource is found by its attributes, and a change of one leaves the others as they were', async () => {
  void open('risorsePanel', {});
  await button(text('mob.Ris_Filtro')).click();
  await button('Costruttore').click();
  await button('MER - Merlo').click();
  await button(text('mob.Ris_Ricerca')).last().click();
  await button(/^M007/).click();
  const before = await idRis_getRisorsa(db, 107);
  await button(text('mob.Ris_ModificaRisorsa')).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('#refuse');
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText('Richiesta rifiutata')).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Argano nuovo');
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText('M007 - Argano nuovo')).toBeVisible();
  expect(await idRis_getRisorsa(db, 107)).toEqual({ ...before, descrizione: 'Argano nuovo' });
  await back();
  await expect.element(button(/^M007, Argano nuovo/)).toBeVisible();
});

test('a second change goes on from the first, although the resource could not be loaded in between', async () => {
  void open('risorsePanel', {});
  await page.getByRole('searchbox').fill('M003');
  await button(text('mob.Ris_Ricerca')).click();
  await button(/^M003/).click();
  address.value = serverAddress(['refused-again=getRisorsa']); // the first time is part of the save
  await button(text('mob.Ris_ModificaRisorsa')).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Argano nuovo');
  await button(text('mob.Plan_Salva')).click();
  await button(text('mob.G_Ok')).click();
  address.value = serverAddress();
  await button(text('mob.Ris_ModificaRisorsa')).click();
  await expect.element(page.getByLabelText(text('mob.Ris_Descrizione'))).toHaveValue('Argano nuovo');
});

test('a new resource is there once, with its values once, although the first answer about it was lost', async () => {
  void open('risorsePanel', {});
  await button(text('mob.Ris_creaRisorsa')).click();
  await button(new RegExp(text('mob.Ris_TipoRisorsa'))).last().click();
  await page.getByRole('option', { name: 'Veicolo' }).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Autogru #lost');
  const equip = async (what: string) => {
    await button(text('mob.G_Add')).nth(1).click();
    await page.getByLabelText(text('mob.Ris_inserireUnValore')).fill(what);
    await button(text('mob.G_Conferma')).click();
  };
  await equip('Scala');
  await button(text('mob.Plan_Salva')).click();
  await button(text('mob.G_Ok')).click();
  await equip('Gancio');
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const { records } = await idRis_cercaRisorse(db, { kind: 'S', mode: 'CD', typed: 'Autogru', conditions: [] }, 0);
  expect(records.map(({ nome_breve }) => nome_breve)).toEqual(['S205']);
  const { attributi } = await idRis_getRisorsa(db, 205);
  expect(attributi!['75']!.map(({ codice }) => codice)).toEqual(['Scala', 'Gancio']);
});

test('a search without a result ends, also if the server does not say which page is the last', async () => {
  address.value = serverAddress(['without=ultima_pagina']);
  void open('risorsePanel', {});
  await page.getByRole('searchbox').fill('Elicottero');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.element(page.getByText(text('mob.Ris_NoRisTrovata'))).toBeVisible();
});

test('what was entered for another kind of resource is not saved', async () => {
  void open('risorsePanel', {});
  await page.getByRole('searchbox').fill('M900');
  await button(text('mob.Ris_creaRisorsa')).click();
  await button(text('mob.G_Add')).first().click();
  for (const key of ['5', 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(new RegExp(text('mob.Ris_TipoRisorsa'))).last().click();
  await page.getByRole('option', { name: 'Veicolo' }).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Autogru');
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const { tipo, codice, latitudine, attributi } = await idRis_getRisorsa(db, 205);
  expect([tipo, codice, latitudine, attributi]).toEqual(['S', 'S205', undefined, {}]);
});

test('a new resource begins with what was searched for, and gets the present position', async () => {
  void open('risorsePanel', {});
  await page.getByRole('searchbox').fill('M900');
  await button(text('mob.Ris_creaRisorsa')).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Gru');
  await button(text('mob.Plan_Salva')).click();
  await expect.element(page.getByText(`${text('mob.Ris_AttributoMancante')} : Portata (kg)`)).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await button(text('mob.G_Add')).first().click();
  for (const key of ['5', 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const { latitudine, attributi } = await idRis_getRisorsa(db, 205);
  expect([latitudine, attributi!['71']![0]!.codice]).toEqual([45.4, '5']);
});

test('whoever looks for a resource of another company narrows the search with its values, and creates new resources there', async () => {
  const asked = vi.spyOn(globalThis, 'fetch');
  void open('risorsePanel', { pick: true, company: 2 });
  await button(text('mob.Ris_Filtro')).click();
  await button('Costruttore').click();
  await button('MER - Merlo').click();
  await button(text('mob.Ris_Ricerca')).last().click();
  await button(text('mob.Ris_creaRisorsa')).click();
  await button(new RegExp(text('mob.Ris_TipoRisorsa'))).last().click();
  await page.getByRole('option', { name: 'Veicolo' }).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Autogru');
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const calls = asked.mock.calls.map(([url, init]) => `${(url as string).split('/').at(-1)} ${JSON.parse(init?.body as string ?? '{}').docIn?.[0].aziende}`);
  expect([...new Set(calls)].sort()).toEqual(['getCfgRisorse 2', 'ricercaAttributi 2', 'ricercaRisorse 2', 'salvaRisorsa 2']);
});
