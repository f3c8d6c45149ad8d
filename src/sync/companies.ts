import type { SyncCompany } from '#core/area.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** The companies that take part in the synchronisation. */
export async function syncCompanies(db: Sql): Promise<SyncCompany[]> {
  const companies = await db.select<{ id: number; name: string | null }>(sql`SELECT id_az_mrv AS id, descr AS name FROM aziende WHERE syncro = 'S' ORDER BY id`);
  const stored = await db.select<{ company: number; code: string; value: string }>(sql`
    SELECT id_az_mrv AS company, codice AS code, valore AS value FROM cfg_prop WHERE id_az_mrv IS NOT NULL ORDER BY id`);
  return companies.map(({ id, name }) => {
    const own = stored.filter(({ company }) => company === id);
    return {
      id, name: name ?? '', modules: own.filter(({ code }) => code === 'APPAT').map(({ value }) => value),
      settings: Object.fromEntries(own.map(({ code, value }) => [code, value])),
    };
  });
}
