import { sql, type Query } from './sql.ts';

/**
 * Whether a column holds a text, in capitals or not. LIKE knows the capitals of plain letters only: the others are looked for as capitals, as names are
 * stored now, as small letters, and with a capital first, as older versions left them.
 */
export function holds(column: Query, text: string): Query {
  const small = text.normalize().toLowerCase();
  const spellings = [small.toUpperCase(), small, small.replace(/\p{L}+/gu, (word) => word.charAt(0).toUpperCase() + word.slice(1))];
  const different = new Set(spellings.map((spelling) => spelling.replace(/[a-z]+/g, (plain) => plain.toUpperCase())));
  return [...different].map((spelling) => sql`${column} LIKE ${`%${spelling}%`}`).reduce((one, other) => sql`(${one} OR ${other})`);
}
