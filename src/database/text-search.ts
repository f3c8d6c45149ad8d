import { either, sql, type Query } from './sql.ts';

/** Whether a column contains a text, in upper or lower case. */
export const holds = (column: Query, typed: string): Query => contains(column, typed, '%');

/** Whether a column begins with a text, in upper or lower case. */
export const begins = (column: Query, typed: string): Query => contains(column, typed, '');

/**
 * Users don't see how many blanks there are: keyboards add one to each word that they complete, and names from the office can have two between words. So blanks count
 * only between words, and only as one. Without a word everything is found.
 */
function contains(column: Query, typed: string, before: '%' | ''): Query {
  const words = typed.trim().replace(/\s+/g, ' ');
  if (!words) return sql`TRUE`;
  const hasWords = isLike(column, `${before}${words.replaceAll(' ', '%')}%`);
  if (!words.includes(' ')) return hasWords;
  return sql`(${hasWords} AND ${isLike(sql`replace(${column}, '  ', ' ')`, `${before}${words}%`)})`; // the first condition saves time: few rows get to the second
}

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
