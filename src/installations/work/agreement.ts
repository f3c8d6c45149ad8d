// The agreement with a customer: a sales document that fixes articles and prices for the work on its cases.
import type { CaseListRow } from '#cases/case.ts';
import type { Sql } from '#database/database.ts';
import type { CfgDocAccordiRow, DocumentiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';

/** Finds the agreement that counts for a case. The company's rules name the types of documents, the first one that finds any counts. */
export async function idImp_getAccordi(db: Sql, head: CaseListRow): Promise<DocumentiRow | undefined> {
  if (!head.id_soggetto) return undefined; // there are none with prospects
  const rules = await db.select<CfgDocAccordiRow>(sql`SELECT * FROM cfg_doc_accordi WHERE id_ditta = ${head.id_ditta} ORDER BY id_cfg_doc_accordi`);
  for (const { cod_doc_erp, sn_da_pratica } of rules.filter((rule) => suits(rule, head))) {
    const ofCase = sn_da_pratica === 'S'
      ? sql`AND id_doc_erp IN (SELECT id_doc_erp FROM pratiche_doc WHERE id_pratica_t = ${head.id_pratica_t})` : sql``;
    const [latest] = await db.select<DocumentiRow>(sql`
      SELECT * FROM documenti WHERE id_ditta = ${head.id_ditta} AND id_sogg = ${head.id_soggetto} AND cod_doc = ${cod_doc_erp} AND id_doc_erp <> '' ${ofCase}
      ORDER BY dt_ord DESC, nr_doc_erp DESC, nr_doc_web DESC LIMIT 1`);
    if (latest) return latest;
  }
  return undefined;
}

/** The ids of the documents that can be the agreement for a case: the latest of each customer, and those that belong to a case. */
export const agreementsOf = (company: number): Query => sql`
  SELECT id_app FROM documenti WHERE id_ditta = ${company} AND cod_doc IN (SELECT cod_doc_erp FROM cfg_doc_accordi WHERE id_ditta = ${company})
  AND (id_doc_erp IN (SELECT id_doc_erp FROM pratiche_doc)
    OR (id_sogg, cod_doc, dt_ord) IN (SELECT id_sogg, cod_doc, max(dt_ord) FROM documenti WHERE id_ditta = ${company} AND id_doc_erp <> '' GROUP BY id_sogg, cod_doc))`;

/** The agreements that belong to cases, but are not on the device, each with its last link among those for which a condition is true. */
export const missingAgreements = (company: number, condition: Query): Query => sql`
  SELECT max(id_pratica_doc_app) AS link, id_doc_erp AS id, id_pratica_t AS idCase FROM pratiche_doc JOIN pratiche_t USING (id_pratica_t)
  WHERE id_ditta = ${company} AND ${condition} AND cod_doc IN (SELECT cod_doc_erp FROM cfg_doc_accordi WHERE id_ditta = ${company} AND sn_da_pratica = 'S')
    AND id_doc_erp <> '' AND id_doc_erp NOT IN (SELECT id_doc_erp FROM documenti WHERE id_ditta = ${company} AND id_doc_erp <> '')
  GROUP BY id_doc_erp ORDER BY link`;

/** Whether a rule is for the classifications of a case. Without a classification it is for all. */
const suits = ({ cls1, cls2 }: CfgDocAccordiRow, { id_cls1, id_cls1_padre, id_cls2, id_cls2_padre }: CaseListRow): boolean =>
  (!cls1 || [id_cls1, id_cls1_padre].includes(cls1)) && (!cls2 || [id_cls2, id_cls2_padre].includes(cls2));
