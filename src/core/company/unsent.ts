// Work that the server doesn't have yet. A customer or company that the server no longer lists stays on the device until this work is sent.
import { text, type TextKey } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { companyRows } from './rows.ts';

/** The condition for cases with unsent changes to their head, steps or notes. A download must not overwrite them. */
export const isCaseEdited = sql`(
  id_pra_t_app IN (SELECT id_pra_t_app FROM pratiche_t_log)
  OR id_pratica_t IN (
    SELECT id_pratica_t FROM pratiche_r
    WHERE id_pratiche_r IS NULL OR id_pratiche_r IN (SELECT id_pratica_r FROM pratiche_note WHERE ifnull(tp_mod, '') <> '')))`;

/** The condition for documents that are new or have unsent changes, and for those whose answer was lost. A download must not overwrite them. */
export const isDocumentEdited = sql`(
  (id_mrv IS NULL AND trim(ifnull(id_doc_erp, '')) = '') OR ifnull(modificato_sn, '') = 'S' OR ifnull(tentato_invio, '') = 'S')`;

/**
 * For each table its name for the user, the modules with which he can open and send it, and the condition for rows that are new or have unsent changes. A subsystem
 * that sends data has a line here.
 */
export const unsent = {
  anasog: { label: 'mob.CD_Prosp', modules: ['_RUBR'], is: sql`(tipo = 'P' AND modificato = 1)` }, // a customer that was corrected in a contract is not sent
  documenti: { // also if only signed PDFs or attachments have to be sent
    label: 'mob.G_Documenti', modules: ['_DOCU'],
    is: sql`(${isDocumentEdited} OR ifnull(stato_all, '') = 'S' OR id_app IN (SELECT id_doc_testa FROM documenti_all WHERE inviato = 'N'))`,
  },
  mail_doc: { label: 'mob.G_Mail', modules: ['_DOCU', '_SURF'], is: sql`ifnull(esito_invio, '') <> 'OK'` },
  pratiche_t: {
    label: 'mob.Not_AreaPratiche', modules: ['_PRCR'],
    is: sql`(id_pratica_t < 0 OR ${isCaseEdited}
      OR id_pratica_t IN (SELECT id_pratica_t FROM pratiche_art WHERE sn_modificato = 'S' OR sn_eliminato = 'S'))`,
  },
  contratti_hlv: { label: 'mob.G_Contratti', modules: ['_COHV'], is: sql`ifnull(stato, '') <> 'S'` }, // a mandate is closed and never sent
  quest_compila: {
    label: 'mob.G_Questionari', modules: ['_QUES'],
    is: sql`(id_comp_mrv IS NULL OR id_quest_compila IN (SELECT id_quest_compila FROM quest_compila_all WHERE inviato = 'N'))`,
  },
} satisfies Readonly<Record<string, { label: TextKey; modules: readonly string[]; is: Query }>>;

/** Counts the unsent work of one company or of all, perhaps only that of some modules: "Documents: 2". */
export async function unsentWork(db: Sql, company?: number, counts: (modules: readonly string[]) => boolean = () => true): Promise<string[]> {
  const rows = await companyRows(db, company);
  const work: string[] = [];
  for (const [table, { label, modules, is }] of Object.entries(unsent)) {
    const named = rows.get(table);
    if (!named || !counts(modules)) continue; // the tables of the contracts are created with the first contract
    const own = table === 'contratti_hlv' ? sql`(${named} OR id_ditta IS NULL)` : named; // contracts of older versions name no company
    const [found] = await db.select<{ count: number }>(sql`SELECT count(*) AS count FROM ${{ text: table, params: [] }} WHERE ${own} AND ${is}`);
    if (found!.count > 0) work.push(`${text(label)}: ${found!.count}`);
  }
  return work;
}
