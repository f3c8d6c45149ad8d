import { html } from 'lit';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { open } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import type { Attribute, TableValue, ValueSearch } from './attribute.ts';
import './parts/attribute-field.ts';
import type { AttributeField } from './parts/attribute-field.ts';
import './parts/table-value-field.ts';
import type { TableValueField } from './parts/table-value-field.ts';
import './screens/attribute-edit.ts';
import './screens/attribute-list.ts';
import './screens/attribute-search.ts';

const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
const closed = () => expect.poll(() => document.querySelector('.frame')).toBeNull();
const field = () => document.querySelector<AttributeField>('attribute-field')!;
const attribute = (tipo_dato: string, more: Partial<Attribute> = {}): Attribute => ({ id_attr_cfg: 1, titolo: 'Weight', tipo_dato, tipo_relaz: 'S', ...more });
const tree: TableValue[] = [
  { id_cfg_tab: 1, codice: null, descrizione: 'Metals', has_figli: true },
  { id_cfg_tab: 2, codice: 'AL', descrizione: 'Aluminium', id_padre: 1, des_padre: 'Metals' },
  { id_cfg_tab: 3, codice: 'FE', descrizione: 'Iron', id_padre: 1, des_padre: 'Metals' },
  { id_cfg_tab: 5, codice: 'OTH', descrizione: 'Other' },
];

test('a number can be typed, gets the decimals of its pattern, and can be changed and removed', async () => {
  let changes = 0;
  const change = () => { changes++; };
  const [weight, stored] = [attribute('N', { formato: '0.00' }), [{ codice: '2.50', descrizione: '2.50', id_ris_attr: 7 }]];
  show(() => html`<attribute-field area="RISOR" .attributo=${weight} .initValues=${stored} .onChange=${change}></attribute-field>`);
  await tap(text('mob.Doc_Modifica'));
  for (const key of ['clear', '3', 'ok']) await page.getBySelector(`[data-key="${key}"]`).click();
  await closed();
  expect(field().getValue()).toEqual([{ id_cfg_tab: null, valore: '3.00', id_ris_attr: 7 }]);
  await tap(text('mob.CD_Cancella'));
  await tap(text('mob.G_Yes'));
  await expect.element(page.getByText(text('mob.G_NoValue'))).toBeVisible();
  expect([field().getValue(), field().getEliminati(), field().changed, changes]).toEqual([[], [7], true, 2]);
});

test('a tap outside does not lose a text; blanks are no value', async () => {
  show(() => html`<attribute-field .attributo=${attribute('C', { tipo_relaz: 'N' })}></attribute-field>`);
  await tap(text('mob.G_Add'));
  await page.getByRole('textbox').fill('heavy');
  await page.getBySelector('.frame').click({ position: { x: 20, y: 20 } });
  await tap(text('mob.G_Conferma'));
  await closed();
  await tap(text('mob.G_Add'));
  await page.getByRole('textbox').fill('  ');
  await tap(text('mob.G_Conferma'));
  await closed();
  expect(field().getValue()).toEqual([{ id_cfg_tab: null, valore: 'heavy' }]);
});

test('table values are chosen in a tree, from the definition or page by page from a search', async () => {
  const asked: string[] = [];
  const search: ValueSearch = async (text, page) => {
    asked.push(`${text} ${page}`);
    return { records: page === 0 ? tree : [{ id_cfg_tab: 9, codice: 'X', descrizione: 'Last' }], last: page === 1 };
  };
  show(() => html`<attribute-field .attributo=${attribute('A', { tipo_relaz: 'N' })} .search=${search}></attribute-field>`);
  await tap(text('mob.G_Add'));
  await page.getByRole('button', { name: 'AL - Aluminium' }).click();
  await page.getByRole('button', { name: 'OTH - Other' }).click();
  await page.getByRole('button', { name: 'AL - Aluminium' }).click();
  await tap('Metals');
  await expect.element(page.getByRole('button', { name: 'AL - Aluminium' })).not.toBeInTheDocument();
  await document.querySelector('list-end')!.more();
  await page.getByRole('button', { name: 'X - Last' }).click();
  await page.getByRole('searchbox').fill('iron');
  await tap(text('mob.Attr_Ricerca'));
  await expect.poll(() => asked).toEqual([' 0', ' 1', 'iron 0']);
  expect(field().getValue()).toEqual([{ id_cfg_tab: 5, valore: 'OTH' }, { id_cfg_tab: 9, valore: 'X' }]);
});

test('a form chooses one table value, and the parent of the current one is open', async () => {
  show(() => html`<table-value-field label="Outcome" .value=${2} .cfgTabArray=${tree}></table-value-field>`);
  const outcome = page.getByRole('button', { name: /^Outcome/ });
  await expect.element(outcome).toHaveTextContent('Metals / Aluminium');
  await outcome.click();
  await page.getByRole('button', { name: 'FE - Iron' }).click();
  await closed();
  for (const emptying of ['FE - Iron', text('mob.CD_Cancella')]) {
    await expect.element(outcome).toHaveTextContent('Metals / Iron');
    await outcome.click();
    await tap(emptying);
    await closed();
    expect(document.querySelector<TableValueField>('table-value-field')!.value).toBeNull();
    document.querySelector<TableValueField>('table-value-field')!.value = 3;
  }
});

test('markup from the server is shown formatted, but its scripts do not run', async () => {
  void open('listaAttributi', { attributi: [{ titolo: 'Power', valore_esploso: '<b>12</b> kW<img src="x" onerror="document.title = 1">' }] });
  await expect.element(page.getByText('12', { exact: true })).toBeVisible();
  expect(document.querySelector('dd')!.innerHTML).not.toContain('onerror');
});
