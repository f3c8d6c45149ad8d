import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import '#core/attributes/screens/attribute-search.ts';
import { db } from '#database/db.ts';
import { find, open } from '#ui/stack.ts';
import { logIn } from '../../../test/log-in.ts';
import { button } from '../../../test/page.ts';
import './screens/resource-filter.ts';
import './screens/resource-form.ts';
import './screens/resource-page.ts';
import './screens/resource-search.ts';
import { idRis_getRisorsa } from './server.ts';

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
});

test('what was entered for another kind of resource is not saved', async () => {
  void open('risorsePanel', {});
  await button(text('mob.Ris_creaRisorsa')).click();
  await button(text('mob.G_Add')).first().click();
  for (const key of ['5', 'ok']) await page.elementLocator(document.querySelector(`[data-key="${key}"]`)!).click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(new RegExp(text('mob.Ris_TipoRisorsa'))).last().click();
  await page.getByRole('option', { name: 'Veicolo' }).click();
  await page.getByLabelText(text('mob.Ris_Descrizione')).fill('Autogru');
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const { tipo, attributi } = await idRis_getRisorsa(db, 205);
  expect([tipo, attributi]).toEqual(['S', {}]);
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
  for (const key of ['5', 'ok']) await page.elementLocator(document.querySelector(`[data-key="${key}"]`)!).click();
  await expect.poll(() => find('numpad2')).toBeUndefined();
  await button(text('mob.Plan_Salva')).click();
  await expect.poll(() => find('risorsaEdit')).toBeUndefined();
  const { latitudine, attributi } = await idRis_getRisorsa(db, 205);
  expect([latitudine, attributi!['71']![0]!.codice]).toEqual([45.4, '5']);
});
