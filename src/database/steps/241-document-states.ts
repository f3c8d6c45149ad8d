import { sql } from '../sql.ts';
import { vsgDocumenti, vsgDocumentiErp } from './220-case-templates.ts';

/** The lists of documents show their state. */
export default [
  sql`DROP VIEW vsg_documenti`,
  sql`DROP VIEW vsg_documenti_erp`,
  vsgDocumenti(sql`, d.cod_stato`),
  vsgDocumentiErp(sql`, d.cod_stato`),
];
