import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { company } from '#core/company/company.ts';
import { db } from '#database/db.ts';
import { insert } from '#database/insert.ts';
import { open } from '#ui/stack.ts';
import { button } from '../../../test/page.ts';
import { importCatalogue } from '../download/catalogue.ts';
import { idAggContr_checkDbVer } from '../schema/upgrade.ts';
import './screens/price-list.ts';
import './screens/quota-filter.ts';

async function type(label: string, digits: string): Promise<void> {
  await page.getByRole('button', { name: label }).click();
  for (const digit of digits) await button(digit).click();
  await button('OK').click();
}

test('the price list is narrowed by hotel and price; a lowest price above the highest one is refused', async () => {
  await idAggContr_checkDbVer(db);
  await insert(db, 'aziende', [{ id_az_mrv: 3, cod_ditta: 'HV3', ambiente: 'E', azdef: 'S' }]);
  await insert(db, 'per_hlv_hotel', [{ cod: 'H1', desc: 'Alfa' }, { cod: 'H2', desc: 'Beta' }]);
  company.value = { ...company.value, id: 3, code: 'HV3' };
  const elements = ([['1', 'H1', 'Alfa', 5000], ['2', 'H1', 'Alfa', 900], ['3', 'H2', 'Beta', 5000]] as const).map(([ir, hotel, name, pi]) =>
    ({ ir, cdd: 'HV3', ca: `${hotel}.${ir}.A;Suite`, cs: [{ c: hotel, d: name, ct: 'HOTEL' }], ip: '1;2', di: 1, pi }));
  await importCatalogue(db, 3, { conthv: elements });
  void open('idListiniHlvPanel');
  const rows = page.getByRole('heading', { level: 3 });
  await expect.poll(() => rows.elements().length).toBe(3);

  await button(text('mob.Plan_Filtro')).click();
  await button(text('mob.Cohv_Hotel')).click();
  await page.getByRole('option', { name: 'H1 - Alfa' }).click();
  const [lowest, highest] = (['mob.G_Da', 'mob.G_A'] as const).map((end) => `${text('mob.Cohv_Prezzo')} - ${text(end)}`) as [string, string];
  await type(highest, '6000');
  await type(lowest, '7000');
  await expect.element(page.getByText(`${text('mob.Cohv_ValoreNonValido')} (MAX: 6.000,00)`)).toBeVisible();
  await button(text('mob.G_Ok')).click();
  await type(lowest, '');
  await expect.element(page.getByRole('button', { name: lowest })).toHaveTextContent('6.000,00');
  await button(text('mob.Ris_Ricerca')).click();
  await expect.poll(() => rows.elements().length).toBe(0);
});
