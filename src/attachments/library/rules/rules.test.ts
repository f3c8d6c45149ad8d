import { expect, test } from 'vitest';
import { withHeadings } from './headings.ts';
import { isLeaf, turned, visibleNodes, type FilterNode } from './tree.ts';

test('above a publication stands what differs from the one before', () => {
  const places = [['Sales', 'Prices', '2026'], ['Sales', 'Prices', '2026'], ['Sales', 'Prices', '2027'], ['Sales', 'Terms', '2027'], ['Service', 'Terms', ''], ['Service', 'Terms', '']];
  const entries = withHeadings(places.map(([area, sot_area, sot_sot_area]) => ({ area: area!, sot_area: sot_area!, sot_sot_area: sot_sot_area! })));
  expect(entries.map(({ headings }) => headings.map(({ level, title }) => `${level} ${title}`).join())).toEqual(
    ['0 Sales,1 Prices,2 2026', '', '2 2027', '1 Terms,2 2027', '0 Service,1 Terms', '']);
});

test('unfolding shows the next level only; folding hides everything below', () => {
  const nodes = [['Lifts', 0], ['Doors', 1], ['Locks', 2], ['Ropes', 1], ['Law', 0]].map(([desc, livello], i) => ({ id_filtro: i, padre: null, desc, livello }) as FilterNode);
  const [lifts, doors] = nodes as [FilterNode, FilterNode];
  const seen = (unfolded: ReadonlySet<FilterNode>): string => visibleNodes(nodes, unfolded).map(({ desc }) => desc).join();
  const one = turned(nodes, new Set(), lifts);
  const two = turned(nodes, one, doors);
  const again = turned(nodes, turned(nodes, two, lifts), lifts);
  expect([new Set<FilterNode>(), one, two, again].map(seen)).toEqual(['Lifts,Law', 'Lifts,Doors,Ropes,Law', 'Lifts,Doors,Locks,Ropes,Law', 'Lifts,Doors,Ropes,Law']);
  expect(nodes.filter((node) => isLeaf(nodes, node)).map(({ desc }) => desc)).toEqual(['Locks', 'Ropes', 'Law']);
});
