import { Failure } from '#base/failure.ts';
import { stored } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idsOnServer } from '../current-id.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import { removeCases } from '../download/purge.ts';
import { idPra_salvaModifichePratica } from '../edit/save-case.ts';
import { waitingNotes } from './notes.ts';
import { stepsOf } from './replace-steps.ts';

/** The ids that the server has given to cases of this device, by their local keys. They are kept until the server's copy has replaced the case. */
const created = stored<Readonly<Record<number, number>>>('casesCreated', {});

/** Sends a case that was made on this device, and replaces it by the server's copy. Returns its id on the server. */
export async function idPra_syncNuovaPratica(db: Sql, row: PraticheTRow): Promise<number> {
  const { id_pra_t_app: key, id_ditta, id_prospect } = row;
  const company = id_ditta!;
  if (id_prospect && id_prospect < 0) await idP_spedisciProspectToMrv(db, id_prospect, { company }); // the case follows the prospect to its new id
  if (!created.value[key]) created.value = { ...created.value, [key]: await create(db, company, row.id_pratica_t) };
  const id = created.value[key]!;
  const delivery = await askForCases(db, company, [id]);
  await db.transaction(async (db) => {
    await storeCases(db, delivery);
    await moveEdits(db, row, id);
    await removeCases(db, [{ id: row.id_pratica_t, key }]);
  });
  idsOnServer.set(row.id_pratica_t, id);
  const { [key]: _, ...others } = created.value;
  created.value = others;
  return id;
}

/** Moves notes to the server's copy, and what the user has changed in the head since the case was sent. */
async function moveEdits(db: Sql, before: PraticheTRow, id: number): Promise<void> {
  const select = (id: number): Promise<PraticheTRow[]> => db.select(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`);
  const [[now], [copy], [active]] = [await select(before.id_pratica_t), await select(id), await stepsOf(db, id)];
  if (!now) return;
  if (!copy) {
    if ((await waitingNotes(db, sql`id_pratica_t = ${before.id_pratica_t}`)).length > 0) throw new Failure(text('mob.Pra_PraNonVisibOEliminata')); // they have no other place
    return;
  }
  const changed = (['titolo', 'descrizione', 'priorita'] as const).filter((column) => now[column] !== before[column]);
  await idPra_salvaModifichePratica(db, copy.id_pra_t_app, Object.fromEntries(changed.map((column) => [column, now[column]])));
  if (active) await db.run(sql`
    UPDATE pratiche_note SET id_pra_r_app = ${active.id_pra_r_app}, id_pratica_r = ${active.id_pratiche_r}
    WHERE id_pra_r_app IN (SELECT id_pra_r_app FROM pratiche_r WHERE id_pratica_t = ${before.id_pratica_t})`);
}

/** Creates the case on the server. Empty columns are left out. */
async function create(db: Sql, company: number, id: number): Promise<number> {
  const [head] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`);
  const [step] = await stepsOf(db, id);
  const pratica = {
    ...only(head!, 'id_soggetto', 'id_prospect', 'titolo', 'descrizione', 'id_impianto_t', 'id_cls1', 'id_cls2', 'id_risorsa', 'tipo', 'priorita', 'id_destinatario',
      'gruppi', 'utenti', 'contatti', 'id_divisione'),
    ...(step && only(step, 'id_utente_incaricato', 'id_gruppo_lavoro', 'id_workflow_r', 'note', 'pubblica')),
    ...(head!.id_workflow && { id_workflow_t: head!.id_workflow }),
  };
  const { risultato } = await callServer<{ risultato: { readonly id_pratica_t?: number | string } }>(
    db, 'res/mobile/PraticheApp/creaPratica', { aziende: String(company), pratica }, 'creapra');
  const given = Number(risultato?.id_pratica_t);
  if (!(given > 0)) throw unanswered();
  return given;
}

/** Some columns of a row that are not empty. */
const only = <Row extends object>(row: Row, ...columns: readonly (keyof Row & string)[]): object =>
  Object.fromEntries(columns.filter((column) => row[column]).map((column) => [column, row[column]]));
