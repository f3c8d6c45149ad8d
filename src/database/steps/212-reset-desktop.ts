import { sql } from '../sql.ts';

/** The desktop shows its tiles in their usual order again. */
export default [
  sql`DELETE FROM desktop_ord`,
];
