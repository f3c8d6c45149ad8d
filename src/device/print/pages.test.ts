import { expect, test } from 'vitest';
import type { Layout } from './layout.ts';
import { pagesOf } from './pages.ts';

const cuts = (layout: Partial<Layout>, height = 100): number[] =>
  pagesOf({ items: [], height: 250, whole: [], breaks: [], heads: [], ...layout }, height).map(({ bottom }) => bottom);

test.each<[what: string, layout: Partial<Layout>, expected: number[]]>([
  ['a long text fills page after page', {}, [100, 200, 250]],
  ['an empty text has a page, too', { height: 0 }, [0]],
  ['what must stay whole moves to the next page, with what belongs to it', { whole: [[90, 110], [80, 95]] }, [80, 180, 250]],
  ['what is higher than a page is cut', { whole: [[50, 200]] }, [100, 200, 250]],
  ['a new page begins where the template wants it', { breaks: [30] }, [30, 130, 230, 250]],
  ['the head of a table is repeated above its rows', { heads: [{ top: 10, bottom: 30, end: 250 }] }, [100, 180, 250]],
  ['a head that is higher than a page isn\'t', { heads: [{ top: 10, bottom: 120, end: 250 }] }, [100, 200, 250]],
])('%s', (_, layout, expected) => {
  expect(cuts(layout)).toEqual(expected);
});
