import { sql } from '../sql.ts';

/** The division of a case. */
export default [
  sql`ALTER TABLE pratiche_precompilate ADD COLUMN id_divisione INTEGER`,
  sql`ALTER TABLE pratiche_precompilate ADD COLUMN des_divisione VARCHAR(255)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_divisione VARCHAR(255)`,
  sql`ALTER TABLE pratiche_t ADD COLUMN des_divisione VARCHAR(255)`,
];
