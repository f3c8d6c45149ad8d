import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { text } from '#base/texts.ts';
import { act } from '#ui/act.ts';
import { drawn } from '#ui/drawn.ts';
import { open } from '#ui/stack.ts';
import { show } from '../../../test/page.ts';
import './screens/signature-pad.ts';

/** Draws a line on the pad, in pixels from its corner. The pad reads a point every 16 ms. */
async function draw(...points: (readonly [x: number, y: number])[]): Promise<void> {
  await drawn(); // the pad has its size before anybody can touch it
  const pad = document.querySelector('canvas')!;
  const { left, top } = pad.getBoundingClientRect();
  const send = (type: string, [x, y]: readonly [number, number], buttons = 1): boolean => pad.dispatchEvent(
    new PointerEvent(type, { clientX: left + x, clientY: top + y, buttons, pointerId: 1, bubbles: true, cancelable: true }));
  send('pointerdown', points[0]!);
  for (const point of points) {
    await new Promise((resolve) => { setTimeout(resolve, 20); });
    send('pointermove', point);
  }
  send('pointerup', points.at(-1)!, 0);
}

const confirm = page.getByRole('button', { name: text('mob.G_Conferma') });
const sizeOf = async (src: string): Promise<number[]> => {
  const image = Object.assign(new Image(), { src });
  await image.decode();
  return [image.width / devicePixelRatio, image.height / devicePixelRatio];
};

test('signatures are given one after the other, and each picture is as large as its ink', async () => {
  show();
  const signatures = open('firmaPanel', { labels: ['The customer'], count: 2 });
  await expect.element(page.getByText('1/2')).toBeVisible();
  await expect.element(confirm).toBeDisabled();
  await draw([20, 20], [60, 40], [100, 50], [160, 60]);
  await confirm.click();
  await expect.element(page.getByText('2/2')).toBeVisible();
  await expect.element(confirm).toBeDisabled();
  await draw([20, 20], [21, 60], [20, 100], [20, 160]);
  await confirm.click();
  const [first, second] = await Promise.all((await signatures)!.map(sizeOf));
  expect(first![0]! / first![1]!).toBeGreaterThan(2);
  expect(second![1]! / second![0]!).toBeGreaterThan(2);
});

test('a finger that taps the button for the signature twice leaves no dot in the pad', async () => {
  show();
  const button = Object.assign(document.createElement('button'), { onclick: () => act(() => open('firmaPanel', {})) });
  document.body.append(button);
  const touch = (element: Element): unknown => element.dispatchEvent(
    new PointerEvent('pointerdown', { pointerType: 'touch', clientX: 200, clientY: 400, buttons: 1, pointerId: 1, bubbles: true, cancelable: true }));
  touch(button);
  button.click();
  await expect.poll(() => document.querySelector('canvas')).toBeTruthy();
  touch(document.querySelector('canvas')!);
  dispatchEvent(new PointerEvent('pointerup', { pointerId: 1 }));
  await drawn();
  await expect.element(confirm).toBeDisabled();
  button.remove();
});

test('who gives up is asked first, and there are no signatures', async () => {
  show();
  const signatures = open('firmaPanel', {});
  for (const [answer, isOpen] of [['mob.G_No', true], ['mob.G_Yes', false]] as const) {
    await page.getByRole('button', { name: text('mob.Doc_Annulla') }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: text(answer) }).click();
    await expect.poll(() => !!document.querySelector('canvas')).toBe(isOpen);
  }
  expect(await signatures).toBeUndefined();
});

test('a signature stays whole when a tablet is turned', async () => {
  await page.viewport(1180, 820);
  show();
  const signatures = open('firmaPanel', { count: 2 });
  await expect.element(confirm).toBeDisabled();
  const width = document.querySelector('canvas')!.clientWidth;
  const drawLine = (): Promise<void> => draw([width - 200, 40], [width - 160, 60], [width - 80, 80], [width - 40, 100]);
  await drawLine();
  await confirm.click();
  await drawLine();
  await page.viewport(820, 1180);
  await expect.poll(() => document.querySelector('canvas')!.clientWidth).toBeLessThan(width - 200);
  await confirm.click();
  const [first, second] = await Promise.all((await signatures)!.map(sizeOf));
  expect(second![0]).toBeGreaterThan(50);
  expect(second![0]! / second![1]!).toBeCloseTo(first![0]! / first![1]!, 0);
  await page.viewport(390, 844);
});

test('a signature stays when the window gets smaller, but a phone that is turned begins again', async () => {
  await page.viewport(390, 844);
  show();
  void open('firmaPanel', {});
  await expect.element(confirm).toBeDisabled();
  await draw([20, 20], [60, 40], [100, 50], [160, 60]);
  const height = document.querySelector('canvas')!.height;
  await page.viewport(390, 700);
  await expect.poll(() => document.querySelector('canvas')!.height).toBeLessThan(height);
  await expect.element(confirm).toBeEnabled();
  await page.viewport(844, 390);
  await expect.element(confirm).toBeDisabled();
  await page.viewport(390, 844);
});
