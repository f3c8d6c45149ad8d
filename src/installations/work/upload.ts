// How work on a case reaches the server. The office corrects and deletes the same rows, and puts them into documents. So each row that waits goes this way:
//
// 1. When the user saves it (save.ts), core/server/edits.ts notes what the server had of it until then.
// 2. Before it is sent, late-changes.ts asks the server for the work on the case. If the row is in a document by now, the change comes too late, and the user is told.
//    Otherwise the row takes over what the office has corrected, and keeps what the user has changed. If an answer was lost when a document was made from the whole case,
//    unanswered.ts first finds out which document it is.
// 3. It is sent here. `triedWork` notes what was sent until there is an answer.
// 4. A new row without an answer is sent again to learn its id. `restore` then gives the office's corrections back.
import { asCode, asNumber, mapOf, recordOf, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { queue } from '#base/turns.ts';
import { sendBatches } from '#cases/upload/batches.ts';
import { callServer } from '#core/server/calls.ts';
import { refusalOf } from '#core/server/refusal.ts';
import { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { idS_mostraMessaggio } from '#ui/dialogs.ts';
import type { WorkRecord } from '../tree/record.ts';
import { removeWork } from '../tree/remove.ts';
import { storeFromServer } from '../tree/store.ts';
import { compareWork, editedWork, takeCorrections, triedWork, versionsOf } from './late-changes.ts';
import { entriesOf, type Entries, type WorkWithSerials } from './rules/entries.ts';
import { withSerials } from './serials.ts';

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
  return refused.length > 0 ? refused : sendWaiting(db, company, which); // what has changed meanwhile, and rows whose id on the server has become known only now
});

const waitingRows = (db: Sql, company: number, which: Query): Promise<WaitingRow[]> => db.select(sql`
  SELECT ${withSerials}, (SELECT descr_art FROM articoli a WHERE a.id_articolo = CAST(w.id_articolo AS TEXT) AND a.id_az_mrv = t.id_ditta) AS descr_art
  FROM pratiche_art w JOIN pratiche_t t USING (id_pratica_t)
  WHERE id_ditta = ${company} AND (id_pratica_art IS NULL OR sn_modificato = 'S' OR sn_eliminato = 'S') AND ${which} ORDER BY id_pratica_art_app`);

async function sendWaiting(db: Sql, company: number, which: Query): Promise<string[]> {
  const rows = await waitingRows(db, company, which);
  const isUnknown = ({ id_pratica_art, id_pratica_art_app, sn_eliminato }: WaitingRow): boolean =>
    !id_pratica_art && sn_eliminato === 'S' && !triedWork.has(id_pratica_art_app);
  await removeWork(db, keysOf(rows.filter(isUnknown))); // they were deleted before they were sent
  const items = rows.filter((row) => !isUnknown(row));
  return sendBatches({
    items, size: 100,
    send: async (batch) => {
      const there = await compareWork(db, company, batch);
      const open = await waitingRows(db, company, sql`id_pratica_art_app IN ${oneOf(keysOf(batch))}`);
      if (open.length === 0) return;
      const unanswered = new Map(open.map(({ id_pratica_art_app: key }) => [key, versionsOf(triedWork.attempt(key)).filter((version) => version !== undefined)]));
      triedWork.note(open.flatMap((row) => { // of several attempts the last one is the latest that the server may have
        const [now, earlier] = [entriesOf(row), unanswered.get(row.id_pratica_art_app)!];
        const others = earlier.filter((version) => JSON.stringify(version) !== JSON.stringify(now)); // a row that the server refuses is sent again for good
        return earlier.length > 0 ? [[row.id_pratica_art_app, { sent: row.whenlog, row: now, earlier: others }] as const] : [];
      }));
      await triedWork.sending(open.map((row) => [row.id_pratica_art_app, { sent: row.whenlog, row: entriesOf(row) }]), () => send(db, company, open))
        .catch((error) => dropRefused(db, open, error));
      await restore(db, unanswered, there);
    },
    nameOf: ({ des_art_sost, note, descr_art, id_articolo }) => des_art_sost || note || descr_art || String(id_articolo),
  });
}

/**
 * A deleted row is sent only to learn its id on the server. If this refuses it, the row is forgotten. Otherwise the case would wait for it for good, and nobody could
 * see why. What the server may have of it comes with the installation, and can be deleted there.
 */
async function dropRefused(db: Sql, [row, ...others]: readonly WaitingRow[], error: unknown): Promise<void> {
  if (others.length > 0 || row!.id_pratica_art || row!.sn_eliminato !== 'S' || refusalOf(error) === undefined) throw error;
  await removeWork(db, keysOf([row!]));
}

/**
 * After a missing answer a new row is sent again, because the device doesn't know its id on the server yet. This overwrites what the office has changed in it meanwhile.
 * So the device takes that over from what the server had before, and sends it back.
 */
async function restore(db: Sql, unanswered: ReadonlyMap<number, readonly Entries[]>, there: readonly WorkRecord[]): Promise<void> {
  await db.transaction(async (db) => {
    for (const row of await db.select<WorkWithSerials>(sql`
      SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_art_app IN ${oneOf([...unanswered.keys()])}`)) {
      const record = there.find(({ id_pratica_art }) => id_pratica_art === row.id_pratica_art);
      const sent = unanswered.get(row.id_pratica_art_app)!;
      if (record && sent.length > 0 && record.sn_doc_generato === 'S') { // it was in a document by then: sent as it was billed, it is again
        await storeFromServer(db, row.id_pratica_t!, [record]);
        await update(db, 'pratiche_art', { sn_modificato: 'S' }, sql`id_pratica_art_app = ${row.id_pratica_art_app}`);
      } else if (record && sent.length > 0 && row.sn_modificato === 'N' && row.sn_eliminato === 'N') await takeCorrections(db, row, { record, sent, there: entriesOf(row) });
    }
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
  });
  for (const row of [...accepted, ...gone]) await editedWork.forget(db, row);
  const changed = await db.select<WorkWithSerials>(sql`
    SELECT ${withSerials} FROM pratiche_art w WHERE sn_modificato = 'S' AND id_pratica_art_app IN ${oneOf(keysOf(accepted))}`); // while they were being sent
  for (const row of changed) await editedWork.set(db, row, entriesOf(accepted.find(({ id_pratica_art_app }) => id_pratica_art_app === row.id_pratica_art_app)!));
  if (accepted.length + gone.length < rows.length) throw new ServerError(text('mob.G_ImpossibileInviareDati'), { status: 200, refused: true });
}

const keysOf = (rows: readonly PraticheArtRow[]): number[] => rows.map(({ id_pratica_art_app }) => id_pratica_art_app);

const idOf = ({ id_pratica_art, id_pratica_art_app }: WaitingRow, inserted: Inserted): number | undefined =>
  inserted?.[id_pratica_art_app] ?? (id_pratica_art || undefined);
