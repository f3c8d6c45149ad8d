import { Failure, worded } from '#base/failure.ts';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { CaseDraft } from '../case.ts';

/** Stores a new case of the current company with its first step, and returns its id. This is negative until the server has the case. */
export const idPra_salvaNuovaPratica = (db: Sql, draft: CaseDraft): Promise<number> => db.transaction(async (db) => {
  const now = Date.now();
  const given = <K extends keyof CaseDraft>(key: K): NonNullable<CaseDraft[K]> | null => draft[key] || null;
  const [lowest] = await db.select<{ id: number }>(sql`SELECT min(0, ifnull(min(id_pratica_t), 0)) - 1 AS id FROM pratiche_t`);
  const id_pratica_t = lowest!.id;
  const user = [setting('nomeUtente'), setting('cognomeUtente')].map((name) => name.trim()).filter(Boolean).join(' ');
  await insert(db, 'pratiche_t', [{
    id_pratica_t, id_ditta: getIdDitta(), numero: '---', dt_apertura: now, last_update: now, dt_nome: `${dateText(now, '-')} ${user}`.trim(), letta: 1, notifica: 0,
    tipo: draft.tipo!, titolo: given('titolo'), descrizione: given('descrizione'), priorita: draft.priorita ? String(draft.priorita) : null,
    id_soggetto: given('id_soggetto'), id_prospect: given('id_prospect'), tipo_anag: given('tipo_anag'), riferimento: given('rag_soc_sog_prosp'),
    id_destinatario: given('id_destinatario'), des_destinatario: given('des_destinatario'), id_cls1: given('id_cls1'), cls1: given('cls1'), id_cls2: given('id_cls2'), cls2: given('cls2'),
    id_risorsa: given('id_risorsa'), des_risorsa: given('des_risorsa'), id_impianto_t: given('id_impianto_t'), des_impianto_t: given('des_impianto_t'),
    id_workflow: given('id_workflow_t'), desc_workflow_t: given('desc_workflow_t'), is_wf: given('is_wf'), in_carico: given('in_carico'),
    gruppi: given('gruppi'), des_gruppi: given('des_gruppi'), utenti: given('utenti'), des_utenti: given('des_utenti'), contatti: given('contatti'), des_contatti: given('des_contatti'),
    id_mail_predef: given('id_mail_predef'), id_mail_tipo: draft.id_mail_tipo ? Number(draft.id_mail_tipo) : null,
    id_divisione: draft.id_divisione ? String(draft.id_divisione) : null, des_divisione: given('des_divisione'),
  }]);
  const [{ key }] = await db.select<{ key: number }>(sql`SELECT id_pra_t_app AS key FROM pratiche_t WHERE id_pratica_t = ${id_pratica_t}`) as [{ key: number }];
  const name = given('rag_soc_ute_grp_inc');
  await insert(db, 'pratiche_r', [{
    id_pratica_t, id_pra_t_app: key, stato: 'A', dt_incarico: now, progressivo: 1, note: given('note_incaricato'), pubblica: given('pubblica_nota'),
    ...(draft.is_wf === 'S'
      ? {
        id_workflow_r: given('id_workflow_r_ini'), titolo_wf_r: given('desc_workflow_r_ini'), id_utente_incaricato: given('id_workflow_ute'),
        descr_utente_incaricato: given('rag_soc_ute_wf'),
      }
      : {
        id_utente_incaricato: given('id_utente_inc'), id_gruppo_lavoro: given('id_gruppo_inc'),
        ...(draft.id_utente_inc ? { descr_utente_incaricato: name } : draft.id_gruppo_inc ? { descr_gruppo_lavoro: name } : {}),
      }),
  }]);
  return id_pratica_t;
}).catch(worded((reason) => `${text('mob.Pla_ImpSalvarePratica')} (${reason})`));

export type HeadChanges = Partial<Pick<PraticheTRow, 'titolo' | 'descrizione' | 'priorita'>>;

/** Changes the head of a case, given by its local key. What the server has to know is noted. */
export async function idPra_salvaModifichePratica(db: Sql, key: number, changes: HeadChanges): Promise<void> {
  const columns = Object.keys(changes) as (keyof HeadChanges)[];
  if (columns.length === 0) return;
  await db.transaction(async (db) => {
    const [row] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pra_t_app = ${key}`);
    if (!row) throw new Failure(text('mob.Pra_PraticaNonTrovata'));
    await insert(db, 'pratiche_t', [{ ...row, ...changes }], 'OR REPLACE');
    if (row.id_pratica_t < 0) return; // a new case is sent as a whole
    await db.run(sql`DELETE FROM pratiche_t_log WHERE id_pra_t_app = ${key} AND tipo_dato IN ${oneOf(columns)}`);
    await insert(db, 'pratiche_t_log', columns.map((tipo_dato) => ({ id_pra_t_app: key, tipo_dato, whenlog: Date.now() })));
  });
}
