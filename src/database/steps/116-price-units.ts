import { sql } from '../sql.ts';

export default [
  sql`ALTER TABLE documenti ADD COLUMN cod_dep VARCHAR(10)`,
  sql`ALTER TABLE listini_art ADD COLUMN cod_um VARCHAR(10)`,
  sql`ALTER TABLE listini_art ADD COLUMN valore_2 DECIMAL`,
  sql`ALTER TABLE listini_art ADD COLUMN cod_um_2 VARCHAR(10)`,
];
