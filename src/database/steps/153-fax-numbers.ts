import { sql } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

export default [
  sql`ALTER TABLE anasog ADD COLUMN fax VARCHAR(255)`,
  sql`DROP VIEW vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, a1.fax, ${details}, a1.ctsc, a1.cap, a1.dban, a1.modificato FROM anasog a1`,
  sql`UPDATE anasog SET fax = cell, cell = NULL WHERE tipo = 'S'`,
];
