import { sql } from '../sql.ts';

export default [
  sql`CREATE INDEX id_ogg_area_2 ON attributi (id_cls, id_az_mrv)`,
  sql`CREATE INDEX id_ogg_area_3 ON attributi (id_cls, id_az_mrv, codice)`,
];
