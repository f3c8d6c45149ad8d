import { differing } from '#base/changes.ts';
import { dateText } from '#base/dates.ts';
import { Failure, worded } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, userName } from '#core/company/company.ts';
import { editedRows } from '#core/server/edits.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { CaseDraft } from '../case.ts';
import { idsOfNewCases, prospectNow } from '../current-id.ts';

/** The columns that have the same name in a draft and in a case. */
const sameColumns = [
  'tipo', 'titolo', 'descrizione', 'priorita', 'id_soggetto', 'id_prospect', 'tipo_anag', 'id_destinatario', 'des_destinatario', 'id_cls1', 'cls1', 'id_cls2', 'cls2',
  'id_risorsa', 'des_risorsa', 'id_impianto_t', 'des_impianto_t', 'desc_workflow_t', 'is_wf', 'in_carico', 'gruppi', 'des_gruppi', 'utenti', 'des_utenti', 'contatti',
  'des_contatti', 'id_mail_predef', 'id_mail_tipo', 'id_divisione', 'des_divisione',
] as const satisfies readonly (keyof CaseDraft & keyof PraticheTRow)[];

/** Empty entries are stored as null, and so is 0. */
const headOf = (draft: CaseDraft): NewRow<'pratiche_t'> => ({
  ...Object.fromEntries(sameColumns.map((column) => [column, draft[column] || null])), ...(draft.id_prospect && prospectNow(draft.id_prospect)),
  riferimento: draft.rag_soc_sog_prosp || null, id_workflow: draft.id_workflow_t || null,
});

/** The first step of a workflow belongs to the user whom the workflow names, and has no note. */
function firstStepOf(draft: CaseDraft): NewRow<'pratiche_r'> {
  const { is_wf, note_incaricato, pubblica_nota, id_utente_inc, id_gruppo_inc, rag_soc_ute_grp_inc: name } = draft;
  if (is_wf === 'S') {
    const { id_workflow_r_ini, desc_workflow_r_ini, id_workflow_ute, rag_soc_ute_wf } = draft;
    return { id_workflow_r: id_workflow_r_ini, titolo_wf_r: desc_workflow_r_ini, id_utente_incaricato: id_workflow_ute, descr_utente_incaricato: rag_soc_ute_wf };
  }
  const note = { note: note_incaricato || null, pubblica: pubblica_nota || null };
  if (id_utente_inc) return { ...note, id_utente_incaricato: id_utente_inc, descr_utente_incaricato: name };
  return { ...note, ...(id_gruppo_inc && { id_gruppo_lavoro: id_gruppo_inc, descr_gruppo_lavoro: name }) };
}

/** Stores a new case of the current company with its first step, and returns its id. This is negative until the server has the case. */
export const idPra_salvaNuovaPratica = (db: Sql, draft: CaseDraft): Promise<number> => db.transaction(async (db) => {
  const now = Date.now();
  const [lowest] = await db.select<{ id: number }>(sql`SELECT min(0, ifnull(min(id_pratica_t), 0)) - 1 AS id FROM pratiche_t`);
  const id_pratica_t = lowest!.id;
  idsOfNewCases.delete(id_pratica_t); // an earlier case had this id
  const own = { numero: '---', dt_apertura: now, last_update: now, dt_nome: `${dateText(now, '-')} ${userName()}`.trim(), letta: 1, notifica: 0 };
  const id_pra_t_app = await insertOne(db, 'pratiche_t', { ...headOf(draft), ...own, id_pratica_t, id_ditta: getIdDitta() });
  await insertOne(db, 'pratiche_r', { ...firstStepOf(draft), id_pratica_t, id_pra_t_app, stato: 'A', dt_incarico: now, progressivo: 1 });
  return id_pratica_t;
}).catch(worded((reason) => `${text('mob.Pla_ImpSalvarePratica')} (${reason})`));

type HeadChanges = Partial<Pick<PraticheTRow, 'titolo' | 'descrizione' | 'priorita'>>;

/** What is different in the head of a case than it was before. */
export const headChanges = (before: HeadChanges, { titolo, descrizione, priorita }: Required<HeadChanges>): HeadChanges =>
  differing({ titolo, descrizione, priorita }, before);

/** The head of a case, with the time of the last change that waits to be sent. */
export type EditedHead = Pick<PraticheTRow, 'id_pra_t_app' | 'titolo' | 'descrizione' | 'priorita'> & { readonly whenlog: number | null };
export const editedHeads = editedRows<EditedHead>('pratiche_t', ({ id_pra_t_app, whenlog }) => [id_pra_t_app, whenlog !== null]);

/** Changes the head of a case, given by its local key. What the server has to know is noted. */
export async function idPra_salvaModifichePratica(db: Sql, key: number, changes: HeadChanges): Promise<void> {
  const columns = Object.keys(changes);
  if (columns.length === 0) return;
  const row = await db.transaction(async (db) => {
    const [row] = await db.select<EditedHead & PraticheTRow>(sql`
      SELECT *, (SELECT max(whenlog) FROM pratiche_t_log l WHERE l.id_pra_t_app = t.id_pra_t_app) AS whenlog FROM pratiche_t t WHERE id_pra_t_app = ${key}`);
    await update(db, 'pratiche_t', changes, sql`id_pra_t_app = ${key}`);
    if (row && row.id_pratica_t > 0) { // a new case is sent as a whole
      const whenlog = Date.now();
      await db.run(sql`DELETE FROM pratiche_t_log WHERE id_pra_t_app = ${key} AND tipo_dato IN ${oneOf(columns)}`);
      await insert(db, 'pratiche_t_log', columns.map((tipo_dato) => ({ id_pra_t_app: key, tipo_dato, whenlog })));
      await editedHeads.note(db, row, { ...changes, whenlog });
    }
    return row;
  }).catch(worded((reason) => `${text('mob.Pra_ErrSalvaPra')}<br>${reason}`));
  if (!row) throw new Failure(text('mob.Pra_PraticaNonTrovata'));
}
