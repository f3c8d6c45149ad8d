import { sql } from '../sql.ts';

/** The templates for printing a questionnaire. */
export default [
  sql`ALTER TABLE questionari ADD COLUMN layout_testa TEXT`,
  sql`ALTER TABLE questionari ADD COLUMN layout_corpo TEXT`,
  sql`ALTER TABLE questionari ADD COLUMN layout_piede TEXT`,
];
