import { html } from 'lit';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { show } from '../../test/page.ts';
import { markup } from './markup.ts';

test("markup from the server keeps its look, but can't leave the page, cover it or use names of the app", async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  show(() => html`
    <button id="save">Save</button>
    ${markup(`
      <style>button { display: none }</style>
      <form action="https://elsewhere.example"><b style="color: red">New</b> prices<input name="q"><button>Go</button></form>
      <p id="save" class="progress-stack" onclick="document.title = 'ran'">Text</p>
      <a href="https://news.example/" style="position: fixed; inset: 0">Read on</a>
      <a href="www.news.example">Without its beginning</a>`)}`);
  await expect.element(page.getByText('New')).toBeVisible();
  expect(document.querySelectorAll('.markup :is(style, form, input, button, [id], [class], [onclick])')).toHaveLength(0);
  expect(getComputedStyle(document.querySelector('.markup b')!).color).toBe('rgb(255, 0, 0)');
  expect(document.elementFromPoint(...middle('#save'))!.id).toBe('save'); // otherwise the link would cover the whole app

  document.querySelector<HTMLElement>('[href^="www"]')!.click(); // the other link lies over it
  await page.getByText(text('mob.G_AddressRefused')).click();
  await page.getByRole('button', { name: text('mob.G_Ok') }).click();
  await page.getByRole('link', { name: 'Read on' }).click();
  expect(opened.mock.calls).toEqual([['https://news.example/', '_blank', 'noopener']]);
});

const middle = (selector: string): [number, number] => {
  const { left, top, width, height } = document.querySelector(selector)!.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
};
