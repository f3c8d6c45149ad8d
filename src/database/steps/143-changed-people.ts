import { sql } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

export default [
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, ${details}, a1.ctsc, a1.cap, a1.dban, a1.modificato FROM anasog a1`,
];
