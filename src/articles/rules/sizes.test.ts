import { expect, test } from 'vitest';
import { inOrder } from './sizes.ts';

test('the tenth size comes after the ninth', () => {
  const sizes = ['10', '9', '1'].map((pos) => ({ idt: `id ${pos}`, ctg: `label ${pos}`, pos }));
  expect(inOrder(sizes).map(({ pos }) => pos)).toEqual(['1', '9', '10']);
});
