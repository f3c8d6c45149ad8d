import { sql } from '#database/sql.ts';

/** The payment plan of a contract. */
export default [
  sql`CREATE TABLE IF NOT EXISTS pagamenti_piano (
    id_pag_piano INTEGER PRIMARY KEY AUTOINCREMENT,
    id_contr INTEGER,
    importo NUMERIC,
    data_importo INTEGER,
    cod_tipo_pag VARCHAR(10),
    whenlog INTEGER,
    sn_acconto VARCHAR(1) DEFAULT 'N'
  )`,
];
