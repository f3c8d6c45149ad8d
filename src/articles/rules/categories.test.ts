import { expect, test } from 'vitest';
import { categoriesOf } from './categories.ts';

const rules = [['A', 'LINE', '1'], ['A', 'LINE', '2'], ['A', 'AREA', '7'], ['B', 'LINE', '2'], ['C', 'SOG', '00_42'], ['D', 'SOG', '42'], ['D', 'LIS', '5']]
  .map(([category, type, value]) => ({ category: category!, type: type!, value: value! }));

test.each<[classes: string[], customer: string, categories: string]>([
  [['LINE=2', 'AREA=7'], '', 'AB'],
  [['LINE=2'], '', 'B'],
  [['AREA=7'], '', ''],
  [['LIS=5'], '42', 'CD'],
  [[], '_42', 'C'],
  [[], '%', ''],
  [['LIS=5'], '', ''],
])('%j and the code "%s" belong to the categories "%s"', (classes, customer, categories) => {
  expect([...categoriesOf(rules, new Set(classes), customer)].join('')).toBe(categories);
});
