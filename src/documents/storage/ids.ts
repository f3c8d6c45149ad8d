import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { linksOf } from './links.ts';

/** Gives everything that belongs to a document the ids that this has on the server and in the ERP, and the number there if it is known. */
export async function passIds(db: Sql, document: Pick<DocumentiRow, 'id_app' | 'id_ditta' | 'id_mrv' | 'id_doc_erp'>, number?: number | null): Promise<void> {
  const { id_app, id_mrv, id_doc_erp } = document;
  const [erp, nr] = [id_doc_erp || null, number || null];
  await update(db, 'documenti_r', { id_testa_mrv: id_mrv }, sql`id_testa_app = ${id_app}`);
  await db.run(sql`UPDATE mail_doc SET id_doc_mrv = ${id_mrv}, id_doc_erp = ${erp}, nr_doc_erp = coalesce(${nr}, nr_doc_erp) WHERE id_doc_app = ${id_app}`);
  await db.run(sql`UPDATE pratiche_doc SET id_doc_mrv = ${id_mrv}, id_doc_erp = ${erp}, nr_doc = coalesce(${nr}, nr_doc) WHERE ${linksOf(document)}`);
}
