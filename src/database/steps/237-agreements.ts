import { sql } from '../sql.ts';

/** The documents that contain the agreement with a customer. */
export default [
  sql`ALTER TABLE pratiche_art ADD COLUMN sn_garanzia VARCHAR(1) NOT NULL DEFAULT 'N'`,
  sql`ALTER TABLE pratiche_art ADD COLUMN des_deposito VARCHAR(255)`,
  sql`CREATE TABLE cfg_doc_accordi (
    id_cfg_doc_accordi INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
    id_ditta INTEGER NOT NULL,
    cod_doc_erp VARCHAR(5) NOT NULL,
    cls1 INTEGER,
    cls2 INTEGER,
    tipo_soggetto INTEGER,
    sn_da_pratica CHAR(1),
    tipo_avviso_gen CHAR(1),
    ordinamento INTEGER,
    whenlog INTEGER,
    cod_tp_soggetto VARCHAR(50),
    des_tp_soggetto VARCHAR(255),
    versione VARCHAR(255)
  )`,
];
