import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { show } from '../../test/page.ts';
import { searchField } from './search-field.ts';

const field = (name: string) => page.getByLabelText(name);
const place = (name: string) => page.getByText(name, { exact: true }).element().getBoundingClientRect();
const typed = () => document.activeElement as HTMLInputElement;

function showForm(): void {
  show(() => html`
    <header class="bar"><h1>Customer</h1></header>
    <div class="panel-body">${['Name', 'Street', 'Town', 'Code', 'Bank', 'Note', 'Agent'].map((name) => html`
      <label class="field"><span class="label">${name}</span>${name === 'Note' ? html`<textarea></textarea>` : html`<input />`}</label>`)}</div>
    <footer class="foot"><div class="panel-foot"><button type="button" class="btn main">Save</button></div></footer>`);
}

test.for([[360, 304], [844, 175]] as const)('a field is visible with its label above the keyboard, and so is the button that saves: %i × %i', async ([width, height]) => {
  onTestFinished(() => page.viewport(390, 844));
  showForm();
  await field('Agent').click();
  await page.viewport(width, height);
  await expect.poll(() => [place('Customer').bottom < place('Agent').top, typed().getBoundingClientRect().bottom < place('Save').top, place('Save').bottom < height])
    .toEqual([true, true, true]);
});

test('Enter leads to the next field, begins a new line in a longer text, and closes the keyboard after the last field', async () => {
  showForm();
  await field('Bank').click();
  expect(typed().getAttribute('enterkeyhint')).toBe('next');
  await userEvent.keyboard('{Enter}{Enter}');
  expect(typed().value).toBe('\n');
  await field('Agent').click();
  expect(typed().getAttribute('enterkeyhint')).toBe('done');
  await userEvent.keyboard('{Enter}');
  expect(typed().localName).not.toBe('input');
});

test('scrolling through what was found closes the keyboard, but not scrolling through the fields of a form', async () => {
  show(() => html`
    ${searchField({ placeholder: 'Search', typed: signal(''), search: () => {} })}
    <div class="scroll"><label class="field"><span class="label">Quantity</span><input /></label></div>`);
  const isOpenAfterScrolling = async (role: string) => {
    await page.getByRole(role).click();
    page.getByText('Quantity').element().dispatchEvent(new Event('touchmove', { bubbles: true }));
    return typed().localName === 'input';
  };
  expect([await isOpenAfterScrolling('textbox'), await isOpenAfterScrolling('searchbox')]).toEqual([true, false]);
});
