import { sql } from '../sql.ts';

export default [sql`DELETE FROM object_sincro`];
