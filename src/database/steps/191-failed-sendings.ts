import { sql } from '../sql.ts';
import { vsgDocumenti } from './189-customers-of-documents.ts';

/** Documents note that they could not be sent completely. */
export default [
  sql`ALTER TABLE documenti ADD COLUMN tentato_invio VARCHAR(1)`,
  sql`DROP VIEW vsg_documenti`,
  vsgDocumenti,
];
