// How work on a case reaches the server. The office corrects, bills and deletes the same rows. So each row that waits goes this way:
//
// 1. The user saves it (save.ts). versions.ts notes what the server had of it until then.
// 2. If it was sent before, late-changes.ts asks the server what has become of it:
//    - A new row without an answer gets the id of its copy there, if there is one (rules/copies.ts).
//    - The row takes over what the office has corrected, and keeps what the user has changed.
//    - If it is in a document by now, a change comes too late, and the user is told. Some servers don't say this of work on a case as a whole. After a lost answer to such
//      a document unanswered.ts finds it.
//    - If the office has deleted it, it is deleted here, too, or sent as a new one if the user has changed it since.
// 3. What the server doesn't have yet is sent here. versions.ts notes it until there is an answer.
import { asCode, asNumber, mapOf, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { queue } from '#base/turns.ts';
import { sendBatches } from '#cases/upload/batches.ts';
import { callServer } from '#core/server/calls.ts';
import { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import { removeWork } from '../tree/remove.ts';
import { compareWork } from './late-changes.ts';
import { entriesOf, type WorkWithSerials } from './rules/entries.ts';
import { withSerials } from './serials.ts';
import { editedWork, triedWork } from './versions.ts';

/** Work with the name of its article for messages. */
interface WaitingRow extends WorkWithSerials { readonly descr_art: string | null }

const acceptance = recordOf({
  status_insedit: asCode,
  status_delete: asCode,
  /** The server's ids of new rows, by their ids on the device. */
  id_inseriti: mapOf(asNumber),
});
type Inserted = Read<typeof acceptance>['id_inseriti'];

/** Uploads one after the other: two would send the same rows twice. */
export const inTurn = queue();

/** The server's ids of rows that were new, by their ids on the device. A page that was opened before doesn't know them. */
export const idsOfNewWork = new Map<number, number>();

/** Whether the server may have work on a case whose id there is not known yet. */
export async function isWorkUnanswered(db: Sql, id: number): Promise<boolean> {
  const rows = await db.select<{ key: number }>(sql`SELECT id_pratica_art_app AS key FROM pratiche_art WHERE id_pratica_t = ${id} AND id_pratica_art IS NULL`);
  return rows.some(({ key }) => triedWork.has(key));
}

/** Sends the unsent work of a company, or that of `which`, and returns the reason for each row that the server refuses. */
export const idImp_inviaPraticheArt = (db: Sql, company: number, which: Query = sql`TRUE`): Promise<string[]> => inTurn(async () => {
  const refused = await sendWaiting(db, company, which);
  return refused.length > 0 ? refused : sendWaiting(db, company, which); // what has changed meanwhile, and deleted rows whose id on the server has become known only now
});

const waitingRows = (db: Sql, company: number, which: Query): Promise<WaitingRow[]> => db.select(sql`
  SELECT ${withSerials}, (SELECT descr_art FROM articoli a WHERE a.id_articolo = CAST(w.id_articolo AS TEXT) AND a.id_az_mrv = t.id_ditta) AS descr_art
  FROM pratiche_art w JOIN pratiche_t t USING (id_pratica_t)
  WHERE id_ditta = ${company} AND (id_pratica_art IS NULL OR sn_modificato = 'S' OR sn_eliminato = 'S') AND ${which} ORDER BY id_pratica_art_app`);

async function sendWaiting(db: Sql, company: number, which: Query): Promise<string[]> {
  return sendBatches({
    items: await waitingRows(db, company, which), size: 100,
    async send(batch) {
      await compareWork(db, company, batch);
      const waiting = await waitingRows(db, company, sql`id_pratica_art_app IN ${oneOf(keysOf(batch))}`);
      const open = waiting.filter(({ id_pratica_art, id_pratica_art_app: key, sn_eliminato }) => id_pratica_art || sn_eliminato !== 'S' || triedWork.has(key));
      await removeWork(db, keysOf(waiting.filter((row) => !open.includes(row)))); // they were deleted before they were sent
      triedWork.forget(keysOf(batch)); // what has become of them is known now
      if (open.length > 0) await triedWork.sending(open.map((row) => [row.id_pratica_art_app, { sent: row.whenlog, row: entriesOf(row) }]), () => send(db, company, open));
    },
    nameOf: ({ des_art_sost, note, descr_art, id_articolo }) => des_art_sost || note || descr_art || String(id_articolo),
  });
}

/** Sends unsent work while the user goes on working. If anything stays behind, the user is told that the next synchronisation sends it. */
export async function sendWaitingWork(db: Sql, company: number, which: Query, milliseconds = 5000): Promise<void> {
  const refused = await idImp_inviaPraticheArt(db, company, which).catch((error: Error) => [error.message]);
  if (refused.length > 0) await idS_mostraMessaggio(text('mob.Imp_ImpSyncRicambio'), milliseconds);
}

async function send(db: Sql, company: number, rows: readonly WaitingRow[]): Promise<void> {
  const deleted = rows.filter(({ sn_eliminato, id_pratica_art }) => sn_eliminato === 'S' && id_pratica_art);
  const written = rows.filter((row) => !deleted.includes(row)); // also a row that was deleted after a lost answer: the server tells its id
  const { status_insedit, status_delete, id_inseriti } = await callServer(db, 'res/mobile/Impianti/inviaPraticheArt', {
    aziende: String(company), pratiche_art: written.map((row) => ({ ...row, descr_art: undefined, sn_eliminato: 'N', matricole: JSON.parse(row.matricole) as string[] })),
    pratiche_art_canc: deleted.map(({ id_pratica_art }) => id_pratica_art),
  }, 'pra_art', acceptance);
  const accepted = status_insedit === 'OK' ? written.filter((row) => idOf(row, id_inseriti)) : [];
  const gone = status_delete === 'OK' ? deleted : [];
  for (const row of accepted) idsOfNewWork.set(row.id_pratica_art_app, idOf(row, id_inseriti)!);
  await db.transaction(async (db) => {
    await db.runMany( // a row that the user has changed since stays marked
      'UPDATE pratiche_art SET id_pratica_art = ?, sn_modificato = iif(whenlog IS ?, \'N\', sn_modificato) WHERE id_pratica_art_app = ?',
      accepted.map((row) => [idOf(row, id_inseriti)!, row.whenlog, row.id_pratica_art_app]));
    await removeWork(db, keysOf(gone));
    await noteTaken(db, [...accepted, ...gone]);
  });
  if (accepted.length + gone.length < rows.length) throw new ServerError(text('mob.G_ImpossibileInviareDati'), { status: 200, refused: true });
}

/** Notes that the server has taken these rows. Only what the user has changed while they were being sent is still newer. */
async function noteTaken(db: Sql, rows: readonly WaitingRow[]): Promise<void> {
  const changed = await db.select<WorkWithSerials>(sql`SELECT ${withSerials} FROM pratiche_art w WHERE sn_modificato = 'S' AND id_pratica_art_app IN ${oneOf(keysOf(rows))}`);
  for (const sent of rows) {
    const now = changed.find(({ id_pratica_art_app }) => id_pratica_art_app === sent.id_pratica_art_app);
    await editedWork.set(db, now ?? sent, now && entriesOf(sent));
  }
}

const keysOf = (rows: readonly PraticheArtRow[]): number[] => rows.map(({ id_pratica_art_app }) => id_pratica_art_app);

const idOf = ({ id_pratica_art, id_pratica_art_app }: WaitingRow, inserted: Inserted): number | undefined =>
  inserted?.[id_pratica_art_app] ?? (id_pratica_art || undefined);
