-- The finished database, in the order of the alphabet: tables with their indexes, then views.

-- The sales agents of a company.
CREATE TABLE agenti (
  id_age INTEGER PRIMARY KEY AUTOINCREMENT,
  id_ditta INTEGER,
  codice VARCHAR(10),
  ragsoc VARCHAR(255)
);

-- The kinds of attachments of each area of the app, of all companies together.
CREATE TABLE allegato_tipo (
  id_tipo_allegato INTEGER NOT NULL,
  area_allegato VARCHAR(50) NOT NULL,
  descrizione VARCHAR(255),
  dimensione_max INTEGER,
  estensioni VARCHAR(255),
  ottimizza_img VARCHAR(1),
  sn_upload VARCHAR(1) DEFAULT 'S',
  filtro VARCHAR(1000),
  sn_obbligatorio VARCHAR(1)
);

-- The address book: customers and suppliers (tipo S), prospects (P), contact persons (C) and users (U).
CREATE TABLE anasog (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  rag_soc_1 VARCHAR(255) NOT NULL,
  rag_soc_2 VARCHAR(255),
  tel VARCHAR(255),
  tel2 VARCHAR(255),
  cell VARCHAR(255),
  email VARCHAR(255),
  email2 VARCHAR(255),
  localita VARCHAR(255),
  indirizzo VARCHAR(255),
  provincia VARCHAR(255),
  nazione VARCHAR(20),
  mansione VARCHAR(300),
  tipo VARCHAR(1),
  id_qel INTEGER,
  id_sogg VARCHAR(25),
  id_json INTEGER,
  manager_id_json INTEGER,
  manager_id_json_sog VARCHAR(25),
  id_az_mrv INTEGER,
  ambiente VARCHAR(1),
  piva VARCHAR(25),
  cod_sog VARCHAR(10),
  tp_sog VARCHAR(3),
  attivo_sn VARCHAR(1),
  carica VARCHAR(255),
  cod_fisc VARCHAR(30),
  iban VARCHAR(27),
  whenlog_mrv INT,
  whenlog INT,
  modificato INTEGER DEFAULT 0,
  ctsc VARCHAR(10),
  cap VARCHAR(10),
  dban VARCHAR(40),
  fax VARCHAR(255),
  titolo VARCHAR(50),
  note VARCHAR(255),
  cod_tp_sog VARCHAR(5),
  id_iva_pra_man INTEGER,
  rag_soc_ric VARCHAR(1000)
);

CREATE INDEX tipo ON anasog (tipo);
CREATE INDEX ragsoc ON anasog (rag_soc_1, rag_soc_2);
CREATE INDEX ragsoc_az ON anasog (rag_soc_1, rag_soc_2, id_az_mrv);
CREATE INDEX idAzRagSocRic ON anasog (id_az_mrv, rag_soc_ric);
CREATE INDEX tp_idaz_ids_idc ON anasog (tipo, id_az_mrv, id_sogg, id_qel);
CREATE INDEX id_sog_manag ON anasog (id_sogg);
CREATE INDEX id_qel_manag ON anasog (id_qel, tipo);
CREATE INDEX manager ON anasog (manager_id_json, manager_id_json_sog, tipo);

-- Alternative codes of articles, such as barcodes and the codes of customers.
CREATE TABLE art_alt (
  id_articolo VARCHAR(10),
  id_az_mrv INTEGER,
  tipo VARCHAR(1),
  cod_alternativo VARCHAR(25),
  id_soggetto VARCHAR(10),
  id_colore VARCHAR(10),
  id_taglia VARCHAR(10),
  cod_taglia VARCHAR(25)
);

-- The colours of an article by season; an article without colours has a row without colour for each season.
CREATE TABLE art_colori (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_articolo VARCHAR(25) NOT NULL,
  cod_esercizio VARCHAR(10) NOT NULL,
  id_colore VARCHAR(20),
  id_az_mrv INTEGER NOT NULL,
  var_col VARCHAR(20),
  sn_sempre_ord VARCHAR(1)
);

-- How an article converts from one unit into another.
CREATE TABLE art_conv_um (
  id_articolo VARCHAR(25) NOT NULL,
  cod_ditta VARCHAR(3),
  um_da VARCHAR(5) NOT NULL,
  um_a VARCHAR(5) NOT NULL,
  moltiplicatore DECIMAL NOT NULL,
  divisore DECIMAL NOT NULL
);

-- The table of delivery dates of an article.
CREATE TABLE art_tp_dec (
  id_articolo VARCHAR(25),
  cod_tab_consegne VARCHAR(5),
  whenlog INTEGER
);

-- The table of delivery dates of an article in one colour.
CREATE TABLE art_tp_dec_col (
  id_articolo VARCHAR(25),
  id_colore VARCHAR(25),
  cod_tab_consegne VARCHAR(5),
  whenlog INTEGER
);

-- The articles of a company.
CREATE TABLE articoli (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_articolo VARCHAR(25),
  id_az_mrv INTEGER NOT NULL,
  descr_art VARCHAR(255),
  um_v VARCHAR(10),
  cod_art VARCHAR(50),
  cod_tp_taglia VARCHAR(20),
  sn_colore VARCHAR(1) DEFAULT 'N',
  visibile_sn VARCHAR(1) DEFAULT 'N',
  cod_iva,
  um2_v VARCHAR(10),
  um_a VARCHAR(10),
  um2_a VARCHAR(10),
  um_i VARCHAR(10),
  um2_i VARCHAR(10),
  tp_qta VARCHAR(1) NOT NULL DEFAULT '',
  ctsc VARCHAR(10),
  whenlog_img INTEGER,
  sn_magazzino VARCHAR(1),
  sn_matricole VARCHAR(1),
  sn_lotti VARCHAR(1)
);

-- The attributes that questionnaires ask for.
CREATE TABLE attr_questionari (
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
);

-- The classification values of articles (area art) and customers (area sog).
CREATE TABLE attributi (
  id_cls VARCHAR(50),
  id_az_mrv INTEGER,
  cod_cls VARCHAR(5),
  des_cls VARCHAR(30),
  tipo_cnd VARCHAR(1),
  area VARCHAR(10),
  id_oggetto VARCHAR(50),
  id_classif VARCHAR(50),
  id_classif_p VARCHAR(50),
  codice VARCHAR(122),
  descrizione VARCHAR(255),
  descrizione_n DECIMAL,
  descrizione_d INTEGER
);

CREATE INDEX id_ogg_area ON attributi (id_oggetto, area);
CREATE INDEX id_ogg_area_2 ON attributi (id_cls, id_az_mrv);
CREATE INDEX id_ogg_area_3 ON attributi (id_cls, id_az_mrv, codice);

-- The companies that the user works for.
CREATE TABLE aziende (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_az_mrv INTEGER NOT NULL,
  cod_ditta VARCHAR(255) NOT NULL,
  descr VARCHAR(255),
  ambiente VARCHAR(1) NOT NULL,
  syncro VARCHAR(1),
  azdef VARCHAR(1),
  nazione VARCHAR(255),
  provincia VARCHAR(255),
  indirizzo VARCHAR(255),
  localita VARCHAR(255),
  cap VARCHAR(255),
  telefono VARCHAR(255),
  email VARCHAR(255),
  p_iva VARCHAR(255)
);

-- The classification values that put an article into a category of the discount matrix.
CREATE TABLE cat_art_r (
  id_cat_art_t VARCHAR(255),
  ditta INTEGER,
  cod_tpcls VARCHAR(255),
  id_classif VARCHAR(255)
);

-- The article categories of the discount matrix.
CREATE TABLE cat_art_t (
  id_cat_art_t VARCHAR(255),
  ditta INTEGER,
  ordinamento INTEGER
);

-- The classification values that put a customer into a category of the discount matrix.
CREATE TABLE cat_sog_r (
  id_cat_sog_t VARCHAR(255),
  ditta INTEGER,
  cod_tpcls VARCHAR(255),
  id_classif VARCHAR(255)
);

-- The customer categories of the discount matrix.
CREATE TABLE cat_sog_t (
  id_cat_sog_t VARCHAR(255),
  ditta INTEGER,
  ordinamento INTEGER
);

-- The catalogues of a company; id_padre is the id of a catalogue.
CREATE TABLE catalogo (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_padre INTEGER NOT NULL,
  id_az_mrv INTEGER,
  descr VARCHAR(255),
  path_nav VARCHAR(255),
  dt_syncro INTEGER,
  idese VARCHAR(10) DEFAULT NULL,
  dt_lis INT,
  sn_vis_img VARCHAR(1)
);

-- The articles in the nodes of a catalogue.
CREATE TABLE catalogo_art (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_catalogo INTEGER NOT NULL,
  id_articolo VARCHAR(25) NOT NULL,
  id_padre INTEGER NOT NULL
);

-- The price lists that a catalogue offers.
CREATE TABLE catalogo_listini (
  id_padre INTEGER,
  id_az_mrv INTEGER,
  id_listino VARCHAR(10)
);

-- How the barcodes of a company are laid out: first and last position of each field, from 1.
CREATE TABLE cfg_bcode (
  s_cfg_bcode INTEGER,
  s_cfg_gen INTEGER,
  id_az_mrv INTEGER,
  n_priorita INTEGER,
  lungh INTEGER,
  alter_in INTEGER,
  alter_fi INTEGER,
  colore_in INTEGER,
  colore_fi INTEGER,
  n_tag_in INTEGER,
  n_tag_fi INTEGER,
  d_tag_in INTEGER,
  d_tag_fi INTEGER,
  cod_lotto_in INTEGER,
  cod_lotto_fi INTEGER,
  qta_in INTEGER,
  qta_fi INTEGER,
  n_matricola_in INTEGER,
  n_matricola_fi INTEGER,
  variante_in INTEGER,
  variante_fi INTEGER,
  cod_lotto2_in INTEGER,
  cod_lotto2_fi INTEGER,
  txt_parametri VARCHAR(255),
  commessa_in INTEGER,
  commessa_fi INTEGER,
  n_rigo_prod_in INTEGER,
  n_rigo_prod_fi INTEGER,
  cod_fase_in INTEGER,
  cod_fase_fi INTEGER,
  operazione_in INTEGER,
  operazione_fi INTEGER,
  cod_pack_in INTEGER,
  cod_pack_fi INTEGER,
  t_tag_in INTEGER,
  t_tag_fi INTEGER
);

-- Which document holds a customer's agreement for the work on a case.
CREATE TABLE cfg_doc_accordi (
  id_cfg_doc_accordi INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
  id_ditta INTEGER NOT NULL,
  cod_doc_erp VARCHAR(5) NOT NULL,
  cls1 INTEGER,
  cls2 INTEGER,
  tipo_soggetto INTEGER,
  sn_da_pratica CHAR(1),
  tipo_avviso_gen CHAR(1),
  ordinamento INTEGER,
  whenlog INTEGER,
  cod_tp_soggetto VARCHAR(50),
  des_tp_soggetto VARCHAR(255)
);

-- Settings: of a company, or of the whole app where id_az_mrv is empty.
CREATE TABLE cfg_prop (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  codice VARCHAR(255) NOT NULL,
  valore VARCHAR(255) NOT NULL,
  tipo VARCHAR(2),
  id_az_mrv INTEGER,
  ambiente VARCHAR(1) NOT NULL,
  whenlog INTEGER
);

-- The values of the server's configurable tables.
CREATE TABLE cfg_tab (
  id_cfg_tab INTEGER,
  id_cfg_tab_def VARCHAR(10),
  codice VARCHAR(20),
  descrizione VARCHAR(255),
  id_ditta INTEGER,
  id_padre INTEGER,
  data_fine_v INTEGER
);

-- A customer's payment terms by division.
CREATE TABLE cod_pag_ven (
  id_sogg INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  cod_pagamento VARCHAR(50),
  des_pagamento VARCHAR(255),
  des_tpcls_div VARCHAR(255),
  des_div VARCHAR(255),
  des_lv VARCHAR(255)
);

-- Pairs of a key and its code, for the contracts.
CREATE TABLE codici (
  chiave VARCHAR(5),
  codice VARCHAR(10)
);

-- The colours of a company.
CREATE TABLE colori (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_colore VARCHAR(25) NOT NULL,
  cod_colore VARCHAR(10),
  des_colore VARCHAR(255),
  id_az_mrv INTEGER
);

-- The packagings of an article.
CREATE TABLE confezioni (
  cod_ditta VARCHAR(3),
  id_art_conf VARCHAR(25) NOT NULL,
  id_articolo VARCHAR(25) NOT NULL,
  tp_um_mov VARCHAR(1),
  cod_conf VARCHAR(5) NOT NULL,
  des_conf VARCHAR(40) NOT NULL,
  des_breve_conf VARCHAR(10),
  tp_conf VARCHAR(9),
  cod_um VARCHAR(5),
  operatore VARCHAR(1),
  coefficiente DECIMAL,
  id_soggetto INTEGER,
  sn_default VARCHAR(1)
);

-- Where the user put the tiles of the desktop, for each number of columns.
CREATE TABLE desktop_ord (
  id_desktop_ord INTEGER PRIMARY KEY AUTOINCREMENT,
  ditta INTEGER,
  layout INTEGER,
  codice VARCHAR(5),
  riga INTEGER,
  colonna INTEGER
);

-- A customer's delivery addresses.
CREATE TABLE destinatari (
  id_destinatario INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  id_sogg INTEGER NOT NULL,
  id_soggetto_dest INTEGER,
  cod_ditta VARCHAR(50),
  tp_soggetto VARCHAR(50),
  cod_soggetto VARCHAR(50),
  ragsoc_1 VARCHAR(255),
  ragsoc_2 VARCHAR(255),
  indirizzo VARCHAR(255),
  cap VARCHAR(10),
  localita VARCHAR(255),
  prov VARCHAR(255),
  nazione VARCHAR(50),
  telefono_1 VARCHAR(100),
  telefono_2 VARCHAR(100),
  sn_attivo VARCHAR(1),
  partita_iva VARCHAR(100),
  cod_fiscale VARCHAR(50),
  cod_spedizione VARCHAR(50),
  des_spedizione VARCHAR(255),
  cod_vettore1 VARCHAR(50),
  des_vettore1 VARCHAR(255),
  cod_porto VARCHAR(50),
  des_porto VARCHAR(255),
  cod_agente VARCHAR(50),
  des_agente VARCHAR(255),
  note VARCHAR(255),
  sn_default VARCHAR(1),
  cod_indir VARCHAR(50)
);

-- Sales documents: the headers.
CREATE TABLE documenti (
  id_app INTEGER PRIMARY KEY AUTOINCREMENT,
  id_mrv INT,
  id_doc_erp VARCHAR(25),
  id_ute INT,
  id_ditta INT,
  id_sogg VARCHAR(25),
  id_prosp INT,
  cod_doc VARCHAR(10),
  nr_doc_web INT,
  nr_doc_erp INT,
  suff VARCHAR(20),
  dt_ord INT,
  id_ese_stag VARCHAR(10),
  ese_doc_erp VARCHAR(5),
  id_age VARCHAR(25),
  cod_div VARCHAR(5),
  cod_pag VARCHAR(5),
  dt_cons INT,
  note VARCHAR(1),
  stato VARCHAR(1),
  dt_conf INT,
  err_trasf_mrv VARCHAR(1),
  err_trasf_erp VARCHAR(1),
  id_dest VARCHAR(25),
  id_rif_sogg VARCHAR(25),
  rif_sogg VARCHAR(50),
  dest_rs1 VARCHAR(50),
  dest_rs2 VARCHAR(50),
  dest_ind VARCHAR(100),
  dest_loc VARCHAR(100),
  dt_cons_2 INT,
  id_iva VARCHAR(15),
  p_sco1 DECIMAL,
  p_sco2 DECIMAL,
  p_sco3 DECIMAL,
  email_sogg VARCHAR(1),
  st_eva VARCHAR(1),
  des_pag VARCHAR(50),
  dt_inizio_pag INT,
  spe_tra DECIMAL,
  spe_inc DECIMAL,
  tot_imp DECIMAL,
  tot_iva DECIMAL,
  id_mob_crea INT,
  id_mob_mod INT,
  whenlog INT,
  tot_spe DECIMAL,
  cod_dep VARCHAR(10),
  modificato_sn VARCHAR(1),
  id_tipo_all INTEGER,
  stato_all VARCHAR(1),
  tentato_invio VARCHAR(1),
  tp_firma VARCHAR(1) DEFAULT 'L',
  cod_stato VARCHAR(10)
);

-- The attachments of a document.
CREATE TABLE documenti_all (
  id_documento_all_app INTEGER PRIMARY KEY AUTOINCREMENT,
  id_documento_all INTEGER,
  id_allegato INTEGER,
  id_doc_testa INTEGER NOT NULL,
  id_tipo_allegato INTEGER NOT NULL,
  nome_file VARCHAR(255),
  descrizione VARCHAR(1000),
  path VARCHAR(1000),
  mime_type VARCHAR(255),
  dimensione INTEGER,
  whenlog INTEGER,
  inviato VARCHAR(1)
);

-- Sales documents: the rows.
CREATE TABLE documenti_r (
  id_rigo_app INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  id_testa_app INTEGER NOT NULL CONSTRAINT documenti_id_testa REFERENCES documenti (id_app),
  id_rigo_mrv INTEGER,
  id_testa_mrv INTEGER,
  id_articolo VARCHAR(25),
  id_colore VARCHAR(25),
  cod_um VARCHAR(5),
  qta DECIMAL,
  cod_um2 VARCHAR(5),
  qt2 DECIMAL,
  unitario DECIMAL,
  p1 DECIMAL,
  p2 DECIMAL,
  p3 DECIMAL,
  note VARCHAR(255),
  id_iva VARCHAR(10),
  dt_consegna INTEGER,
  des_artsos VARCHAR(255),
  cod_dep VARCHAR(10),
  id_dep VARCHAR(25),
  id_dep_coll VARCHAR(25),
  cod_dep_coll VARCHAR(10),
  cod_conf VARCHAR(5),
  qta_base DECIMAL,
  st_eva VARCHAR(2),
  tp_movimento VARCHAR(1),
  tp_prezzo VARCHAR(1),
  cod_art VARCHAR(25),
  descr_art VARCHAR(25),
  tipo_r VARCHAR(1),
  p4 DECIMAL,
  p5 DECIMAL,
  p6 DECIMAL,
  id_rigo_erp INTEGER
);

-- Sales documents: the sizes of a row.
CREATE TABLE documenti_r_tg (
  id_r_tg_app INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  id_r_tg_mrv INTEGER,
  id_rigo_app INTEGER NOT NULL CONSTRAINT documenti_r_id_rigo REFERENCES documenti_r (id_rigo_app),
  id_taglia VARCHAR NOT NULL,
  qta DECIMAL,
  unitario DECIMAL
);

-- The classification values of a saved case filter.
CREATE TABLE filtri_r (
  id_filtri_r INTEGER PRIMARY KEY AUTOINCREMENT,
  id_filtri_t INTEGER,
  id_cls INTEGER,
  num_cls INTEGER,
  valore INTEGER,
  descrizione INTEGER
);

-- The case filters that the user saved.
CREATE TABLE filtri_t (
  id_filtri_t INTEGER PRIMARY KEY AUTOINCREMENT,
  descrizione VARCHAR(50),
  id_ditta INTEGER,
  filtro_default VARCHAR(1),
  numero VARCHAR(255),
  soggetto VARCHAR(255),
  tit_desc VARCHAR(255),
  solo_nuove VARCHAR(1),
  solo_notificate VARCHAR(1),
  tit_passo VARCHAR(255),
  pratiche_mostrate VARCHAR(50)
);

-- The stops of a visit round; ricorrenza is the day of the week, 1 for Monday.
CREATE TABLE giri_r (
  id_giro_r_sog INTEGER,
  id_giro_r INTEGER,
  id_giro_t INTEGER,
  ricorrenza VARCHAR(1),
  id_soggetto VARCHAR(25),
  id_destinatario VARCHAR(25),
  ordinamento INTEGER
);

-- The visit rounds of the agents.
CREATE TABLE giri_t (
  id_giro_t INTEGER,
  id_ditta INTEGER,
  cod_agente VARCHAR(25),
  descrizione VARCHAR(255)
);

-- The company's own wording of texts.
CREATE TABLE glossario (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  chiave VARCHAR(255),
  testo VARCHAR(255),
  id_lingua VARCHAR(255),
  ambiente VARCHAR(1)
);

-- The attachments of an installation, or of a grouping or component in it.
CREATE TABLE impianto_allegati (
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
  "desc" VARCHAR(1000),
  mime_type VARCHAR(50),
  dim_kb VARCHAR(10),
  ute_ins VARCHAR(150),
  path TEXT,
  dt_ini INTEGER
);

-- The recipients of a document mail.
CREATE TABLE indirizzi_mail_doc (
  id_mail_doc INTEGER NOT NULL,
  tipo VARCHAR(5),
  email VARCHAR(50)
);

-- A customer's mail addresses.
CREATE TABLE indirizzi_mail_rubr (
  id_mail INTEGER PRIMARY KEY AUTOINCREMENT,
  id_sogg VARCHAR(25),
  id_qel INTEGER,
  id_az_mrv INTEGER,
  email VARCHAR(50),
  nota VARCHAR(100),
  progressivo INTEGER,
  cod_tipo_indirizzo VARCHAR(1),
  des_tipo_indirizzo VARCHAR(50)
);

CREATE INDEX id_anag_az ON indirizzi_mail_rubr (id_sogg, id_qel, id_az_mrv);

-- The commercial terms of a customer or prospect.
CREATE TABLE info_com (
  id_sogg INTEGER NOT NULL,
  idProsp INTEGER,
  id_ditta INTEGER NOT NULL,
  cod_pagamento VARCHAR(50),
  des_pagamento VARCHAR(255),
  iva_sogg VARCHAR(100),
  cod_iva_sog VARCHAR(50),
  des_b_iva_sog VARCHAR(255),
  cod_spedizione VARCHAR(50),
  des_spedizione VARCHAR(255),
  cod_porto VARCHAR(50),
  des_porto VARCHAR(255),
  cod_vettore1 VARCHAR(50),
  des_vettore1 VARCHAR(255),
  blocco_contenzioso VARCHAR(50),
  id_sco_t_p1 VARCHAR(100),
  id_sco_t_p2 VARCHAR(100),
  id_sco_t_p3 VARCHAR(100),
  id_sco_r_p1 VARCHAR(100),
  id_sco_r_p2 VARCHAR(100),
  id_sco_r_p3 VARCHAR(100)
);

-- A customer's VAT code by division.
CREATE TABLE iva_divisione (
  id_sogg INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  cod_tpcls_div VARCHAR(50),
  des_tpcls_div VARCHAR(255),
  codice_div VARCHAR(50),
  id_iva INTEGER,
  cod_iva VARCHAR(50),
  des_iva VARCHAR(255)
);

-- The price lists of a company.
CREATE TABLE listini (
  id_listino INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  cod_listino VARCHAR(100),
  des_listino VARCHAR(255),
  tipo_listino VARCHAR(5),
  sn_iva VARCHAR(1),
  fl_scon VARCHAR(1),
  cod_divisa VARCHAR(255),
  tpum VARCHAR(1)
);

-- The prices of articles, in a price list or for one customer.
CREATE TABLE listini_art (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_listino_app VARCHAR(50),
  id_az_mrv INTEGER NOT NULL,
  id_listino VARCHAR(25),
  id_articolo VARCHAR(25),
  id_colore VARCHAR(25),
  prezzo DECIMAL,
  sco1 DECIMAL,
  sco2 DECIMAL,
  sco3 DECIMAL,
  id_sconto VARCHAR(25),
  id_soggetto VARCHAR(25),
  dt_inizio INTEGER,
  dt_fine INTEGER,
  dt_sync INTEGER,
  cod_um VARCHAR(10),
  valore_2 DECIMAL,
  cod_um_2 VARCHAR(10),
  id_divisione INTEGER
);

-- The stock of an article; warehouse * stands for all together.
CREATE TABLE magazzino (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  id_articolo VARCHAR(25),
  id_az_mrv INTEGER,
  id_colore VARCHAR(20),
  id_taglia VARCHAR(20),
  cod_dep VARCHAR(20),
  cod_cont VARCHAR(20),
  tpum VARCHAR(10),
  um VARCHAR(10),
  valore DECIMAL,
  whenlog INTEGER,
  dt_inizio INTEGER
);

-- The mails of a document: sent when esito_invio is OK, failed when it is ERR.
CREATE TABLE mail_doc (
  id_mail_doc INTEGER PRIMARY KEY AUTOINCREMENT,
  id_doc_app INTEGER,
  id_doc_mrv INTEGER,
  id_doc_erp VARCHAR(25),
  cod_doc VARCHAR(10),
  nr_doc_web INTEGER,
  nr_doc_erp INTEGER,
  id_az_mrv INTEGER,
  id_template INTEGER,
  esito_invio VARCHAR(5),
  err_msg VARCHAR(100),
  tp_doc VARCHAR(1)
);

-- When a single object was last synchronised on its own.
CREATE TABLE object_sincro (
  area VARCHAR(10) NOT NULL,
  tp_object VARCHAR(5),
  id_object VARCHAR(25) NOT NULL,
  id_ditta INTEGER NOT NULL,
  whenlog INTEGER,
  PRIMARY KEY (area, tp_object, id_object, id_ditta)
);

-- The dates of a table of delivery dates.
CREATE TABLE ord_decadi (
  cod_tab_consegne VARCHAR(5),
  cod_ditta VARCHAR(3),
  d_consegna INTEGER,
  descrizione VARCHAR(40),
  stato VARCHAR(1),
  whenlog INTEGER
);

-- The table of delivery dates of a kind of document.
CREATE TABLE ord_tp_dec (
  id INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  cod_doc VARCHAR(5),
  cod_ditta VARCHAR(3),
  cod_tab_consegne VARCHAR(5),
  tp_priorita VARCHAR(1),
  cod_campo_cont VARCHAR(5),
  cod_tab_cons_alt VARCHAR(5),
  whenlog INTEGER
);

-- The instalments of the payment terms.
CREATE TABLE pagamenti_scad (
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
  peso_imp_scad NUMERIC,
  des_tipo_pag VARCHAR(30)
);

-- The contact persons of a case.
CREATE TABLE pra_contatti (
  id_pra_contatto INTEGER PRIMARY KEY AUTOINCREMENT,
  id_contatto INTEGER,
  id_pratica INTEGER
);

-- Installations: the components.
CREATE TABLE pra_impianti_r (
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
  dt_inizio VARCHAR(20),
  id_pra_imp_r INTEGER
);

-- Installations: the groupings of components.
CREATE TABLE pra_impianti_rag (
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
);

-- The jobs of a grouping.
CREATE TABLE pra_impianti_rag_commesse (
  id_pra_imp_rag_app INTEGER,
  cod_comm VARCHAR(255),
  des_comm VARCHAR(255)
);

-- The installation of a case.
CREATE TABLE pra_impianti_t (
  id_pra_imp_t_app INTEGER PRIMARY KEY AUTOINCREMENT,
  id_pratica_t INTEGER,
  codice VARCHAR(30),
  descrizione VARCHAR(255),
  indirizzo VARCHAR(255),
  nr_pratiche INTEGER
);

-- The questionnaires of a case: due until id_quest_compila is filled.
CREATE TABLE pratica_quest (
  id_pratica INTEGER NOT NULL,
  id_questionario INTEGER NOT NULL,
  id_quest_compila INTEGER
);

-- The work on a case: spare parts (tipo_rigo R), labour (F) and travel (V).
CREATE TABLE pratiche_art (
  id_pratica_art_app INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
  id_pratica_art INTEGER,
  id_articolo INTEGER NOT NULL,
  id_pratica_imp_r INTEGER,
  data_operazione INTEGER,
  id_pratica_imp_ope INTEGER,
  imp_netto_rigo FLOAT,
  um VARCHAR(50),
  qta INTEGER,
  tot_costo_standard FLOAT,
  tipo_rigo VARCHAR(10),
  costo_unitario VARCHAR(50),
  importo FLOAT,
  des_sconto VARCHAR(100),
  des_art_sost TEXT,
  ora_inizio INTEGER,
  ora_fine INTEGER,
  sn_garanzia VARCHAR(1) NOT NULL DEFAULT 'N',
  des_deposito VARCHAR(255),
  p1 FLOAT,
  p2 FLOAT,
  p3 FLOAT,
  p4 FLOAT,
  p5 FLOAT,
  p6 FLOAT,
  id_utente INTEGER,
  id_iva INTEGER,
  cod_deposito VARCHAR(100),
  note_pub VARCHAR(500),
  note VARCHAR(500),
  info_1 VARCHAR(50),
  tot_ricambi FLOAT,
  sn_modificato VARCHAR(1) DEFAULT 'N',
  sn_eliminato VARCHAR(1) DEFAULT 'N',
  whenlog INTEGER,
  rif_id_doc_r INTEGER,
  sn_doc_generato VARCHAR(1) DEFAULT 'N',
  id_pratica_t INTEGER
);

-- The documents made from the work on a case.
CREATE TABLE pratiche_art_doc (
  id_pratica_art INTEGER NOT NULL,
  id_pratica_doc INTEGER NOT NULL,
  cod_doc VARCHAR(10),
  nr_doc VARCHAR(10)
);

-- The serial numbers of an article used in a case.
CREATE TABLE pratiche_art_matr (
  id_pratica_art_app INTEGER NOT NULL,
  matricola VARCHAR(100)
);

-- The documents that belong to a case.
CREATE TABLE pratiche_doc (
  id_pratica_doc_app INTEGER PRIMARY KEY AUTOINCREMENT,
  id_pratica_doc INTEGER,
  id_pratica_t INTEGER,
  id_doc_app INTEGER,
  id_doc_mrv INTEGER,
  id_doc_erp INTEGER,
  cod_doc VARCHAR(50),
  nr_doc VARCHAR(50),
  rag_soc_sog VARCHAR(255),
  data_doc INTEGER
);

-- The notes on the steps of a case; tp_mod tells what has to be sent.
CREATE TABLE pratiche_note (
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
);

-- Templates for new cases.
CREATE TABLE pratiche_precompilate (
  id_precompilata INTEGER,
  nome_precompilata VARCHAR(100),
  id_ditta INTEGER,
  tipo VARCHAR(5),
  titolo VARCHAR(255),
  descrizione VARCHAR(1000),
  id_soggetto VARCHAR(255),
  id_prospect INTEGER,
  rag_soc_sog_prosp VARCHAR(1000),
  id_risorsa INTEGER,
  id_impianto_t INTEGER,
  des_impianto_t VARCHAR(1000),
  priorita INTEGER,
  id_cls1 INTEGER,
  id_cls2 INTEGER,
  is_wf VARCHAR(1),
  id_workflow_t INTEGER,
  id_workflow_r_ini INTEGER,
  id_workflow_ute INTEGER,
  rag_soc_ute_wf VARCHAR(1000),
  in_carico INTEGER,
  id_utente_inc INTEGER,
  rag_soc_ute_grp_inc VARCHAR(1000),
  id_gruppo_inc INTEGER,
  gruppi VARCHAR(1000),
  utenti VARCHAR(1000),
  note_incaricato VARCHAR(1000),
  pubblica_nota VARCHAR(1),
  contatti VARCHAR(1000),
  id_mail_predef INTEGER,
  id_mail_tipo VARCHAR(1000),
  cls1 VARCHAR(1000),
  cls2 VARCHAR(1000),
  des_risorsa VARCHAR(80),
  desc_workflow_t VARCHAR(255),
  desc_workflow_r_ini VARCHAR(100),
  tipo_anag VARCHAR(1),
  id_destinatario VARCHAR(255),
  des_destinatario VARCHAR(1000),
  des_contatti VARCHAR(1000),
  des_utenti VARCHAR(1000),
  des_gruppi VARCHAR(1000),
  id_divisione INTEGER,
  des_divisione VARCHAR(255)
);

-- The steps of a case; the present one has the state A or L.
CREATE TABLE pratiche_r (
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
  whenlog INTEGER,
  id_pra_t_app INTEGER
);

-- Cases; one that the server does not know yet has a negative id_pratica_t.
CREATE TABLE pratiche_t (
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
  last_update INTEGER,
  id_cls1 INTEGER,
  id_cls2 INTEGER,
  letta INTEGER,
  notifica INTEGER,
  info_impianto TEXT,
  des_impianto_t VARCHAR(1000),
  is_wf VARCHAR(1),
  in_carico INTEGER,
  gruppi VARCHAR(1000),
  utenti VARCHAR(1000),
  contatti VARCHAR(1000),
  id_mail_predef INTEGER,
  id_mail_tipo INTEGER,
  des_risorsa VARCHAR(1000),
  desc_workflow_t VARCHAR(1000),
  tipo_anag VARCHAR(1),
  des_destinatario VARCHAR(1000),
  des_contatti VARCHAR(1000),
  des_utenti VARCHAR(1000),
  des_gruppi VARCHAR(1000),
  id_divisione VARCHAR(255),
  des_divisione VARCHAR(255),
  id_cls1_padre INTEGER,
  id_cls2_padre INTEGER
);

-- Which columns of a case were changed on the device and have to be sent.
CREATE TABLE pratiche_t_log (
  id_pra_t_app INTEGER NOT NULL,
  tipo_dato VARCHAR(100) NOT NULL,
  whenlog INTEGER NOT NULL
);

-- The kinds of cases that a company uses.
CREATE TABLE pratiche_tipo (
  id_ditta INTEGER,
  codice VARCHAR(1)
);

-- Questionnaires filled in on the device.
CREATE TABLE quest_compila (
  id_quest_compila INTEGER PRIMARY KEY AUTOINCREMENT,
  id_questionario INTEGER NOT NULL,
  id_soggetto INTEGER,
  dt_compilazione INTEGER,
  note VARCHAR(255),
  dt_lavorazione INTEGER,
  note_lavorazione VARCHAR(255),
  id_comp_mrv INTEGER,
  firma VARCHAR(1)
);

-- The attachments of a filled-in questionnaire.
CREATE TABLE quest_compila_all (
  id_quest_compila_all INTEGER PRIMARY KEY AUTOINCREMENT,
  id_quest_compila INTEGER NOT NULL,
  id_tipo_allegato INTEGER NOT NULL,
  nome_file VARCHAR(255),
  dimensione INTEGER,
  whenlog INTEGER,
  inviato VARCHAR(1),
  descrizione VARCHAR(1000)
);

-- The attribute values of a filled-in questionnaire.
CREATE TABLE quest_compila_attr (
  id_quest_compila INTEGER,
  id_attr_cfg INTEGER,
  id_cfg_tab INTEGER,
  valore_c VARCHAR(2000),
  valore_d INTEGER,
  valore_n INTEGER
);

-- The answers of a filled-in questionnaire.
CREATE TABLE quest_compila_r (
  id_quest_compila_r INTEGER PRIMARY KEY AUTOINCREMENT,
  id_quest_compila INTEGER NOT NULL,
  id_scelta INTEGER NOT NULL,
  note VARCHAR(255)
);

-- The questions of a questionnaire.
CREATE TABLE quest_domande (
  id_domanda INTEGER NOT NULL,
  id_questionario INTEGER NOT NULL,
  ord_r INTEGER,
  punt_risp_migli INTEGER,
  punt_risp_pegg INTEGER,
  testo_r VARCHAR(255)
);

-- The possible answers to a question.
CREATE TABLE quest_scelte (
  id_scelta INTEGER NOT NULL,
  id_domanda INTEGER NOT NULL,
  ord_scel INTEGER,
  punteggio INTEGER,
  scelt_colore VARCHAR(255),
  scelt_testo VARCHAR(255),
  note_obbl VARCHAR(1)
);

-- The questionnaires of a company.
CREATE TABLE questionari (
  id_questionario INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  testo VARCHAR(255),
  titolo VARCHAR(255),
  titolo_note VARCHAR(255),
  totale_val VARCHAR(255),
  id_attr_cfg INTEGER,
  layout_testa TEXT,
  layout_corpo TEXT,
  layout_piede TEXT,
  firma VARCHAR(1),
  msg_quest_1 VARCHAR(255),
  msg_quest_2 VARCHAR(255),
  msg_quest_3 VARCHAR(255),
  font_f_quest_1 VARCHAR(100),
  font_f_quest_2 VARCHAR(100),
  font_f_quest_3 VARCHAR(100),
  colore_quest_1 VARCHAR(10),
  colore_quest_2 VARCHAR(10),
  colore_quest_3 VARCHAR(10),
  font_s_quest_1 VARCHAR(50),
  font_s_quest_2 VARCHAR(50),
  font_s_quest_3 VARCHAR(50),
  num_soglia_1 INTEGER,
  num_soglia_2 INTEGER,
  vedi_qst_note VARCHAR(1),
  vedi_btn_all VARCHAR(1),
  vedi_punteggio VARCHAR(1) DEFAULT 'S'
);

-- A customer's open payments and their sums.
CREATE TABLE scadenze (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  ids INTEGER,
  id_az_mrv INTEGER,
  id_sogg VARCHAR(25),
  dts VARCHAR(255),
  gr VARCHAR(255),
  cau VARCHAR(255),
  iddoc VARCHAR(255),
  ndoc VARCHAR(255),
  pag VARCHAR(255),
  iss VARCHAR(255),
  imp VARCHAR(255),
  imr VARCHAR(255),
  soll VARCHAR(255),
  msg VARCHAR(255),
  desp VARCHAR(255),
  codp VARCHAR(255),
  dtd VARCHAR(255),
  tt VARCHAR(255),
  div VARCHAR(255),
  dt_sync VARCHAR(255),
  elaborato VARCHAR(1),
  rib VARCHAR(2),
  ord INTEGER
);

-- A customer's row discounts by division.
CREATE TABLE sco_r_ven (
  id_sogg INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  id_sconto_rigo INTEGER NOT NULL,
  desc_sconto_r VARCHAR(255),
  psclvr VARCHAR(255),
  des_div VARCHAR(255),
  des_lv VARCHAR(255),
  p3 INTEGER NOT NULL,
  p2 INTEGER NOT NULL,
  p1 INTEGER NOT NULL,
  descsconto VARCHAR(255)
);

-- A customer's header discounts by division.
CREATE TABLE sco_t_ven (
  id_sogg INTEGER NOT NULL,
  id_ditta INTEGER NOT NULL,
  id_sconto_testa INTEGER NOT NULL,
  desc_sconto_t VARCHAR(255),
  psclvt VARCHAR(255),
  des_div VARCHAR(255),
  des_lv VARCHAR(255),
  p3 INTEGER NOT NULL,
  p2 INTEGER NOT NULL,
  p1 INTEGER NOT NULL,
  descsconto VARCHAR(255)
);

-- The agents of a customer or prospect.
CREATE TABLE sog_age (
  id_sog_age INTEGER PRIMARY KEY AUTOINCREMENT,
  id_ditta INTEGER,
  id_anag VARCHAR(25),
  tp_anag VARCHAR(1),
  cod_age VARCHAR(10)
);

-- A customer's price lists by priority; 0 is the customer's own.
CREATE TABLE sog_listini (
  id_soggetto VARCHAR(25),
  id_az_mrv INTEGER,
  progressivo INTEGER,
  id_listino VARCHAR(25)
);

-- The tables of delivery dates.
CREATE TABLE tab_decadi (
  cod_decade VARCHAR(5),
  cod_ditta VARCHAR(3),
  cod_campo_cont VARCHAR(5),
  cod_tab_cons_alt VARCHAR(5),
  whenlog INTEGER
);

-- The discount matrix: discounts by customer category and article category.
CREATE TABLE tab_scm (
  id_tab_scm VARCHAR(255),
  ditta INTEGER,
  id_cat_sog_t VARCHAR(255),
  id_cat_art_t VARCHAR(255),
  ordinamento INTEGER,
  id_sconto VARCHAR(255),
  sco1 NUMERIC,
  sco2 NUMERIC,
  sco3 NUMERIC,
  data_ini INTEGER,
  data_fin INTEGER,
  id_listino_base INTEGER
);

-- Visits that are done.
CREATE TABLE visitati (
  id_soggetto INTEGER,
  id_destinatario INTEGER,
  dt_visita INTEGER,
  id_ditta INTEGER,
  whenlog INTEGER
);

-- The transitions from one workflow step to another.
CREATE TABLE workflow_link (
  id_wf_link INTEGER NOT NULL,
  id_wf_r_from INTEGER,
  id_wf_r_to INTEGER,
  titolo VARCHAR(250),
  descrizione VARCHAR(250)
);

-- The steps of a workflow.
CREATE TABLE workflow_r (
  id_workflow_r INTEGER NOT NULL,
  id_workflow_t INTEGER NOT NULL,
  titolo VARCHAR(250),
  note VARCHAR(250),
  offline VARCHAR(1),
  sn_annulla_avanza VARCHAR(1)
);

-- The workflows of a company.
CREATE TABLE workflow_t (
  id_workflow_t INTEGER NOT NULL,
  descrizione VARCHAR(250),
  id_ditta INTEGER NOT NULL,
  whenlog INTEGER
);

-- The questionnaires that the cases of a workflow ask for.
CREATE TABLE workflow_t_quest (
  id_workflow_t INTEGER NOT NULL,
  id_questionario INTEGER NOT NULL
);
