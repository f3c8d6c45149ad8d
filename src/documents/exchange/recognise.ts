// Orders that were sent before. An answer may have been lost, and the office may have taken an order to the ERP: it must not be sent again then.
import { isDocumentUnanswered } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { subjectOf } from '../surroundings.ts';
import { downloadOfSubject } from './download.ts';

/** The condition for orders that the server has or may have, but not the ERP as far as the device knows. */
export const mayBeOnServer = sql`(trim(ifnull(id_doc_erp, '')) = '' AND (id_mrv IS NOT NULL OR ${isDocumentUnanswered}))`;

/** Asks the server what has become of such orders. They get the ids that they have there. */
export async function recogniseSent(db: Sql, condition: Query): Promise<void> {
  const documents = await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE ${condition} AND ${mayBeOnServer} GROUP BY id_ditta, id_sogg, id_prosp`);
  for (const document of documents) await downloadOfSubject(db, document.id_ditta!, subjectOf(document));
}
