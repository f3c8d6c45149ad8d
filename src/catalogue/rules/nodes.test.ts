/*
 * Builds one small catalogue from raw records and checks two rules on it: what a node opens with,
 * and which rows the tree shows. The nodes are made once and shared by the tests, which only read
 * them.
 */
import { expect, test } from 'vitest';
import { nodeList } from '../record.ts';
import { nodesOf, visible, type CatalogueNode } from './nodes.ts';

const sent = [
  { idcat: 1, text: 'Tools', im: 'S', items: [{ idcat: 11, text: 'Hammers', im: true, leaf: true }, { idcat: 12, text: 'Saws', leaf: true }] },
  { idcat: 2, text: 'Offers', items: [{ idcat: 21, text: 'Paint', leaf: true }], txt_nodo: '{"EN": "<b>Cheap</b>"}' },
  { idcat: 3, text: 'Clothes', im: false, leaf: false, txt_nodo: 'no JSON' },
];
const nodes = nodesOf(nodeList(sent, () => {}));
/**
 * Finds a node among the rows that stand in the tree with Tools unfolded: Tools, Hammers, Saws,
 * Offers, Clothes. Paint is not one of them, so asking for it would give undefined in spite of the
 * assertion.
 */
const named = (title: string): CatalogueNode => visible(nodes, nodes[0]).find((node) => node.title === title)!;

test.each([
  ['Tools', 'nodes with pictures'],
  ['Hammers', 'articles with pictures'],
  ['Saws', 'articles'],
  ['Offers', 'articles'], // it has nodes, too, but without pictures only the tree shows them
])('%s opens with its %s', (title, expected) => {
  const { listsArticles, withPictures } = named(title);
  expect(`${listsArticles ? 'articles' : 'nodes'}${withPictures ? ' with pictures' : ''}`).toBe(expected);
});

test('the tree is unfolded down to one node; a description that is no JSON is left out', () => {
  const titles = (unfolded?: CatalogueNode): string => visible(nodes, unfolded).map(({ title }) => title).join(' ');
  expect([titles(), titles(named('Saws')), titles(named('Offers'))]).toEqual(['Tools Offers Clothes', 'Tools Hammers Saws Offers Clothes', 'Tools Offers Paint Clothes']);
  expect([named('Offers').descriptions, named('Clothes').descriptions]).toEqual([{ EN: '<b>Cheap</b>' }, {}]);
});
