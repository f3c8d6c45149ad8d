import { sql } from '../sql.ts';
import { downloadAgain } from './last-syncs.ts';

/** The documents of a case. Catalogues have a setting for images, and are downloaded again. */
export default [
  sql`ALTER TABLE quest_compila_all ADD COLUMN descrizione VARCHAR(1000)`,
  sql`CREATE TABLE IF NOT EXISTS pratiche_doc (
    id_pratica_doc_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pratica_doc INTEGER,
    id_pratica_t INTEGER,
    id_doc_app INTEGER,
    id_doc_mrv INTEGER,
    id_doc_erp INTEGER,
    cod_doc VARCHAR(50),
    nr_doc VARCHAR(50),
    rag_soc_sog VARCHAR(255),
    data_doc INTEGER
  )`,
  sql`ALTER TABLE catalogo ADD COLUMN sn_vis_img VARCHAR(1)`,
  sql`UPDATE catalogo SET sn_vis_img = 'S'`,
  downloadAgain('_CATA'),
];
