import { html } from 'lit';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../test/page.ts';
import { back } from '../stack.ts';
import './numpad-field.ts';
import type { NumpadField } from './numpad-field.ts';

const press = async (...keys: string[]) => {
  for (const key of keys) await page.elementLocator(document.querySelector(`[data-key="${key}"]`)!).click();
};
const field = page.getByRole('button', { name: 'Quantity' });

test('the form hears of each key, may answer it, and gets the value without a last point', async () => {
  const heard: string[] = [];
  const atMost = (field: NumpadField, value: string, key: string): void => {
    heard.push(`${key}: ${value}`);
    if (Number(value) > 50) field.value = 50;
  };
  show(() => html`<numpad-field label="Quantity" .value=${0} .validateFn=${atMost}></numpad-field>`);
  await field.click();
  await press('1', '2', '3', 'cancel', '.', 'ok');
  expect(heard).toEqual(['1: 1', '2: 12', '3: 123', 'cancel: 5', '.: 5.', 'done: 5']);
  await expect.element(field).toHaveTextContent('5.');
});

test('a tap beside the keypad leaves the text as typed; only who asks for it is told', async () => {
  const heard: string[] = [];
  const told = (_: NumpadField, value: string, key: string): void => { if (key === 'done') heard.push(value); };
  show(() => html`
    <numpad-field label="Start" tipo="TIME" .value=${'95'} .validateFn=${told}></numpad-field>
    <numpad-field label="End" tipo="TIME" .value=${'95'} .validateFn=${told} validateOnNumpadHide></numpad-field>`);
  for (const name of ['Start', 'End']) {
    await page.getByRole('button', { name }).click();
    await press('0');
    await back();
    await expect.poll(() => document.querySelector('ion-modal')).toBeNull();
    await expect.element(page.getByRole('button', { name })).toHaveTextContent('950');
  }
  expect(heard).toEqual(['950']);
});

test('two thumbs lose no key, though the browser makes no click of touches that overlap; a single touch counts once', async () => {
  show(() => html`<numpad-field label="Quantity"></numpad-field>`);
  await field.click();
  const lifted = (key: string, cancelable = true) => document.querySelector(`[data-key="${key}"]`)!.dispatchEvent(new TouchEvent('touchend', { cancelable }));
  expect([lifted('1'), lifted('2')]).toEqual([false, false]); // no click follows
  lifted('3', false); // the end of a scroll
  await expect.element(field).toHaveTextContent('12');
});
