// The links between documents and cases. Those that came with a case have only the ids of the server or the ERP, and another company can have the same ids.
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

type Linked = Pick<DocumentiRow, 'id_ditta' | 'id_mrv'> & { readonly id_app: number | null };

/** The links of a document: `SELECT * FROM pratiche_doc WHERE ${linksOf(document)}`. */
export const linksOf = ({ id_app, id_mrv, id_ditta }: Linked): Query => sql`
  (id_doc_app = ${id_app} OR (id_doc_mrv = ${id_mrv} AND id_pratica_t IN (SELECT id_pratica_t FROM pratiche_t WHERE id_ditta = ${id_ditta})))`;

/** The links of several documents, given by their local ids. */
export const linksOfAll = (documents: Query): Query => sql`id_pratica_doc_app IN (
  SELECT id_pratica_doc_app FROM pratiche_doc WHERE id_doc_app IN ${documents}
  UNION ALL
  SELECT id_pratica_doc_app FROM documenti d JOIN pratiche_doc p ON p.id_doc_mrv = d.id_mrv OR p.id_doc_erp = nullif(d.id_doc_erp, '') JOIN pratiche_t t USING (id_pratica_t)
  WHERE d.id_app IN ${documents} AND t.id_ditta = d.id_ditta)`;

/** The case that a document belongs to. */
export async function caseOf(db: Sql, document: Linked): Promise<number | undefined> {
  const [link] = await db.select<{ id: number }>(sql`SELECT id_pratica_t AS id FROM pratiche_doc WHERE ${linksOf(document)} ORDER BY id_pratica_doc_app LIMIT 1`);
  return link?.id;
}
