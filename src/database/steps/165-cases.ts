import { sql } from '../sql.ts';

/** Cases and the workflows they follow. */
export default [
  sql`CREATE TABLE IF NOT EXISTS pratiche_t (
    id_pra_t_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pratica_t INTEGER NOT NULL,
    dt_apertura INTEGER NOT NULL,
    dt_chiusura INTEGER,
    cls1 VARCHAR(100),
    id_workflow INTEGER,
    id_ditta INTEGER,
    id_soggetto VARCHAR(25),
    id_destinatario VARCHAR(25),
    titolo VARCHAR(100),
    descrizione VARCHAR(250),
    priorita VARCHAR(1),
    stato VARCHAR(1),
    esito INTEGER,
    cls2 VARCHAR(100),
    dt_scadenza INTEGER,
    id_prospect INTEGER,
    tipo VARCHAR NOT NULL,
    numero VARCHAR(30) NOT NULL,
    id_risorsa INTEGER,
    id_impianto_t INTEGER,
    dt_modifica INTEGER,
    dt_scad_passo INTEGER,
    dt_schedula INTEGER,
    riferimento VARCHAR(50),
    sigla_prov VARCHAR(2),
    dt_nome VARCHAR(100),
    matricola VARCHAR(100),
    avanza_link VARCHAR(100),
    msg_workflow VARCHAR(250),
    indirizzo VARCHAR(100),
    localita VARCHAR(50),
    cap VARCHAR(5),
    last_update INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS pratiche_r (
    id_pra_r_app INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pratiche_r INTEGER,
    id_pratica_t INTEGER NOT NULL,
    progressivo INTEGER NOT NULL,
    id_utente_incaricante INTEGER,
    id_gruppo_lavoro INTEGER,
    descr_gruppo_lavoro VARCHAR(100),
    id_utente_incaricato INTEGER,
    descr_utente_incaricato VARCHAR(100),
    dt_incarico INTEGER NOT NULL,
    dt_scadenza INTEGER,
    note VARCHAR(250),
    dt_chiusura INTEGER,
    stato VARCHAR(1),
    id_workflow_r INTEGER,
    titolo_wf_r VARCHAR(50),
    descr_link_workflow VARCHAR(250),
    pubblica VARCHAR(1),
    whenlog INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS workflow_t (
    id_workflow_t INTEGER NOT NULL,
    descrizione VARCHAR(250),
    id_ditta INTEGER NOT NULL,
    whenlog INTEGER
  )`,
  sql`CREATE TABLE IF NOT EXISTS workflow_r (
    id_workflow_r INTEGER NOT NULL,
    id_workflow_t INTEGER NOT NULL,
    titolo VARCHAR(250),
    note VARCHAR(250),
    offline VARCHAR(1),
    sn_annulla_avanza VARCHAR(1)
  )`,
  sql`CREATE TABLE IF NOT EXISTS workflow_link (
    id_wf_link INTEGER NOT NULL,
    id_wf_r_from INTEGER,
    id_wf_r_to INTEGER,
    titolo VARCHAR(250),
    descrizione VARCHAR(250)
  )`,
  sql`CREATE VIEW IF NOT EXISTS vsg_wf_link_righe AS
    SELECT l.id_wf_link, l.id_wf_r_from, l.id_wf_r_to, l.titolo AS titolo_link, l.descrizione AS descr_link, r.id_workflow_t AS id_wf_t,
      r.titolo AS titolo_r, r.note AS note_r, r.offline
    FROM workflow_link l
    LEFT JOIN workflow_r r ON r.id_workflow_r = l.id_wf_r_to`,
  sql`CREATE TABLE IF NOT EXISTS pratiche_note (
    id_app_note INTEGER PRIMARY KEY AUTOINCREMENT,
    id_pratica_note INTEGER,
    id_pratica_r INTEGER,
    id_pra_r_app INTEGER,
    data_ini INTEGER,
    note VARCHAR(250),
    pubblica VARCHAR(1),
    tp_mod VARCHAR(1),
    data_insert INTEGER,
    id_utente INTEGER,
    rag_soc_utente VARCHAR(250)
  )`,
];
