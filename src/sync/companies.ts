import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Area } from './area.ts';

export interface SyncCompany {
  readonly id: number;
  readonly name: string;
  /** The codes of its modules. */
  readonly modules: readonly string[];
}

/** The companies that take part in the synchronisation. */
export async function syncCompanies(db: Sql): Promise<SyncCompany[]> {
  const rows = await db.select<{ id: number; name: string | null; modules: string }>(sql`
    SELECT id_az_mrv AS id, descr AS name, (
      SELECT json_group_array(valore) FROM cfg_prop WHERE codice = 'APPAT' AND id_az_mrv = a.id_az_mrv) AS modules
    FROM aziende a WHERE syncro = 'S' ORDER BY a.id`);
  return rows.map(({ id, name, modules }) => ({ id, name: name ?? '', modules: JSON.parse(modules) as string[] }));
}

/** Whether the company has data of this area. */
export const uses = ({ modules }: SyncCompany, area: Area): boolean => area.modules.some((module) => modules.includes(module));
