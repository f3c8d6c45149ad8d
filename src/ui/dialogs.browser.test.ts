import { html, render } from 'lit';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { ask, askText, askToDestroy, choose, chooseRecord, idExt_openDetailMenu, idOrd_openConfirm, idOrd_openConfirm_3_option, idS_mostraMessaggio, menu, onlyOrChosen } from './dialogs.ts';
import { back, find, show as showRecord } from './stack.ts';
import { show } from '../../test/page.ts';

const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();

test('an answer can open the next question at once; the back button closes none of them', async () => {
  const answers = idOrd_openConfirm('', 'Delete?').then(async (yes) => [yes, await idOrd_openConfirm_3_option('Send', 'As<br>what?', ['Draft', 'Final', 'Cancel'])]);
  await expect.element(page.getByText('Delete?')).toBeVisible();
  expect(document.querySelector('.alert-title')).toBeNull();
  await back();
  await tap(text('mob.G_Yes'));
  await tap('Final');
  expect(await answers).toEqual([true, 2]);
});

test('a question for a text starts with the given text; when it is cancelled there is no answer', async () => {
  const name = askText('Name', '', 'Ada');
  await expect.element(page.getByRole('textbox')).toHaveValue('Ada');
  await page.getByRole('textbox').fill('Bo ');
  await tap(text('mob.G_Ok'));
  expect(await name).toBe('Bo');
  const none = askText('Name', '', 'Ada');
  await tap(text('mob.G_Annulla'));
  expect(await none).toBeUndefined();
});

test('a menu opens upwards from a button at the lower right, and a tap outside chooses nothing', async () => {
  let chosen: Promise<string | undefined>;
  const open = (event: Event): void => { chosen = menu(event, { edit: 'Edit', remove: 'Remove' }); };
  render(html`<button style="position: fixed; right: 20px; bottom: 20px" @click=${open}>More</button>`, document.getElementById('screens')!);
  const button = page.getByRole('button', { name: 'More' });
  await button.click();
  const entry = page.getByRole('menuitem', { name: 'Remove' });
  await expect.element(entry).toBeVisible();
  const [at, near] = [entry.element().getBoundingClientRect(), button.element().getBoundingClientRect()];
  expect([at.bottom - near.top, at.right - near.right].map((gap) => Math.abs(gap) < 2)).toEqual([true, true]);
  await entry.click();
  expect(await chosen!).toBe('remove');

  const nothing = idExt_openDetailMenu(button.element(), {});
  await expect.element(page.getByText(`(${text('mob.G_NoData')})`)).toBeVisible();
  await page.getBySelector('.frame').click({ position: { x: 10, y: 10 } });
  expect(await nothing).toBeUndefined();
});

test('a menu or choice closes when another page comes to the front, so that nobody does to its record what was meant for the former one', async () => {
  show();
  await expect.poll(() => find('testPage')).toBeDefined();
  const chosen = [idExt_openDetailMenu(find('testPage')!, { remove: 'Remove' }), choose('What', { remove: 'Remove' })];
  await expect.poll(() => document.querySelectorAll('.option, .action-sheet-button').length).toBe(3);
  void showRecord('testPage', () => html`Another one`);
  expect(await Promise.all(chosen)).toEqual([undefined, undefined]);
  const opening = choose('What', { remove: 'Remove' });
  void showRecord('testPage', () => html`A third one`);
  expect(await opening).toBeUndefined();
});

test('a destructive entry is the last in a menu, and a destructive answer stands above the harmless one', async () => {
  const entries = { remove: { text: 'Remove', danger: true }, edit: 'Edit', send: { text: 'Send', disabled: true } };
  const fromMenu = idExt_openDetailMenu(document.getElementById('screens')!, entries);
  const items = page.getByRole('menuitem');
  await expect.poll(() => items.elements().map((item) => item.textContent!.trim())).toEqual(['Edit', 'Send', 'Remove']);
  await expect.element(items.nth(1)).toBeDisabled();
  await items.last().click();
  const fromSheet = choose('What', entries);
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeDisabled();
  await tap('Remove');
  expect([await fromMenu, await fromSheet]).toEqual(['remove', 'remove']);

  const isSure = askToDestroy('Stock', 'Delete?', 'Delete');
  await expect.element(page.getByRole('button', { name: 'Delete' })).toBeVisible();
  const [red, harmless] = [...document.querySelectorAll('.alert-button')];
  expect([harmless!.className.includes('main'), red!.getBoundingClientRect().bottom < harmless!.getBoundingClientRect().top]).toEqual([true, true]);
  await tap('Delete');
  expect(await isSure).toBe(true);
});

test('records are offered in their own order, whatever their ids are, and a single one needs no question', async () => {
  const lists = [{ id: 9, name: 'Retail' }, { id: 2, name: 'Trade' }];
  const chosen = chooseRecord('Price list', lists, ({ name }) => name);
  await expect.poll(() => [...document.querySelectorAll('.action-sheet-button')].map(({ textContent }) => textContent!.trim())).toEqual(['Retail', 'Trade', text('mob.G_Annulla')]);
  await tap('Trade');
  expect([await chosen, await onlyOrChosen('Price list', lists.slice(0, 1), ({ name }) => name)]).toEqual([lists[1], lists[0]]);
});

test('a notice replaces the one before, stands above the foot of the page, and is closed by a tap', async () => {
  let taps = 0;
  show(() => html`<div class="scroll"></div><footer class="foot"><button style="width: 100%; height: 60px" @click=${() => taps++}>Next</button></footer>`);
  await idS_mostraMessaggio('Here', 60_000);
  await tap('Next');
  expect(taps).toBe(1);
  await idS_mostraMessaggio('Sent');
  await idS_mostraMessaggio('Stored<br>for later', 10_000, 'center');
  await expect.poll(() => [...document.querySelectorAll('ion-toast')].map(({ message }) => message)).toEqual(['Stored\nfor later']);
  const answer = idOrd_openConfirm_3_option('', 'Send?', ['Temporary', 'Confirmed', 'Cancel']);
  await tap('Temporary'); // the notice is at the same place, but behind it
  expect(await answer).toBe(1);
  await page.getByText('Stored').click();
  await expect.poll(() => document.querySelector('ion-toast')).toBeNull();
});

test('a box without buttons of its own has an OK button', async () => {
  const answer = ask('Done', '');
  await tap(text('mob.G_Ok'));
  expect(await answer).toBe('ok');
});
