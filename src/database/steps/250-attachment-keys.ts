import { sql } from '../sql.ts';
import { rebuild } from './rebuild.ts';

/** An attachment of a document has its own key and that of the server. */
export default [
  sql`ALTER TABLE documenti_all RENAME COLUMN id_documento_all TO id_documento_all_app`,
  ...rebuild(sql`documenti_all`, sql`
    id_documento_all_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_documento_all INTEGER,
    id_allegato INTEGER,
    id_doc_testa INTEGER NOT NULL,
    id_tipo_allegato INTEGER NOT NULL,
    nome_file VARCHAR(255),
    descrizione VARCHAR(1000),
    path VARCHAR(1000),
    mime_type VARCHAR(255),
    dimensione INTEGER,
    whenlog INTEGER,
    inviato VARCHAR(1)`, sql`
    id_documento_all_app, id_allegato, id_doc_testa, id_tipo_allegato, nome_file, descrizione, path, mime_type, dimensione, whenlog, inviato`),
  sql`ALTER TABLE allegato_tipo ADD COLUMN sn_upload VARCHAR(1) DEFAULT 'S'`,
];
