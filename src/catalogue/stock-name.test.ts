/*
 * Checks that the word for the stock follows the company and the language. The steps build on each
 * other, because each call remembers which word it replaced.
 */
import { expect, test } from 'vitest';
import { allGlossario, text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { idCat_setCatI18N } from './stock-name.ts';

test('the stock has the name that the company gives it, and the usual one in other companies', async () => {
  const usual = text('mob.CT_Disponibilita');
  await idOrdWriteJSON('Ordini/CampCont', '1_campcont', { campcont: [{ cod: 'FUT', des: 'Coming' }, { cod: 'ESI', des: 'On hand' }] });
  company.value = { ...company.value, id: 1, settings: { ESIST: 'ESI' } };
  // The second run finds the company's name already in the texts and must not take it for the
  // usual word.
  for (const _ of [1, 2]) await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe('On hand');
  company.value = { ...company.value, id: 2 };
  await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe(usual);
  // This differs from the name set last, so it counts as the new usual word.
  allGlossario.value = { ...allGlossario.value, 'mob.CT_Disponibilita': 'Availability' }; // another language
  await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe('Availability');
});
