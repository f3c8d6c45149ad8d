import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { openDocument } from '#document-editor/open-document.ts';
import { leavable } from '#ui/mask.ts';
import { idO_caricaDocumentoOnline } from '../online.ts';
import type { ListedDocument } from './documents.ts';

/** Opens a document of a list, which may be that of a case. One that is not on the device is read from the server. */
export async function openListed(db: Sql, { id_app, id_mrv, id_doc_erp }: Pick<ListedDocument, 'id_app' | 'id_mrv' | 'id_doc_erp'>, idCase?: number): Promise<void> {
  if (id_app) return openDocument(db, { id: id_app }, Boolean(idCase));
  const id = id_doc_erp ? { erp: id_doc_erp, idCase } : { mrv: id_mrv! };
  const online = await leavable(() => idO_caricaDocumentoOnline(db, { company: getIdDitta(), id }));
  return openDocument(db, { online }, Boolean(idCase));
}
