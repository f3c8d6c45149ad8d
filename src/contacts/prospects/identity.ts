// What a prospect becomes once the server knows it: the same prospect with another id, or a customer.
import type { SubjectKey } from '#core/of-person.ts';
import type { Sql } from '#database/database.ts';
import type { AnasogRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { follow } from '../belongings.ts';
import { noteSuccessor } from '../current-key.ts';
import { refreshSubject } from '../opened.ts';
import type { PersonRecord } from '../record.ts';
import { removeDetails } from '../remove.ts';
import { noteNewcomers, storePeople } from '../store.ts';
import { device_inserisciSogAddInfo, readTerms, removeTerms } from '../terms.ts';
import { editedPeople, peopleAsSent, type Attempt } from './versions.ts';

interface Answer {
  readonly now: SubjectKey;
  /** The code of the customer. */
  readonly code?: string | undefined;
  /** The prospect as the server has it now. */
  readonly copy?: PersonRecord;
  /** What was sent. What the user has changed since is still to be sent. */
  readonly attempt: Attempt;
}

/** Stores what the server has made of a prospect. Everything that belongs to the prospect follows, also the address book if it is open there. */
export async function takeIdentity(db: Sql, row: AnasogRow, { now, code, copy, attempt }: Answer): Promise<void> {
  const { id_az_mrv: company, id_qel: before } = row;
  await db.transaction(async (db) => {
    await follow(db, company!, before!, now);
    await (now.tipo === 'S' ? becomeCustomer(db, row, now.id, code) : becomeKnown(db, row, now.id, attempt.sent));
    if (copy) await storePeople(db, [copy], company!);
    noteSuccessor(company!, before!, now);
  });
  const [later] = await peopleAsSent(db, sql`id = ${row.id} AND modificato = 1`);
  if (later && attempt.row) await editedPeople.set(db, later, attempt.row);
  for (const key of [{ tipo: 'P', id: before! }, now] as const) await refreshSubject(db, company!, key);
}

/** Gives the prospect its new id. The address book may have another copy with this id already: it is deleted, unless the user has changed it. Then the prospect is. */
async function becomeKnown(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number, sent: number | null): Promise<void> {
  const copy = sql`tipo = 'P' AND id_az_mrv = ${company} AND id_qel = ${now}`;
  const [known] = await db.select(sql`SELECT id FROM anasog WHERE ${copy} AND id = ${id}`); // also if a synchronisation has recognised it while it was being sent
  if (!known) {
    const [changed] = await db.select(sql`SELECT id FROM anasog WHERE ${copy} AND modificato = 1`);
    await removeTerms(db, company!, 'P', [changed ? before! : now]);
    await db.run(sql`DELETE FROM anasog WHERE ${changed ? sql`id = ${id}` : copy}`);
  }
  await db.run(sql`UPDATE anasog SET id_qel = ${now}, modificato = iif(whenlog IS ${sent}, 0, modificato) WHERE id = ${id}`);
  await db.run(sql`UPDATE info_com SET idProsp = ${now} WHERE id_ditta = ${company} AND idProsp = ${before}`);
}

/**
 * Turns the prospect into a customer. Until the next download brings its own terms and price lists, it keeps those that it had: it may get an order before. If the
 * customer is there already, the prospect is deleted.
 */
async function becomeCustomer(db: Sql, { id, id_az_mrv: company, id_qel: before }: AnasogRow, now: string | number, code = ''): Promise<void> {
  const { idProsp: _, idsgg: reference = null, ...terms } = await readTerms(db, company!, 'P', before!);
  await removeDetails(db, company!, 'P', [String(before)]);
  const known = await db.select(sql`SELECT id FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} AND id_sogg = ${String(now)}`);
  if (known.length > 0) await db.run(sql`DELETE FROM anasog WHERE id = ${id}`);
  else {
    await db.run(sql`
      UPDATE anasog SET tipo = 'S', tp_sog = 'C', cod_tp_sog = 'C', id_sogg = ${String(now)}, cod_sog = ${code}, id_qel = 0, modificato = 0, whenlog_mrv = NULL,
        provincia = substr(provincia, 3) -- a prospect's begins with the country
      WHERE id = ${id}`);
    await noteNewcomers(db, company!, [String(now)]);
    await device_inserisciSogAddInfo(db, company!, [{ ...terms, idsgg: String(now) }]);
    await db.run(sql`
      INSERT INTO sog_listini (id_soggetto, id_az_mrv, progressivo, id_listino)
      SELECT ${String(now)}, id_az_mrv, progressivo, id_listino FROM sog_listini WHERE id_az_mrv = ${company} AND id_soggetto = ${reference}`);
  }
}
