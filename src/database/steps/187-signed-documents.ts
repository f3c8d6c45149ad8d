import { sql } from '../sql.ts';
import { vsgDocumenti } from './175-waiting-mails.ts';

/** The signed PDF of a document. */
export default [
  sql`ALTER TABLE documenti ADD COLUMN id_tipo_all INTEGER`,
  sql`ALTER TABLE documenti ADD COLUMN stato_all VARCHAR(1)`,
  sql`DROP VIEW vsg_documenti`,
  vsgDocumenti,
];
