import { dataFolder } from '#device/files.ts';
import type { Sql } from '../database.ts';
import { moveOldFiles, recordsIn } from '../old-files.ts';
import { sql } from '../sql.ts';
import { details, names, person } from './200-commercial-files.ts';
import { downloadAgain } from './last-syncs.ts';

/** The attachments of documents. The types of attachments are moved from files into a table. */
export default [
  sql`ALTER TABLE anasog ADD COLUMN id_iva_pra_man INTEGER`,
  downloadAgain('_RUBR'),
  sql`CREATE TABLE IF NOT EXISTS documenti_all (
    id_documento_all INTEGER PRIMARY KEY AUTOINCREMENT,
    id_doc_testa INTEGER NOT NULL,
    id_tipo_allegato INTEGER NOT NULL,
    nome_file VARCHAR(255),
    descrizione VARCHAR(1000),
    path VARCHAR(1000),
    mime_type VARCHAR(255),
    dimensione INTEGER,
    whenlog INTEGER,
    inviato VARCHAR(1)
  )`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${person}, cod_tp_sog, note, attivo_sn, ${names}, ${details}, id_iva_pra_man FROM anasog`,
];

/** If several companies have the same type, the description of the first one is kept. */
export async function after(db: Sql): Promise<void> {
  const folder = 'Ordini/AreeDoc';
  const there = new Set((await dataFolder.list(folder)).map(({ name }) => name));
  const companies = await db.select<{ id_az_mrv: number }>(sql`SELECT id_az_mrv FROM aziende ORDER BY id`);
  await moveOldFiles({
    folder,
    files: companies.map(({ id_az_mrv }) => `${id_az_mrv}_aree_doc.json`).filter((name) => there.has(name)),
    rows: ({ aree_doc }) => recordsIn(aree_doc).map(({ id_tipo, desc }) => [id_tipo, desc]),
    store: (rows) => db.runMany(`
      INSERT OR IGNORE INTO allegato_tipo (id_tipo_allegato, area_allegato, descrizione, ottimizza_img) SELECT ?1, 'DOCUM', ?2, 'N'
      WHERE NOT EXISTS (SELECT 1 FROM allegato_tipo WHERE id_tipo_allegato = ?1 AND area_allegato = 'DOCUM')`, rows),
  });
}
