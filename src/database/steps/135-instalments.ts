import { sql } from '../sql.ts';
import { contacts, details } from './134-address-book.ts';

export default [
  sql`CREATE TABLE IF NOT EXISTS pagamenti_scad (
    id_pag_scad INTEGER PRIMARY KEY AUTOINCREMENT,
    cod_pag VARCHAR(10),
    prog INTEGER,
    cod_tipo_pag VARCHAR(10),
    tp_d_scadenza NUMERIC,
    giorno_mese INTEGER,
    sn_add_spese VARCHAR(2),
    sn_add_bolli VARCHAR(2),
    sn_vista VARCHAR(2),
    cod_causale VARCHAR(5),
    cod_cat_cont2 VARCHAR(5),
    n_giorni_scad INTEGER,
    peso_imp_scad NUMERIC
  )`,
  sql`ALTER TABLE anasog ADD COLUMN modificato INTEGER DEFAULT 0`,
  sql`DROP VIEW IF EXISTS vsg_anasog`,
  sql`CREATE VIEW vsg_anasog AS SELECT ${contacts}, ${details}, a1.modificato FROM anasog a1`,
];
