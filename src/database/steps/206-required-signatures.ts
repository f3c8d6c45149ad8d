import { sql } from '../sql.ts';

export default [
  sql`ALTER TABLE questionari ADD COLUMN sn_firma_obbl VARCHAR(1)`,
];
