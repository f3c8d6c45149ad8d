import { Failure } from '#base/failure.ts';
import { asNumber, needed, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { idP_spedisciProspectToMrv } from '#contacts/prospects/send.ts';
import { callServer } from '#core/server/calls.ts';
import { unanswered } from '#core/server/request.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheTRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idsOfNewCases } from '../current-id.ts';
import { askForCases, storeCases } from '../download/cases.ts';
import { removeCases } from '../download/purge.ts';
import { headChanges, idPra_salvaModifichePratica } from '../edit/save-case.ts';
import { waitingNotes } from './notes.ts';
import { stepsOf } from './replace-steps.ts';
import { presentCases, recognise, rememberId, triedCases, type NewHead } from './sent-cases.ts';

/** Sends a case that was made on this device, and replaces it by the server's copy. Returns its id on the server. */
export async function idPra_syncNuovaPratica(db: Sql, row: PraticheTRow): Promise<number> {
  const { id_pra_t_app: key, id_pratica_t: local, id_ditta, id_prospect } = row;
  const company = id_ditta!;
  if (id_prospect && id_prospect < 0) await idP_spedisciProspectToMrv(db, id_prospect, { company }); // the case follows the prospect to its new id
  await recognise(db, row);
  const id = triedCases.attempt(key)?.id ?? await create(db, company, key);
  const delivery = await askForCases(db, company, [id]);
  await db.transaction(async (db) => {
    await storeCases(db, delivery);
    await moveEdits(db, local, triedCases.attempt(key)!.sent.head, id);
    await removeCases(db, [{ id: local, key }]);
  });
  idsOfNewCases.set(local, id);
  triedCases.forget([key]);
  return id;
}

/** Moves notes to the server's copy, and what the user has changed in the head since the case was sent. */
async function moveEdits(db: Sql, local: number, sent: NewHead, id: number): Promise<void> {
  const select = (id: number): Promise<PraticheTRow[]> => db.select(sql`SELECT * FROM pratiche_t WHERE id_pratica_t = ${id}`);
  const [[now], [copy], [active]] = [await select(local), await select(id), await stepsOf(db, id)];
  if (!now) return;
  if (!active && (await waitingNotes(db, sql`id_pratica_t = ${local}`)).length > 0) { // they have no other place
    throw new Failure(text(copy ? 'mob.Pra_NotesNeedStep' : 'mob.Pra_PraNonVisibOEliminata'));
  }
  if (!copy) return;
  await idPra_salvaModifichePratica(db, copy.id_pra_t_app, headChanges(sent, now));
  if (active) await db.run(sql`
    UPDATE pratiche_note SET id_pra_r_app = ${active.id_pra_r_app}, id_pratica_r = ${active.id_pratiche_r}
    WHERE id_pra_r_app IN (SELECT id_pra_r_app FROM pratiche_r WHERE id_pratica_t = ${local})`);
}

const created = recordOf({ risultato: recordOf({ id_pratica_t: needed(asNumber) }) });

/** Creates the case on the server, and returns its id there. */
async function create(db: Sql, company: number, key: number): Promise<number> {
  const [row] = await db.select<PraticheTRow>(sql`SELECT * FROM pratiche_t WHERE id_pra_t_app = ${key}`);
  const [step] = await stepsOf(db, row!.id_pratica_t);
  const head = only(row!, 'id_soggetto', 'id_prospect', 'titolo', 'descrizione', 'id_impianto_t', 'id_cls1', 'id_cls2', 'id_risorsa', 'tipo', 'priorita', 'id_destinatario',
    'gruppi', 'utenti', 'contatti', 'id_divisione');
  const pratica = {
    ...head, ...(step && only(step, 'id_utente_incaricato', 'id_gruppo_lavoro', 'id_workflow_r', 'note', 'pubblica')), ...(row!.id_workflow && { id_workflow_t: row!.id_workflow }),
  };
  const attempt = { before: await presentCases(db, company), sent: { head, time: serverTime() } };
  const id = await triedCases.sending([[key, attempt]], async () => {
    const { risultato } = await callServer(db, 'res/mobile/PraticheApp/creaPratica', { aziende: String(company), pratica }, 'creapra', created);
    if (!risultato?.id_pratica_t) throw unanswered();
    return risultato.id_pratica_t;
  });
  rememberId(key, id, attempt);
  return id;
}

/** Some columns of a row that are not empty. */
const only = <Row extends object>(row: Row, ...columns: readonly (keyof Row & string)[]): Partial<Row> =>
  Object.fromEntries(columns.filter((column) => row[column]).map((column) => [column, row[column]])) as Partial<Row>;
