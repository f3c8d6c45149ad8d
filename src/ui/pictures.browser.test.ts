import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { show } from '../../test/page.ts';
import './pictures.ts';
import { back, open } from './stack.ts';

const drawing = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="60" height="30"><rect width="60" height="30"/></svg>')}`;

test('a picture is shown in its own shape, a missing one says so, and both ways back lead to the page', async () => {
  show();
  document.documentElement.style.setProperty('--ion-safe-area-top', '50px'); // a notch covers the top, and takes no taps
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  for (const leave of [back, () => page.getByRole('button', { name: text('mob.G_Close') }).click()]) {
    const left = open('pictures', { pictures: [drawing, '/missing.png'], at: 0 });
    const shape = () => document.querySelector<HTMLElement>('.pswp__img')?.getBoundingClientRect();
    await expect.poll(() => (shape() ? shape()!.width / shape()!.height : 0)).toBeCloseTo(2, 1);
    await page.getByRole('button', { name: text('mob.Cohv_Avanti') }).click();
    await expect.element(page.getByText(text('mob.G_ImpossibileCaricareDati'))).toBeVisible();
    expect(page.getByRole('button', { name: text('mob.G_Close') }).element().getBoundingClientRect().top).toBe(50);
    await leave();
    await left;
    expect(document.querySelector('.pswp')).toBeNull();
  }
});
