import { sql } from '../sql.ts';

/** The visits that were made. */
export default [
  sql`CREATE TABLE visitati (
    id_soggetto INTEGER,
    id_destinatario INTEGER,
    dt_visita INTEGER,
    id_ditta INTEGER,
    whenlog INTEGER
  )`,
];
