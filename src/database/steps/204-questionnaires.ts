import { sql } from '../sql.ts';

/** Questionnaires, and the time when the image of an article was downloaded. */
export default [
  sql`CREATE TABLE IF NOT EXISTS questionari (
    id_questionario INTEGER NOT NULL,
    id_ditta INTEGER NOT NULL,
    testo VARCHAR(255),
    titolo VARCHAR(255),
    titolo_note VARCHAR(255),
    totale_val VARCHAR(255),
    id_attr_cfg INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_domande (
    id_domanda INTEGER NOT NULL,
    id_questionario INTEGER NOT NULL,
    ord_r INTEGER,
    punt_risp_migli INTEGER,
    punt_risp_pegg INTEGER,
    testo_r VARCHAR(255)
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_scelte (
    id_scelta INTEGER NOT NULL,
    id_domanda INTEGER NOT NULL,
    ord_scel INTEGER,
    punteggio INTEGER,
    scelt_colore VARCHAR(255),
    scelt_testo VARCHAR(255)
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_compila (
    id_quest_compila INTEGER PRIMARY KEY AUTOINCREMENT,
    id_questionario INTEGER NOT NULL,
    id_soggetto INTEGER NOT NULL,
    dt_compilazione INTEGER,
    note VARCHAR(255),
    dt_lavorazione INTEGER,
    note_lavorazione VARCHAR(255),
    id_comp_mrv INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_compila_r (
    id_quest_compila_r INTEGER PRIMARY KEY AUTOINCREMENT,
    id_quest_compila INTEGER NOT NULL,
    id_scelta INTEGER NOT NULL,
    note VARCHAR(255)
  )`,
  sql`CREATE TABLE IF NOT EXISTS pratica_quest (
    id_pratica INTEGER NOT NULL,
    id_questionario INTEGER NOT NULL,
    id_quest_compila INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS workflow_t_quest (
    id_workflow_t INTEGER NOT NULL,
    id_questionario INTEGER NOT NULL
  )`,
  sql`CREATE TABLE IF NOT EXISTS allegato_tipo (
    id_tipo_allegato INTEGER NOT NULL,
    area_allegato VARCHAR(50) NOT NULL,
    descrizione VARCHAR(255),
    dimensione_max INTEGER,
    estensioni VARCHAR(255)
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_compila_all (
    id_quest_compila_all INTEGER PRIMARY KEY AUTOINCREMENT,
    id_quest_compila INTEGER NOT NULL,
    id_tipo_allegato INTEGER NOT NULL,
    nome_file VARCHAR(255),
    dimensione INTEGER,
    whenlog INTEGER,
    inviato VARCHAR(1)
  )`,
  sql`CREATE TABLE IF NOT EXISTS attr_questionari (
    id_attr_cfg INTEGER,
    id_ditta INTEGER,
    tipo_relaz VARCHAR(1),
    codice VARCHAR(10),
    titolo VARCHAR(30),
    tipo_dato VARCHAR(1),
    id_cfg_tab_def VARCHAR(10),
    segno VARCHAR(1),
    formato VARCHAR(20),
    numero_livelli INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS cfg_tab (
    id_cfg_tab INTEGER,
    id_cfg_tab_def VARCHAR(10),
    codice VARCHAR(20),
    descrizione VARCHAR(255),
    id_ditta INTEGER,
    id_padre INTEGER,
    data_fine_v INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS quest_compila_attr (
    id_quest_compila INTEGER,
    id_attr_cfg INTEGER,
    id_cfg_tab INTEGER,
    valore_c VARCHAR(2000),
    valore_d INTEGER,
    valore_n INTEGER
  )`,
  sql`ALTER TABLE articoli ADD COLUMN whenlog_img INTEGER`,
  sql`DROP VIEW IF EXISTS vsg_cataloghi_art`,
  sql`CREATE VIEW vsg_cataloghi_art AS
    SELECT cat.id_catalogo, cat.id_articolo, art.descr_art, art.id_az_mrv, art.um_v, art.um2_v, art.um_a, art.um2_a, art.um_i, art.um2_i,
      art.tp_qta, cat.id_padre, art.cod_tp_taglia, art.cod_art, CAST(art.cod_art || ' ' || art.descr_art AS TEXT) AS cod_art_descr,
      art.sn_colore, art.ctsc, art.cod_iva, art.whenlog_img
    FROM catalogo_art cat JOIN articoli art ON art.id_articolo = cat.id_articolo
    WHERE art.visibile_sn = 'S'`,
];
