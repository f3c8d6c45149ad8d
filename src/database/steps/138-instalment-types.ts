import { sql } from '../sql.ts';

export default [sql`ALTER TABLE pagamenti_scad ADD COLUMN des_tipo_pag VARCHAR(30)`];
