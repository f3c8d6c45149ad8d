import { sql } from '../sql.ts';
import { managerName } from './254-search-names.ts';

export default [
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT a.*, ${managerName} FROM anasog a`,
];
