import { sql } from '../sql.ts';

/** The installation of a case: a tree of groupings and components. */
export default [
  sql`CREATE TABLE pra_impianti_t (
    id_pra_imp_t_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pratica_t INTEGER,
    codice VARCHAR(30),
    descrizione VARCHAR(255),
    indirizzo VARCHAR(255),
    nr_pratiche INTEGER
  )`,
  sql`CREATE TABLE pra_impianti_rag (
    id_pra_imp_rag_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pra_imp_t_app INTEGER,
    id_imp_rag INTEGER,
    livello INTEGER,
    ordinamento INTEGER,
    sel VARCHAR(1),
    titolo VARCHAR(200),
    desc_f TEXT,
    descr VARCHAR(255),
    id_p_rag INTEGER,
    eti_cod_pian VARCHAR(255),
    cod_pian VARCHAR(30),
    desc_pra_pian VARCHAR(255),
    cod_doc_erp VARCHAR(30),
    id_pra_imp_r INTEGER,
    num_doc_erp INTEGER,
    dt_scad_con VARCHAR(20)
  )`,
  sql`CREATE TABLE pra_impianti_r (
    id_pra_imp_r_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pra_imp_t_app INTEGER,
    id_imp_r INTEGER,
    livello INTEGER,
    ordinamento INTEGER,
    sel VARCHAR(1),
    note TEXT,
    qta DECIMAL,
    matri VARCHAR(255),
    id_p_rag INTEGER,
    id_art INTEGER,
    descr VARCHAR(500),
    cod_art VARCHAR(255),
    dt_inizio VARCHAR(20)
  )`,
  sql`CREATE TABLE impianto_allegati (
    id_pra_imp_t_app INTEGER,
    id_pra_imp_rag_app INTEGER,
    id_pra_imp_r_app INTEGER,
    area VARCHAR(1),
    tipo_tp INTEGER,
    desc_tp VARCHAR(255),
    area_tp VARCHAR(1),
    ordinamento INTEGER,
    id_allegato INTEGER,
    name VARCHAR(255),
    desc VARCHAR(1000),
    mime_type VARCHAR(50),
    dim_kb VARCHAR(10),
    ute_ins VARCHAR(150),
    path TEXT,
    dt_ini INTEGER
  )`,
  sql`CREATE TABLE pra_impianti_rag_commesse (
    id_pra_imp_rag_app INTEGER,
    cod_comm VARCHAR(255),
    des_comm VARCHAR(255)
  )`,
  sql`ALTER TABLE confezioni ADD COLUMN id_soggetto INTEGER`,
  sql`ALTER TABLE confezioni ADD COLUMN sn_default VARCHAR(1)`,
];
