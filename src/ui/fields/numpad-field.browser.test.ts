import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { live } from 'lit/directives/live.js';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { keypadOpened, show } from '../../../test/page.ts';
import { idS_mostraMessaggio } from '../dialogs.ts';
import type { Changed } from '../pieces.ts';
import { back } from '../stack.ts';
import { typeNumber, type NumpadField } from './numpad-field.ts';

const press = async (...keys: string[]) => {
  for (const key of keys) await page.getBySelector(`[data-key="${key}"]`).click();
};
const field = page.getByRole('button', { name: 'Quantity' });

test('the form is told of each key and can change the value, which is stored without a final point', async () => {
  const heard: string[] = [];
  const atMost = (field: NumpadField, value: string, key: string): void => {
    heard.push(`${key}: ${value}`);
    if (Number(value) > 50) field.value = 50;
  };
  show(() => html`<numpad-field label="Quantity" .value=${0} .validateFn=${atMost}></numpad-field>`);
  await field.click();
  await press('1', '2', '3', 'cancel', '.', 'ok');
  expect(heard).toEqual(['1: 1', '2: 12', '3: 123', 'cancel: 5', '.: 5.', 'done: 5']);
  await expect.element(field).toHaveTextContent('5,');
});

test('a number has its decimals, but not while it is typed', async () => {
  show(() => html`<numpad-field label="Quantity" unit="€" .value=${1890.5} decimals="2"></numpad-field>`);
  await expect.element(field).toHaveTextContent('1.890,50€');
  await field.click();
  await press('5');
  await expect.element(field).toHaveTextContent('1890,55€');
  await press('ok');
  await expect.element(field).toHaveTextContent('1.890,55€');
});

test('what was typed counts however the keypad closes; "done" is reported only if the form wants to know', async () => {
  const heard: string[] = [];
  const told = (_: NumpadField, value: string, key: string): void => { if (key === 'done') heard.push(value); };
  const changed = ({ target }: Changed<NumpadField>): void => { heard.push(`${target.label}: ${target.minutes}`); };
  show(() => html`
    <numpad-field label="Start" tipo="TIME" .value=${'95'} .validateFn=${told} @ionChange=${changed}></numpad-field>
    <numpad-field label="End" tipo="TIME" .value=${'95'} .validateFn=${told} @ionChange=${changed} validateOnNumpadHide></numpad-field>`);
  for (const [name, ...keys] of [['Start'], ['Start', '0'], ['End', '0']] as const) {
    await page.getByRole('button', { name }).click();
    await press(...keys);
    await back();
    await expect.poll(() => document.querySelector('.frame')).toBeNull();
    await expect.element(page.getByRole('button', { name })).toHaveTextContent(`95${keys.join('')}`);
  }
  expect(heard).toEqual(['Start: 590', '950', 'End: 590']);
});

test('a form that is drawn again while the user types takes nothing away', async () => {
  const price = signal(5);
  show(() => html`<numpad-field label="Quantity" .value=${live(7)} unit=${price.value}></numpad-field>`);
  await field.click();
  await press('1');
  price.value = 6;
  await expect.element(field).toHaveTextContent('6');
  await press('2');
  await expect.element(field).toHaveTextContent('7126');
});

test('no key is lost when two thumbs type, although the browser reports no clicks for touches that overlap; a single touch counts once', async () => {
  show(() => html`<numpad-field label="Quantity"></numpad-field>`);
  await field.click();
  const lifted = (key: string, cancelable = true) => document.querySelector(`[data-key="${key}"]`)!.dispatchEvent(new TouchEvent('touchend', { cancelable }));
  expect([lifted('1'), lifted('2')]).toEqual([false, false]); // the click is prevented
  lifted('3', false); // the end of a scroll
  await expect.element(field).toHaveTextContent('12');
});

test.each([
  ['on a phone', 390, 844, 'end'],
  ['above its field', 1180, 820, 'end'],
  ['below its field', 1180, 820, 'start'],
])('no notice covers a key of the keypad %s, whether it was there before or comes while the user types', async (_, width, height, place) => {
  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(width, height);
  show(() => html`<div style="flex: 1; align-content: ${place}"><numpad-field label="Quantity"></numpad-field></div>`);
  const covered = (): Element[] => [...document.querySelectorAll('.key')].filter((key) => {
    const { x, y, width, height } = key.getBoundingClientRect();
    return !key.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
  await idS_mostraMessaggio('Sent', 60_000);
  await field.click();
  await expect.element(page.getByRole('button', { name: 'OK' })).toBeVisible();
  await expect.poll(covered).toEqual([]);
  await idS_mostraMessaggio('Not sent', 60_000);
  await expect.poll(covered).toEqual([]);
});

test('a number can be asked for and typed on a keyboard; if nothing changes there is no answer', async () => {
  const ask = () => typeNumber({ anchor: document.getElementById('screens')!, label: 'Copies', value: 1, tipo: 'SCO' });
  const copies = ask();
  await keypadOpened();
  await userEvent.keyboard('{Delete}3{Backspace}12,5-{Enter}');
  expect(await copies).toBe('-12.5');
  for (const [keys, answer] of [['{Enter}', '1'], ['{Escape}', undefined]] as const) {
    const number = ask();
    await keypadOpened();
    await userEvent.keyboard(keys);
    expect(await number).toBe(answer);
  }
});

test('the row that is filled in stays visible above the keypad, which shows its sum, also on a phone with a home bar', async () => {
  document.documentElement.style.setProperty('--ion-safe-area-bottom', '34px');
  onTestFinished(() => { document.documentElement.style.removeProperty('--ion-safe-area-bottom'); });
  const rows = (count: number) => Array.from({ length: count }, (_, i) => html`<div class="row">${i}</div>`);
  show(() => html`<div class="scroll">${rows(15)}<div class="row"><numpad-field bare label="Quantity" .sum=${(typed: string) => typed.repeat(2)}></numpad-field></div></div>`);
  await field.click();
  await expect.poll(() => document.querySelector('.keypad')?.getBoundingClientRect().bottom).toBe(innerHeight - 34);
  await expect.poll(() => document.querySelector('.keypad')!.getBoundingClientRect().top - field.element().getBoundingClientRect().bottom).toBeGreaterThan(0);
  await press('4');
  await expect.element(page.getByRole('status')).toHaveTextContent('Quantity444');
});
