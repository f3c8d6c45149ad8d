import { sql } from '../sql.ts';
import { vsgDocR } from './177-six-discounts.ts';

export default [
  sql`DROP VIEW vsg_doc_r`,
  vsgDocR,
];
