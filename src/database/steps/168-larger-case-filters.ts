import { sql } from '../sql.ts';

/** Saved filters can contain more than classifications. The existing ones are deleted. */
export default [
  sql`DROP TABLE IF EXISTS filtri_t`,
  sql`DROP TABLE IF EXISTS filtri_r`,
  sql`CREATE TABLE filtri_t (
    id_filtri_t INTEGER PRIMARY KEY AUTOINCREMENT,
    descrizione VARCHAR(50),
    id_ditta INTEGER,
    filtro_default VARCHAR(1),
    numero VARCHAR(255),
    soggetto VARCHAR(255),
    tit_desc VARCHAR(255),
    solo_nuove VARCHAR(1),
    solo_notificate VARCHAR(1)
  )`,
  sql`CREATE TABLE filtri_r (
    id_filtri_r INTEGER PRIMARY KEY AUTOINCREMENT,
    id_filtri_t INTEGER,
    id_cls INTEGER,
    num_cls INTEGER,
    valore INTEGER,
    descrizione INTEGER
  )`,
  sql`ALTER TABLE pratiche_t ADD COLUMN letta INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN notifica INTEGER`,
];
