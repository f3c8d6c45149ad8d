import { sql } from '../sql.ts';
import { vsgDocumenti, vsgDocumentiErp } from './220-case-templates.ts';

/** The state of documents, for their lists. */
export default [
  sql`DROP VIEW vsg_documenti`,
  sql`DROP VIEW vsg_documenti_erp`,
  vsgDocumenti(sql`, d.cod_stato`),
  vsgDocumentiErp(sql`, d.cod_stato`),
];
