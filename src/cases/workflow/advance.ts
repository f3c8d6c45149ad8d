import { Failure, step } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { text, type TextKey } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { unanswered, within } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import type { CaseListRow, CaseStep } from '../case.ts';
import { askForCases } from '../download/cases.ts';
import { bringBack } from '../download/purge.ts';
import { stepRecord } from '../download/record.ts';
import { idPra_inviaNoteMod } from '../upload/notes.ts';
import { replaceSteps, stepsOf } from '../upload/replace-steps.ts';
import { inTurn } from '../upload/turns.ts';
import { closesCase, goesBack, type StepLink } from './next-steps.ts';

/** The user or group that gets the case, with its name. Without either the server decides: it gives a forwarded case to the user himself. */
export interface Assignee { readonly user?: number | null; readonly group?: number | null; readonly name?: string; readonly note?: string }

interface Move extends Assignee {
  readonly head: CaseListRow;
  readonly active: CaseStep;
  /** The way that the case takes. Without one the active step is forwarded. */
  readonly link?: StepLink;
  /** Whether the case is as on the server. */
  readonly online: boolean;
}

export interface Moved {
  /** Where the move was made. A closed case leaves the device with the next synchronisation. */
  readonly where: 'server' | 'device' | 'closed';
  /** Why the server has refused the move, which was made on the device then. */
  readonly refusal?: string;
}

/** Others have moved a case since the user saw it, so he has to decide again, or they have taken it over. */
export class MovedMeanwhile extends Failure {
  constructor(key: TextKey = 'mob.Pra_MovedMeanwhile') {
    super(text(key));
  }
}

/**
 * Takes a case to another step, or forwards it. If the server doesn't do it, the device does, provided that the next step can be worked on without a
 * connection. Only the server closes a case.
 */
export async function idPra_avanzaPratica(db: Sql, move: Move): Promise<Moved> {
  const { link, online } = move;
  const possibleHere = link && !closesCase(link) && !(online && goesBack(link)) ? link : undefined; // if the server may have moved the case, there is no way back
  let time = Date.now();
  if (online && idDev_checkNetwork()) {
    try {
      return await inTurn(async () => {
        await prepare(db, move);
        time = Date.now(); // by it the step is found in the history of the case if the answer gets lost
        return moveOnServer(db, move);
      });
    } catch (error) {
      if (possibleHere?.offline !== 'S' || error instanceof MovedMeanwhile) {
        throw error instanceof Failure ? error : new Failure(`${text('mob.G_ImpossibileCaricareDati')} (${(error as Error).message})`, { cause: error });
      }
      await moveHere(db, { ...move, time }, possibleHere);
      const refusal = refusalOf(error);
      return { where: 'device', ...(refusal && { refusal }) };
    }
  }
  if (!possibleHere) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} (6)`);
  await moveHere(db, { ...move, time }, possibleHere);
  return { where: 'device' };
}

/** So many milliseconds the server has to say where a case is, also on a slow line. On a dead one the user would wait for minutes, although nothing has been moved yet. */
const PATIENCE = 30_000;

/** Makes sure that the case is still where the user sees it: the call names only the step that it goes to, and the server would also take it there from another one. */
async function prepare(db: Sql, { head: { id_pratica_t: id, id_ditta }, active: { id_pratiche_r } }: Move): Promise<void> {
  const { records: [there] } = await within(PATIENCE, askForCases(db, id_ditta!, [id]));
  if (!there) throw new MovedMeanwhile('mob.Pra_PraNonVisibOEliminata');
  if (there.righe?.length && there.righe.at(-1)!.idR !== id_pratiche_r) throw new MovedMeanwhile();
  await idPra_inviaNoteMod(db, id_ditta!, sql`id_pratica_t = ${id}`); // they belong to the step that ends
}

async function moveOnServer(db: Sql, { head: { id_pratica_t: id, id_ditta }, link, user = null, group = null, note = '' }: Move): Promise<Moved> {
  const { stato, risultato: active } = await callServer(db, 'res/mobile/RestMobile/avanzaPraticheOnline', {
    aziende: String(id_ditta), id_pra_t: id, id_wf_r_d: link?.id_wf_r_to ?? null, id_utente_incaricato: user, id_gruppo_incaricato: group, note,
    ann_ava: link?.sn_annulla_avanza ?? 'N', chiudi: link?.chiudi ?? 'N',
  }, 'respratiche', recordOf({ stato: asCode, risultato: stepRecord }));
  if (stato === 'C') return { where: 'closed' };
  if (!active) throw unanswered();
  await step('AP0', replaceSteps(db, id, await stepsOf(db, id), active), 'mob.G_ImpossibileAvanzarePratica');
  return { where: 'server' };
}

/** Makes the step on the device, as of a time. The next synchronisation sends it. */
const moveHere = (
  db: Sql, { head, active, user, name, note = '', time }: Move & { readonly time: number }, { id_wf_r_to, titolo_r, offline }: StepLink,
): Promise<void> => step('AP0', db.transaction(async (db) => {
  const { id_pratica_t, progressivo, id_utente_incaricante, id_gruppo_lavoro, descr_gruppo_lavoro, dt_scadenza, whenlog } = active;
  await bringBack(db, head);
  await db.run(sql`UPDATE pratiche_r SET stato = 'C' WHERE id_pratica_t = ${id_pratica_t} AND stato = 'A'`);
  await insert(db, 'pratiche_r', [{
    id_pratica_t, progressivo: progressivo + 1, id_utente_incaricante, id_gruppo_lavoro, descr_gruppo_lavoro, dt_scadenza, whenlog, dt_incarico: time, note, pubblica: 'N',
    id_utente_incaricato: user, descr_utente_incaricato: user ? name : null, stato: offline === 'N' ? 'L' : 'A',
    id_workflow_r: id_wf_r_to, titolo_wf_r: titolo_r, descr_link_workflow: titolo_r,
  }]);
}), 'mob.G_ImpossibileAvanzarePratica');
