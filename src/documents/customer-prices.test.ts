import { expect, test } from 'vitest';
import { allGlossario, text } from '#base/texts.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { idCat_setCatI18N } from '#catalogue/stock-name.ts';
import { company } from '#core/company/company.ts';
import { insert } from '#database/insert.ts';
import { memoryDatabase } from '#database/memory.ts';
import { idOrdWriteJSON } from '#device/json-files.ts';
import { idO_preparaListiniPerInsArt } from './customer-prices.ts';
import { idO_getPrzum, idOrd_setDocInCorso } from './header.ts';

test('a customer has the currency, the flags and the unit of its first price list', async () => {
  const db = await memoryDatabase();
  company.value = { ...company.value, id: 1 };
  await insert(db, 'sog_listini', [[1, '5', 2], [1, '4', 1], [1, '3', 0], [2, '6', 1]].map(([id_az_mrv, id_listino, progressivo]) =>
    ({ id_soggetto: '7', id_az_mrv: Number(id_az_mrv), id_listino: String(id_listino), progressivo: Number(progressivo) })));
  await insert(db, 'listini', [
    { id_listino: 4, id_ditta: 1, cod_divisa: 'USD', sn_iva: 'S', fl_scon: 'S', tpum: 'S' }, { id_listino: 4, id_ditta: 2, cod_divisa: 'CHF' },
  ]);
  await idO_preparaListiniPerInsArt(db, '7', 'Rossi');
  expect(priceContext.value).toEqual({ customer: '7', name: 'Rossi', list: '4', currency: 'USD', vatIncluded: true, listDiscounts: true });
  expect(idO_getPrzum()).toBe('2');
  idOrd_setDocInCorso(true);
  await idO_preparaListiniPerInsArt(db, '8', 'Verdi');
  expect(priceContext.value).toEqual({ customer: '8', name: 'Verdi', list: null, currency: '', vatIncluded: false, listDiscounts: false });
  expect(idO_getPrzum()).toBe('2'); // that of the document
});

test('the stock has the name that the company gives it, and the usual one in other companies', async () => {
  const usual = text('mob.CT_Disponibilita');
  await idOrdWriteJSON('Ordini/CampCont', '1_campcont', { campcont: [{ cod: 'FUT', des: 'Coming' }, { cod: 'ESI', des: 'On hand' }] });
  company.value = { ...company.value, id: 1, settings: { ESIST: 'ESI' } };
  for (const _ of [1, 2]) await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe('On hand');
  company.value = { ...company.value, id: 2 };
  await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe(usual);
  allGlossario.value = { ...allGlossario.value, 'mob.CT_Disponibilita': 'Availability' }; // another language
  await idCat_setCatI18N();
  expect(text('mob.CT_Disponibilita')).toBe('Availability');
});
