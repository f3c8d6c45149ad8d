import { sql } from '../sql.ts';
import { columns } from './175-waiting-mails.ts';

export const vsgDocumenti = sql`CREATE VIEW vsg_documenti AS
  SELECT ${columns}
  FROM documenti d
  LEFT JOIN anasog s ON s.tipo IN ('P', 'S') AND s.id_az_mrv = d.id_ditta
    AND (ifnull(d.id_prosp, 0) = 0 AND s.id_sogg = d.id_sogg OR ifnull(d.id_sogg, '') IN ('', '0') AND s.id_qel = d.id_prosp)`;

/** The customer of a document is looked up in the company of the document. */
export default [
  sql`DROP VIEW vsg_documenti`,
  vsgDocumenti,
];
