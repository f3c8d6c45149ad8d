import { html } from 'lit';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { dateText, monthNames } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { show } from '../../../test/page.ts';
import './date-field.ts';
import type { DateField } from './date-field.ts';
import './select-field.ts';
import './time-field.ts';
import type { TimeField } from './time-field.ts';

const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
const day = (year: number, month: number, date: number) => new Date(year, month - 1, date).getTime();
const changes: unknown[] = [];
const changed = (event: Event) => { changes.push((event.target as DateField).value); };

test('a day can be chosen in every allowed month and cleared; the form is told only of changes by the user', async () => {
  const [first, last] = [day(2026, 12, 10), day(2028, 3, 1)];
  show(() => html`<date-field label="Delivery" clearable .value=${day(2026, 12, 25)} .min=${first} .max=${last} @ionChange=${changed}></date-field>`);
  const field = page.getByRole('button', { name: 'Delivery' });
  await field.click();
  await expect.element(page.getByRole('button', { name: '9', exact: true })).toBeDisabled();
  await page.getByRole('combobox').first().selectOptions(monthNames()[1]!);
  await page.getByRole('combobox').last().selectOptions('2028');
  await tap('29');
  await expect.element(field).toHaveTextContent('29/02/2028');
  document.querySelector<DateField>('date-field')!.value = day(2027, 1, 31);
  await field.click();
  await tap(text('mob.G_NextMonth'));
  await tap('28');
  await expect.element(field).toHaveTextContent('28/02/2027');
  await field.click();
  await tap(text('mob.CD_Cancella'));
  await expect.element(field).not.toHaveTextContent('2027');
  expect(changes.splice(0).map((value) => value && dateText(value as number))).toEqual(['29/02/2028', '28/02/2027', null]);
});

test('a time is chosen on a dial of 24 hours and then of 60 minutes', async () => {
  show(() => html`<time-field label="Start" @ionChange=${changed}></time-field>`);
  const turn = async (to: number) => {
    await expect.poll(() => document.querySelector('.dial')?.clientWidth).toBeGreaterThan(0);
    const dial = document.querySelector('.dial')!;
    const width = dial.clientWidth;
    const angle = to * 2 * Math.PI;
    await page.elementLocator(dial).click({ position: { x: (width / 2) * (1 + Math.sin(angle) * 0.8), y: (width / 2) * (1 - Math.cos(angle) * 0.8) } });
  };
  for (const [hour, minute] of [[0.002, 0.25], [23 / 24, 59 / 60]] as const) {
    await page.getByRole('button', { name: 'Start' }).click();
    await turn(hour);
    await expect.poll(() => document.querySelector('.dial')?.textContent).toContain('55');
    await turn(minute);
    await tap(text('mob.Doc_Conferma'));
    await expect.poll(() => document.querySelector('.frame')).toBeNull();
  }
  expect(changes.splice(0)).toEqual([15, 1439]);
  document.querySelector<TimeField>('time-field')!.value = 485;
  await expect.element(page.getByRole('button', { name: 'Start' })).toHaveTextContent('08:05');
});

test('a value is chosen from a list; the same value again is no change', async () => {
  show(() => html`<select-field label="VAT" .value=${'22'} .options=${[['22', 'IVA 22%'], ['10', 'IVA 10%']]} @ionChange=${changed}></select-field>`);
  const field = page.getByRole('button', { name: 'VAT' });
  for (const name of ['IVA 22%', 'IVA 10%']) {
    await field.click();
    await page.getByRole('option', { name }).click();
    await expect.element(field).toHaveTextContent(name);
  }
  expect(changes.splice(0)).toEqual(['10']);
});

test('a list without values says so', async () => {
  show(() => html`<select-field label="VAT"></select-field>`);
  await page.getByRole('button', { name: 'VAT' }).click();
  await expect.element(page.getByRole('listbox')).toHaveTextContent(`(${text('mob.G_NoData')})`);
});
