import { expect, test } from 'vitest';
import { drawn } from './drawn.ts';
import { masked } from './mask.ts';
import { counted } from './progress-bars.ts';

const shown = () => [...document.querySelectorAll<HTMLElement>('.progress')].map((bar) => bar.innerText.trim().split('\n').at(-1));

test('two parts of a job share a bar, which is removed when all is done, also after a failure', () => masked('Loading', async () => {
  let images!: (items?: number) => void;
  let fail!: (error: Error) => void;
  let end!: () => void;
  const [first, second, prices] = [
    counted('mob.Load_ScaricoImg', 3, (done) => new Promise((_, reject) => { images = done; fail = reject; })),
    counted('mob.Load_ScaricoImg', 1, async (done) => done()),
    counted('mob.Load_ScaricoPrezzi', 2, (done) => new Promise<void>((resolve) => { done(); end = resolve; })),
  ];
  await second;
  await expect.poll(shown).toEqual(['25%', '50%']);
  end();
  images(2);
  await expect.poll(shown).toEqual(['75%']);
  fail(new Error('line lost'));
  await expect(first).rejects.toThrow('line lost');
  await prices;
  await expect.poll(shown).toEqual([]);
  await counted('mob.Load_ScaricoImg', 0, async () => expect.poll(shown).toEqual([]));
  expect(document.querySelector('progress-bars')!.childElementCount).toBe(0); // nothing covers the home bar
}));

test('a job behind the page covers no buttons', () => counted('mob.Load_ScaricoInfo', 1, async () => {
  await drawn();
  expect(document.querySelector('.progress')!.checkVisibility()).toBe(false);
}));
