import { sql } from '../sql.ts';

export default [
  sql`ALTER TABLE mail_doc ADD COLUMN tp_doc VARCHAR(1)`,
  sql`UPDATE mail_doc SET tp_doc = 'C'`,
];
