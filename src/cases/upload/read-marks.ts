// Tells the server which cases the user has read. A case that was read here has the time in `letta` until the server knows.
import { asSent } from '#base/reading.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import { recordFromServer } from '#core/server/calls.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { CaseKey } from '../case.ts';

interface ReadMark {
  readonly id_pratica: number;
  /** The time of the content that the user has seen, or 0 for an unread case. */
  readonly dt_letta: number;
}

/** Sends read marks of a company. */
async function idPra_syncPraLette(db: Sql, company: number, pra_lette: readonly ReadMark[]): Promise<void> {
  await recordFromServer(db, 'res/mobile/RestMobile/syncNotifiche', { aziende: String(company), pra_lette, area: 'PRA' }, 'respratiche', asSent);
  await db.run(sql`UPDATE pratiche_t SET letta = 1 WHERE letta > 1 AND id_pratica_t IN ${oneOf(pra_lette.map(({ id_pratica }) => id_pratica))}`);
}

/** Sends all read marks of a company that the server doesn't have yet. */
export async function idPra_aggiornaLette(db: Sql, company: number): Promise<void> {
  const synchronised = Number(getJsonLastSyncroDate()[`${company}|_PRCR`] ?? 0);
  const marks = await db.select<ReadMark>(sql`
    SELECT id_pratica_t AS id_pratica, max(ifnull(last_update, 0), ${synchronised}) AS dt_letta FROM pratiche_t
    WHERE id_ditta = ${company} AND id_pratica_t > 0 AND letta > 1`);
  if (marks.length > 0) await idPra_syncPraLette(db, company, marks);
}

/** Marks a case as read or unread, and tells the server. Without an answer, the next synchronisation sends that it was read. */
export async function idPra_cambiaStatoLettura(db: Sql, { id_pratica_t, id_ditta }: CaseKey, read: boolean): Promise<void> {
  const now = serverTime();
  await db.run(sql`UPDATE pratiche_t SET letta = ${read ? now : 0}, notifica = iif(${Number(read)}, 0, notifica) WHERE id_pratica_t = ${id_pratica_t}`);
  if (id_pratica_t > 0) idPra_syncPraLette(db, id_ditta!, [{ id_pratica: id_pratica_t, dt_letta: read ? now : 0 }]).catch(console.warn);
}
