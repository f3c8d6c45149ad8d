import { either, sql, type Query } from './sql.ts';

/** Whether a column contains a text, in upper or lower case. */
export const holds = (column: Query, typed: string): Query => contains(column, typed, '%');

/** Whether a column begins with a text, in upper or lower case. */
export const begins = (column: Query, typed: string): Query => contains(column, typed, '');

/** What people write between the parts of a number: "(0543) 12-34". */
const separators = [' ', '/', '-', '.', '(', ')'];

/** Whether a column contains a phone number or a code, in whatever groups it is written there and typed here. */
export function holdsNumber(column: Query, typed: string): Query {
  const signs = typed.replace(/[\s/.()-]/g, '');
  return signs ? isWritten(column, separators.reduce((text, separator) => sql`replace(${text}, ${separator}, '')`, column), ['%', ...Array.from(signs)], '') : sql`TRUE`;
}

/**
 * Users don't see how many blanks there are: keyboards add one to each word that they complete, and names from the office can have two between words. So blanks count
 * only between words, and only as one. Without a word everything is found.
 */
function contains(column: Query, typed: string, before: '%' | ''): Query {
  const words = typed.trim().split(/\s+/);
  if (!words[0]) return sql`TRUE`;
  const parts = words.with(0, before + words[0]);
  return words.length === 1 ? isLike(column, `${parts[0]!}%`) : isWritten(column, oneBlank(column), parts, ' ');
}

/** A text with one blank wherever it has several: descriptions from the office can be laid out in columns. */
const oneBlank = (column: Query): Query => sql`replace(replace(replace(${column}, ' ', ' \x01'), '\x01 ', ''), '\x01', '')`;

/** Whether a text has these parts with nothing else between them. The text as it is stored is asked first, which saves time: few rows get to the second condition. */
const isWritten = (stored: Query, tidy: Query, parts: readonly string[], between: string): Query =>
  sql`(${isLike(stored, `${parts.join('%')}%`)} AND ${isLike(tidy, `${parts.join(between)}%`)})`;

/**
 * Whether a column is like a pattern, in upper or lower case. LIKE ignores the case of plain letters only. Other letters are searched in upper case, as names are
 * stored now, and also in lower case and with a capital first letter. Any sign can stand for an apostrophe, because ' and ’ are both in use.
 */
export function isLike(column: Query, pattern: string): Query {
  const small = pattern.normalize().toLowerCase().replace(/['’]/g, '_');
  const spellings = [small.toUpperCase(), small, small.replace(/\p{L}+/gu, (word) => word.charAt(0).toUpperCase() + word.slice(1))];
  const different = new Set(spellings.map((spelling) => spelling.replace(/[a-z]+/g, (plain) => plain.toUpperCase())));
  return either([...different].map((spelling) => sql`${column} LIKE ${spelling}`));
}
