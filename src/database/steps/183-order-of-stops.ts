import { dataFolder } from '#device/files.ts';
import type { Sql } from '../database.ts';
import { sql } from '../sql.ts';

/** The stops of a visit round have an order. The synchronisation times of single subjects are deleted. */
export default [
  sql`DELETE FROM object_sincro WHERE area = '_RUBR'`,
  sql`ALTER TABLE giri_r ADD COLUMN ordinamento INTEGER`,
];

/** Deletes the notes of documents that are in the ERP or no longer exist. */
export async function after(db: Sql): Promise<void> {
  const documents = await db.select<{ id_app: number }>(sql`SELECT id_app FROM documenti WHERE ifnull(id_doc_erp, '') = ''`);
  const kept = new Set(documents.map(({ id_app }) => String(id_app)));
  for (const { name, folder } of await dataFolder.list('Ordini/Note')) {
    if (!folder && !kept.has(name.slice(0, Math.max(name.lastIndexOf('.'), 0)))) await dataFolder.remove(`Ordini/Note/${name}`);
  }
}
