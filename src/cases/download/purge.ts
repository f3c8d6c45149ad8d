import { step } from '#base/failure.ts';
import { unsent } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import { removeInstallations } from '#installations/tree/remove.ts';
import type { CaseListRow } from '../case.ts';

interface GoneCase { readonly id: number; readonly key: number; readonly name: string; readonly unsent: 0 | 1 }

/** Removes cases that the server no longer lists, given by their ids there. Those with unsent data stay, and their numbers and titles are returned. */
export const idPra_cancPraticheNonVisibili = (db: Sql, ids: readonly number[]): Promise<string[]> => step('PRA 3', db.transaction(async (db) => {
  const gone = await db.select<GoneCase>(sql`
    SELECT id_pratica_t AS id, id_pra_t_app AS key, concat_ws(' ', numero, titolo) AS name, ${unsent.pratiche_t.is} AS unsent FROM pratiche_t
    WHERE id_pratica_t IN ${oneOf(ids)} ORDER BY id_pratica_t`);
  await removeCases(db, gone.filter(({ unsent }) => !unsent));
  return gone.filter(({ unsent }) => unsent).map(({ name }) => name);
}));

/** Removes cases with everything that belongs to them. Questionnaires that were filled in stay linked, and documents that only the device knows. */
export async function removeCases(db: Sql, cases: readonly Pick<GoneCase, 'id' | 'key'>[]): Promise<void> {
  if (cases.length === 0) return;
  const [ids, keys] = [oneOf(cases.map(({ id }) => id)), oneOf(cases.map(({ key }) => key))];
  await removeInstallations(db, ids);
  const work = sql`(SELECT id_pratica_art_app FROM pratiche_art WHERE id_pratica_t IN ${ids})`;
  for (const rows of [
    sql`pratiche_art_doc WHERE id_pratica_art IN (SELECT id_pratica_art FROM pratiche_art WHERE id_pratica_t IN ${ids})`,
    sql`pratiche_art_matr WHERE id_pratica_art_app IN ${work}`,
    sql`pratiche_art WHERE id_pratica_t IN ${ids}`,
    sql`pratiche_note WHERE id_pra_r_app IN (SELECT id_pra_r_app FROM pratiche_r WHERE id_pratica_t IN ${ids})`,
    sql`pratiche_note WHERE id_pratica_r IN (SELECT id_pratiche_r FROM pratiche_r WHERE id_pratica_t IN ${ids})`,
    sql`pratiche_r WHERE id_pratica_t IN ${ids}`,
    sql`pratiche_doc WHERE id_pratica_t IN ${ids} AND (id_doc_mrv IS NOT NULL OR id_doc_erp IS NOT NULL)`,
    sql`pra_contatti WHERE id_pratica IN ${ids}`,
    sql`pratica_quest WHERE id_pratica IN ${ids} AND id_quest_compila IS NULL`,
    sql`pratiche_t_log WHERE id_pra_t_app IN ${keys}`,
    sql`pratiche_t WHERE id_pra_t_app IN ${keys}`,
  ]) await db.run(sql`DELETE FROM ${rows}`);
}

/** The columns of a listed case that come from other tables. */
const joined: Readonly<Record<Exclude<keyof CaseListRow, keyof PraticheTRow>, true>> = {
  id_gruppo_lavoro: true, descr_gruppo_lavoro: true, id_utente_incaricato: true, descr_utente_incaricato: true, titolo_wf_r: true, rag_soc: true, modifiche: true,
};

/** Brings a case back that was removed while the user was working on it. It stays until his work is sent. */
export async function bringBack(db: Sql, head: CaseListRow): Promise<void> {
  const there = await db.select(sql`SELECT 1 FROM pratiche_t WHERE id_pratica_t = ${head.id_pratica_t}`);
  if (there.length === 0) await insert(db, 'pratiche_t', [Object.fromEntries(Object.entries(head).filter(([column]) => !(column in joined)))]);
}
