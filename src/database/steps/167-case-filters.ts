import { sql } from '../sql.ts';

/** The classifications of a case, and saved filters for them. */
export default [
  sql`ALTER TABLE pratiche_t ADD COLUMN id_cls1 INTEGER`,
  sql`ALTER TABLE pratiche_t ADD COLUMN id_cls2 INTEGER`,
  sql`CREATE TABLE filtri_t (
    id_filtri_t INTEGER PRIMARY KEY AUTOINCREMENT,
    descrizione VARCHAR(50),
    id_ditta INTEGER
  )`,
  sql`CREATE TABLE filtri_r (
    id_filtri_r INTEGER PRIMARY KEY AUTOINCREMENT,
    id_filtri_t INTEGER,
    id_cls INTEGER,
    num_cls INTEGER,
    valore INTEGER,
    descrizione INTEGER,
    filtro_default VARCHAR(1)
  )`,
];
