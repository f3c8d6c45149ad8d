import { sql } from '../sql.ts';

export default [sql`CREATE INDEX IF NOT EXISTS id_ogg_area ON attributi (id_oggetto, area)`];
