import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { openDocument } from '#docedit/open-document.ts';
import { typesOf } from '../configuration.ts';
import { idO_caricaDocumentoOnline } from '../online.ts';
import { storeServerCopy } from '../storage/server-copy.ts';
import type { ListedDocument } from './documents.ts';

/** Opens a document of a list. If its rows are not on the device, they are read from the server. */
export async function openListed(db: Sql, document: Pick<ListedDocument, 'id_app' | 'id_mrv' | 'id_doc_erp'>, fromCase = false): Promise<void> {
  const { id_app, id_mrv, id_doc_erp } = document;
  const isComplete = id_app && (!id_doc_erp || (await db.select(sql`SELECT 1 FROM documenti_r WHERE id_testa_app = ${id_app} LIMIT 1`)).length > 0);
  if (isComplete) return openDocument(db, { id: id_app }, fromCase);
  const company = getIdDitta();
  const online = await idO_caricaDocumentoOnline(db, { company, id: id_doc_erp ? { erp: id_doc_erp } : { mrv: id_mrv! } });
  const stored = id_app && await storeServerCopy(db, online, { types: await typesOf(company) });
  return openDocument(db, stored ? { id: stored } : { online }, fromCase);
}
