import { expect, test } from 'vitest';
import german from '../../resources/json/glossarioDE.json';
import english from '../../resources/json/glossarioEN.json';
import french from '../../resources/json/glossarioFR.json';
import italian from '../../resources/json/glossarioIT.json';

/** The parts that a text must have in every language: line breaks and other tags, `{placeholders}`, and blanks at the ends, where code joins texts. */
const keptPieces = (texts: Record<string, string>) =>
  Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, (text.match(/<[^>]+>|\{\w+\}|^ | $/g) ?? []).toSorted()]));

test.each(Object.entries({ italian, english, french, german }))('%s has every text with all its parts', (_, texts) => {
  expect(keptPieces(texts)).toEqual(keptPieces(italian));
  expect(Object.entries(texts).filter(([, text]) => !text.trim())).toEqual([]);
});

test('no French mark stands alone at the beginning of a line', () => {
  expect(Object.entries(french).filter(([, text]) => / [?!:;»]|« /.test(text))).toEqual([]); // with ordinary spaces it could
});
