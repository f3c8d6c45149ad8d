import { sql } from '../sql.ts';

/** The serial numbers of spare parts. A type of attachment says for which documents it is, and whether they need one. */
export default [
  sql`CREATE TABLE IF NOT EXISTS pratiche_art_matr (
    id_pratica_art_app INTEGER NOT NULL,
    matricola VARCHAR(100)
  )`,
  sql`ALTER TABLE allegato_tipo ADD COLUMN filtro VARCHAR(1000)`,
  sql`ALTER TABLE allegato_tipo ADD COLUMN sn_obbligatorio VARCHAR(1)`,
];
