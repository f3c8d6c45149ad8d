import { sql } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

export default [
  sql`ALTER TABLE anasog ADD COLUMN cap VARCHAR(10)`,
  sql`ALTER TABLE anasog ADD COLUMN dban VARCHAR(40)`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, ${details}, a1.ctsc, a1.cap, a1.dban FROM anasog a1`,
];
