import { sql } from '../sql.ts';

/** The delivery dates that an article or a document type offers, in periods of ten days. */
export default [
  sql`CREATE TABLE art_tp_dec_col (
    id_articolo INTEGER,
    id_colore INTEGER,
    cod_tab_consegne VARCHAR(5),
    whenlog INTEGER
  )`,
  sql`CREATE TABLE art_tp_dec (
    id_articolo INTEGER,
    cod_tab_consegne VARCHAR(5),
    whenlog INTEGER
  )`,
  sql`CREATE TABLE tab_decadi (
    cod_decade VARCHAR(5),
    cod_ditta VARCHAR(3),
    cod_campo_cont VARCHAR(5),
    cod_tab_cons_alt VARCHAR(5),
    whenlog INTEGER
  )`,
  sql`CREATE TABLE ord_tp_dec (
    id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
    cod_doc VARCHAR(5),
    cod_ditta VARCHAR(3),
    cod_tab_consegne VARCHAR(5),
    tp_priorita VARCHAR(1),
    cod_campo_cont VARCHAR(5),
    cod_tab_cons_alt VARCHAR(5),
    whenlog INTEGER
  )`,
  sql`CREATE TABLE ord_decadi (
    cod_tab_consegne VARCHAR(5),
    cod_ditta VARCHAR(3),
    d_consegna INTEGER,
    descrizione VARCHAR(40),
    stato VARCHAR(1),
    whenlog INTEGER
  )`,
  sql`DELETE FROM magazzino WHERE id_articolo = 0`,
];
