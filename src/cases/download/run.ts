import { step } from '#base/failure.ts';
import { getJsonLastSyncroDate } from '#core/last-sync.ts';
import { inBlocks } from '#core/server/blocks.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { askForCases, storeCases } from './cases.ts';
import { idPra_getIdPratiche, isNews } from './lists.ts';
import { idPra_cancPraticheNonVisibili } from './purge.ts';
import { refreshSubjects, subjectsOf, type Subject } from './subjects.ts';

/**
 * Downloads the cases of a company that have changed since a time, or all, and with `subjects` their customers and prospects. Cases that the server no longer
 * lists are removed; those that stay because of unsent data are returned.
 */
export async function downloadCases(db: Sql, company: number, { since, subjects }: { readonly since?: number | undefined; readonly subjects: boolean }): Promise<string[]> {
  const known = await db.select<{ id: number }>(sql`SELECT id_pratica_t AS id FROM pratiche_t WHERE id_ditta = ${company} AND id_pratica_t > 0`);
  const listed = await step('Code: 5', idPra_getIdPratiche(db, company, since), 'mob.Pra_SyncPraNonRiuscita');
  const wanted = new Set(since ? await changed(db, company, listed) : listed.keys());
  const named = new Set<Subject>();
  await inBlocks({
    label: 'mob.G_Pratiche', items: [...wanted], size: 20,
    ask: (ids) => askForCases(db, company, ids),
    async store(delivery) {
      for (const id of await storeCases(db, delivery)) wanted.delete(id);
      for (const subject of subjectsOf(delivery.records)) named.add(subject);
    },
  });
  const kept = await idPra_cancPraticheNonVisibili(db, known.filter(({ id }) => !listed.has(id)).map(({ id }) => id));
  if (subjects) await refreshSubjects(db, company, [...named]);
  // a case that could not be stored keeps its old time, and the next download asks for it again
  await db.run(sql`UPDATE pratiche_t SET last_update = ${serverTime()} WHERE id_ditta = ${company} AND id_pratica_t NOT IN ${oneOf([...wanted])}`);
  return kept;
}

/** The listed cases that are new or have changed, and those that an earlier download could not store. */
async function changed(db: Sql, company: number, listed: ReadonlyMap<number, string>): Promise<number[]> {
  const complete = Number(getJsonLastSyncroDate()[`${company}|_PRCR`] ?? 0);
  const rows = await db.select<{ id: number }>(sql`SELECT id_pratica_t AS id FROM pratiche_t WHERE id_ditta = ${company} AND last_update >= ${complete}`);
  const current = new Set(rows.map(({ id }) => id));
  return [...listed].filter(([id, letters]) => !current.has(id) || isNews(letters)).map(([id]) => id);
}
