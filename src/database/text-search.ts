import { sql, type Query } from './sql.ts';

/** Whether a column contains a text, in upper or lower case. Blanks around the text don't count, because keyboards add them to words. */
export const holds = (column: Query, text: string): Query => isLike(column, `%${text.trim()}%`);

/** Whether a column begins with a text, in the same way. */
export const begins = (column: Query, text: string): Query => isLike(column, `${text.trim()}%`);

/**
 * Whether a column is like a pattern, in upper or lower case. LIKE ignores the case of plain letters only. Other letters are searched in upper case, as names are
 * stored now, and also in lower case and with a capital first letter. Any sign can stand for an apostrophe, because ' and ’ are both in use.
 */
export function isLike(column: Query, pattern: string): Query {
  const small = pattern.normalize().toLowerCase().replace(/['’]/g, '_');
  const spellings = [small.toUpperCase(), small, small.replace(/\p{L}+/gu, (word) => word.charAt(0).toUpperCase() + word.slice(1))];
  const different = new Set(spellings.map((spelling) => spelling.replace(/[a-z]+/g, (plain) => plain.toUpperCase())));
  return [...different].map((spelling) => sql`${column} LIKE ${spelling}`).reduce((one, other) => sql`(${one} OR ${other})`);
}
