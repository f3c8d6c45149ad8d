import { html } from 'lit';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../../../test/page.ts';
import type { TurningOption } from './turning-view.ts';
import './turning-view.ts';

const frames = Array.from({ length: 10 }, (_, i) => `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" id="f${i}"/>`);
const view = (...options: TurningOption[]): void => show(() => html`<turning-view style="height: 300px" .frames=${frames} .options=${options}></turning-view>`);
const at = (): number => [...document.querySelectorAll('.img')].findIndex((image) => image.matches('[data-shown]'));
const scale = (): number => new DOMMatrix(getComputedStyle(document.querySelector('.img[data-shown]')!).transform).a;
const press = (name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click();

/** A finger that goes down, moves or goes up at a place in the view. */
function finger(type: 'down' | 'move' | 'up', x: number, pointerId = 1): void {
  const target = document.querySelector('.viewer')!;
  target.setPointerCapture = () => {}; // the browser knows no such finger
  target.dispatchEvent(new PointerEvent(`pointer${type}`, { pointerId, clientX: x, clientY: 100, bubbles: true }));
}

test('one finger turns the frames, two zoom; while a frame is zoomed it moves instead, and the buttons are hidden', async () => {
  view('buttons');
  await expect.poll(at).toBe(0);
  finger('down', 100);
  for (const x of [98, 92, 86]) finger('move', x);
  finger('up', 86);
  await expect.poll(at).toBe(2);
  finger('down', 100);
  finger('down', 150, 2);
  finger('move', 200, 2);
  finger('up', 200, 2);
  await expect.poll(scale).toBe(2);
  await expect.element(page.getByRole('button').first()).not.toBeInTheDocument();
  await new Promise((later) => { setTimeout(later, 250); });
  finger('down', 100);
  for (const x of [90, 80, 60]) finger('move', x);
  finger('up', 60);
  expect(at()).toBe(2);
});

test('it turns by itself until it is paused, in either direction, and stops at the first frame', async () => {
  view('playable');
  await press('play');
  await expect.poll(at).toBeGreaterThan(2);
  await press('pause');
  const paused = at();
  await new Promise((later) => { setTimeout(later, 200); });
  expect(at()).toBe(paused);
  await press('stop');
  await expect.poll(at).toBe(0);
  await press('decrease play speed');
  await press('play direction-left');
  await press('play');
  await expect.poll(at).toBeGreaterThan(5);
});
