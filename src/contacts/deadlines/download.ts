// The open payments of the customers.
import { step } from '#base/failure.ts';
import { inBlocks } from '#core/blocks.ts';
import { getIdDitta } from '#core/company.ts';
import { idS_getDitteUtente } from '#core/company-list.ts';
import { idO_updateDataPuntuale } from '#core/last-sync.ts';
import { synchronising } from '#core/running.ts';
import { callServer } from '#core/server.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { deadlineRows, members, type Deadline } from './rules/rows.ts';

/** Downloads the deadlines of all customers of a company: those that have changed since a time, or all. */
export async function idSca_syncScadenze(db: Sql, company: number, since?: number): Promise<void> {
  const customers = await step('SCA 1', db.select<{ id_sogg: string }>(sql`SELECT id_sogg FROM anasog WHERE tipo = 'S' AND id_az_mrv = ${company} ORDER BY id`));
  await download(db, company, customers.map(({ id_sogg }) => id_sogg), since ? `${company}|${since}` : String(company));
}

/** Downloads the deadlines of some customers of the current company. */
export async function idSca_getScadenze(db: Sql, customers: readonly string[]): Promise<void> {
  const [company, whenlog] = [getIdDitta(), Date.now()];
  await download(db, company, customers, String(company), async (db, received) => {
    for (const id_object of received) await idO_updateDataPuntuale(db, { area: '_SURF', tp_object: 'SOG_S', id_object, id_ditta: company, whenlog });
  });
}

/** The same, started by the user. */
export const idSca_avviaSyncMirataScad = (db: Sql, customers: readonly string[]): Promise<void> => synchronising(async () => {
  await idS_getDitteUtente(db, 'appver');
  await idSca_getScadenze(db, customers);
});

type Reply = Readonly<Record<string, readonly Deadline[]>>;

function download(db: Sql, company: number, items: readonly string[], aziende: string, stored?: (db: Sql, customers: readonly string[]) => Promise<void>): Promise<void> {
  return inBlocks({
    label: 'mob.Load_ScaricoScad', items, size: 200,
    ask: (id_sog) => step('SCA 3', callServer<{ risultato: Reply }>(db, 'res/mobile/RestMobile/getScadenze', { aziende, id_sog }, 'resscadenze')),
    store: ({ risultato = {} }) => step('SCA 6', db.transaction(async (db) => {
      await store(db, company, risultato);
      await stored?.(db, Object.keys(risultato));
    })),
  });
}

/** Puts deadlines in the place of those that the same customers had; the others keep theirs. */
async function store(db: Sql, company: number, received: Reply): Promise<void> {
  await db.run(sql`DELETE FROM scadenze WHERE id_az_mrv = ${company} AND id_sogg IN ${oneOf(Object.keys(received))}`);
  await db.runMany(`
    INSERT INTO scadenze (id_az_mrv, id_sogg, dt_sync, elaborato, ord, ${members.join()}) VALUES (?, ?, ?, 'S', ?, ${members.map(() => '?').join()})`,
    Object.entries(received).flatMap(([customer, records]) =>
      deadlineRows(records).map((row) => [company, customer, Date.now(), row.ord, ...members.map((member) => row[member] ?? null)])));
}
