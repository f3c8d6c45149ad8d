// Downloads the open payments of customers.
import { step } from '#base/failure.ts';
import { listOf, mapOf, recordOf, type Read } from '#base/reading.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idS_getDitteUtente } from '#core/configuration/download.ts';
import { idO_updateDataPuntuale } from '#core/last-sync.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { callServer, companySince } from '#core/server/calls.ts';
import { serverTime } from '#core/server/time.ts';
import { synchronising } from '#core/synchronising.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deadlineRecord, deadlineRows } from './rules/rows.ts';

/**
 * Downloads the deadlines of all customers of a company: what has changed since a time, or everything.
 * A customer without deadlines may be new on the device, so all of its deadlines are asked for.
 */
export async function idSca_syncScadenze(db: Sql, company: number, since?: number): Promise<void> {
  const customers = await step('SCA 1', db.select<{ id_sogg: string; known: 0 | 1 }>(sql`
    SELECT id_sogg, EXISTS (SELECT id FROM scadenze s WHERE s.id_az_mrv = a.id_az_mrv AND s.id_sogg = a.id_sogg) AS known
    FROM anasog a WHERE tipo = 'S' AND id_az_mrv = ${company} ORDER BY id`));
  for (const known of [1, 0]) {
    const ids = customers.filter((customer) => customer.known === known).map(({ id_sogg }) => id_sogg);
    await download(db, ids, companySince(company, known ? since : undefined), (db, received) => store(db, company, received));
  }
}

/** Downloads the deadlines of some customers of the current company. */
export async function idSca_getScadenze(db: Sql, customers: readonly string[]): Promise<void> {
  const [id_ditta, whenlog] = [getIdDitta(), serverTime()];
  await download(db, customers, companySince(id_ditta), async (db, received, asked) => {
    await store(db, id_ditta, received);
    for (const id_object of asked) await idO_updateDataPuntuale(db, { area: '_SURF', tp_object: 'SOG_S', id_object, id_ditta, whenlog });
  });
}

/** Does the same when the user asks for it. */
export const idSca_avviaSyncMirataScad = (db: Sql, customers: readonly string[]): Promise<void> => synchronising(db, async () => {
  await idS_getDitteUtente(db, 'appver');
  await idSca_getScadenze(db, customers);
});

/** The deadlines by the id of their customer. */
const received = mapOf(listOf(deadlineRecord));
type Received = Read<typeof received>;

type Store = (db: Sql, received: Received, asked: readonly string[]) => Promise<void>;

const download = (db: Sql, items: readonly string[], aziende: string, store: Store): Promise<void> => inBlocks({
  label: 'mob.Load_ScaricoScad', items, size: 200,
  ask: (id_sog) => step('SCA 3', callServer(db, 'res/mobile/RestMobile/getScadenze', { aziende, id_sog }, 'resscadenze', recordOf({ risultato: received }))),
  async store({ risultato }, asked) {
    if (risultato) await step('SCA 6', db.transaction((db) => store(db, risultato, asked)));
  },
});

/** Replaces the deadlines of the customers that were received. Other customers keep theirs. */
async function store(db: Sql, company: number, received: Received): Promise<void> {
  await db.run(sql`DELETE FROM scadenze WHERE id_az_mrv = ${company} AND id_sogg IN ${oneOf(Object.keys(received))}`);
  await insert(db, 'scadenze', Object.entries(received).flatMap(([id_sogg, records]) => deadlineRows(records).map((row) => ({
    id_az_mrv: company, id_sogg, dt_sync: String(Date.now()), elaborato: 'S', ...row,
  }))));
}
