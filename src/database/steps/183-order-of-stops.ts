import { dataFolder } from '#device/files.ts';
import type { Sql } from '../database.ts';
import { sql } from '../sql.ts';

/** Stops of a visit round have an order; single subjects count as never synchronised. */
export default [
  sql`DELETE FROM object_sincro WHERE area = '_RUBR'`,
  sql`ALTER TABLE giri_r ADD COLUMN ordinamento INTEGER`,
];

/** Removes the notes of documents that are in the ERP, or gone. */
export async function after(db: Sql): Promise<void> {
  const documents = await db.select<{ id_app: number }>(sql`SELECT id_app FROM documenti WHERE ifnull(id_doc_erp, '') = ''`);
  const kept = new Set(documents.map(({ id_app }) => String(id_app)));
  for (const { name, folder } of await dataFolder.list('Ordini/Note')) {
    if (!folder && !kept.has(name.slice(0, Math.max(name.lastIndexOf('.'), 0)))) await dataFolder.remove(`Ordini/Note/${name}`);
  }
}
