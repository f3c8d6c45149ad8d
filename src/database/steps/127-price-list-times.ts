import { sql } from '../sql.ts';

export default [sql`ALTER TABLE catalogo ADD COLUMN dt_lis INT`];
