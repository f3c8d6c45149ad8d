import { expect, test } from 'vitest';
import { inkBox } from './ink.ts';

test('the box of a signature is as large as its ink with a margin, also at the edge of the pad, and without ink there is none', () => {
  const data = new Uint8ClampedArray(20 * 10 * 4);
  expect(inkBox({ data, width: 20, height: 10 })).toBeUndefined();
  for (const [x, y] of [[3, 0], [12, 7]] as const) data[(y * 20 + x) * 4 + 3] = 1;
  expect(inkBox({ data, width: 20, height: 10 })).toEqual({ x: -2, y: -5, width: 19, height: 17 });
});
