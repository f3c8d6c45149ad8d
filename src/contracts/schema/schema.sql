-- The finished tables of the contracts. Their views are in views.sql.

-- The contracts (tipo_vendita C) and the mandates to sell a quota again (M).
CREATE TABLE contratti_hlv (
  id_app INTEGER PRIMARY KEY AUTOINCREMENT,
  id_mrv INT,
  id_doc_erp VARCHAR(25),
  id_ute INT,
  id_ditta INT,
  cod_doc VARCHAR(10),
  nr_doc_web VARCHAR(15),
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
  dt_cons_2 INT,
  id_iva VARCHAR(15),
  p_sco1 DECIMAL,
  p_sco2 DECIMAL,
  p_sco3 DECIMAL,
  email_sogg VARCHAR(1),
  st_eva VARCHAR(1),
  des_pag VARCHAR(50),
  dt_inizio_pag INT,
  tot_imp DECIMAL,
  tot_iva DECIMAL,
  id_mob_crea INT,
  id_mob_mod INT,
  whenlog INT,
  step INTEGER,
  operazione VARCHAR(10),
  hotel VARCHAR(10),
  hotel_perm VARCHAR(10),
  tipo_vendita VARCHAR(1),
  id_intest VARCHAR(10),
  tp_intest VARCHAR(1),
  id_sogfat VARCHAR(10),
  tp_sogfat VARCHAR(1),
  dt_nasc_intest INTEGER,
  profes_intest VARCHAR(50),
  luogo_nasc_intest VARCHAR(25),
  prov_nasc_intest VARCHAR(5),
  indir_resid_intest VARCHAR(100),
  localit_resid_intest VARCHAR(25),
  CAP_resid_intest VARCHAR(10),
  prov_resid_intest VARCHAR(5),
  tipo_doc_id_intest VARCHAR(50),
  tipo_doc_id_sogfat VARCHAR(50),
  num_doc_id_intest VARCHAR(50),
  num_doc_id_sogfat VARCHAR(50),
  rilasc_doc_id_intest VARCHAR(50),
  rilasc_doc_id_sogfat VARCHAR(50),
  dt_ril_doc_id_intest INTEGER,
  dt_ril_doc_id_sogfat INTEGER,
  informativa1 VARCHAR(1),
  informativa2 VARCHAR(1),
  informativa3 VARCHAR(1),
  taa_con_rid VARCHAR(1),
  risc_bonifico VARCHAR(1),
  luogo VARCHAR(50),
  iban VARCHAR(50),
  dban VARCHAR(100),
  swift VARCHAR(25),
  patto_riacq VARCHAR(1),
  note_riepilogative VARCHAR(2000),
  promo_SN VARCHAR(5),
  agenzia VARCHAR(50),
  indir_banca VARCHAR(50),
  perm_mod_sn VARCHAR(1)
);

-- The quotas of a contract: those that are bought (tipo_riga A), and those that are traded in or sold again (V).
CREATE TABLE contratti_hlv_r (
  id_rigo_app INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT,
  id_testa_app INTEGER NOT NULL,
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
  tipo_riga VARCHAR(1),
  proprietario INTEGER,
  data_inizio_per INTEGER,
  data_fine_per INTEGER,
  millesimi NUMERIC,
  imponib_immob NUMERIC,
  num_contr_perm VARCHAR(50),
  tot_contr_perm NUMERIC,
  risol_contr_perm VARCHAR(1),
  data_contr_perm INTEGER,
  prezzo_abbattuto NUMERIC,
  patto_riacq VARCHAR(1),
  intestatario INTEGER,
  posti_letto NUMERIC,
  des_tipo_suite VARCHAR(255),
  prezzo_alberghiero NUMERIC
);

-- The instalments of a contract.
CREATE TABLE pagamenti_piano (
  id_pag_piano INTEGER PRIMARY KEY AUTOINCREMENT,
  id_contr INTEGER,
  importo NUMERIC,
  data_importo INTEGER,
  cod_tipo_pag VARCHAR(10),
  whenlog INTEGER,
  sn_acconto VARCHAR(1) DEFAULT 'N'
);

-- The document codes of a hotel, one for each kind of contract.
CREATE TABLE per_hlv_doc_contratti (
  id_per_hlv_doc INTEGER,
  cod_prodotto VARCHAR(10),
  doc_VN VARCHAR(10),
  doc_RN VARCHAR(10),
  doc_RR VARCHAR(10)
);

-- The quotas, each with its dates, people and values. The whole table comes with each catalogue.
CREATE TABLE per_hlv_holval (
  id_per_hlv_holval INTEGER PRIMARY KEY AUTOINCREMENT,
  id_articolo VARCHAR(50),
  data_inizio_per INTEGER,
  data_fine_per INTEGER,
  intestatario INTEGER,
  soggetto_fatt INTEGER,
  proprietario INTEGER,
  disp_immob NUMERIC,
  rivendita_normale NUMERIC,
  rivendita_rogitata NUMERIC,
  prezzo_immob NUMERIC,
  prezzo_alberghiero NUMERIC,
  prezzo_rivendita NUMERIC,
  millesimi NUMERIC,
  note VARCHAR(4),
  rogitato INTEGER,
  impon_pagato NUMERIC,
  imponib_immob NUMERIC,
  suffisso_doc VARCHAR(10),
  dt_stipula INTEGER,
  imponib_ctr NUMERIC,
  sn_ctr_pagato VARCHAR(1),
  imp_ctr NUMERIC,
  cod_stato VARCHAR(5),
  note_listino VARCHAR(100),
  imp_ctr_netto NUMERIC,
  sn_ctr_ann VARCHAR(1)
);

CREATE INDEX per_hlv_holval_ida_di ON per_hlv_holval (id_articolo, disp_immob, rogitato, data_inizio_per, data_fine_per);

-- The hotels.
CREATE TABLE per_hlv_hotel (
  cod VARCHAR(20),
  desc VARCHAR(50)
);

-- What may be sold how: prices, discounts and documents for a hotel and an operation.
CREATE TABLE per_hlv_matrice (
  id_matrice INTEGER,
  prodotto VARCHAR(10),
  tipo_contratto VARCHAR(4),
  desc_contratto VARCHAR(20),
  cod_ope VARCHAR(4),
  prod_permuta VARCHAR(10),
  rogitato_SN VARCHAR(2),
  listino_vendita VARCHAR(10),
  listino_permuta VARCHAR(10),
  sconto_vendita NUMERIC,
  premio_age_operazione NUMERIC,
  sco_ven_SN VARCHAR(1),
  sco_pag_SN VARCHAR(1),
  delta NUMERIC,
  over_price VARCHAR(1),
  minus_price VARCHAR(1),
  tipo_pag VARCHAR(2),
  cod_contratto VARCHAR(5),
  cod_doc_inf VARCHAR(5),
  cod_all_perm VARCHAR(5),
  cod_patto_riacq VARCHAR(5),
  cod_doc_privacy VARCHAR(10),
  cod_ord_bon VARCHAR(10),
  cod_sepa_alb VARCHAR(10),
  cod_sepa_immob VARCHAR(10),
  sco_max_cant DECIMAL,
  prom_commer VARCHAR(5),
  delta_min_promo NUMERIC
);

-- The forms that are printed for a contract.
CREATE TABLE per_hlv_moduli (
  id_per_hlv_mod INTEGER,
  cod_modulo VARCHAR(5),
  descrizione VARCHAR(100),
  nome_file VARCHAR(255)
);

-- The operations, such as a sale with a trade-in.
CREATE TABLE per_hlv_ope (
  id_per_hlv_ope INTEGER,
  cod_ope VARCHAR(5),
  descrizione VARCHAR(255),
  tipo_vendita VARCHAR(1),
  tipo_doc VARCHAR(2)
);

-- The payment codes for contracts.
CREATE TABLE per_hlv_pag (
  id_per_hlv_pag INTEGER,
  id_ditta INTEGER,
  cod_pag VARCHAR(5),
  perc_premio_age NUMERIC,
  sco_cli NUMERIC,
  tot_mesi INTEGER,
  des_pag VARCHAR
);

-- The weight by which the price of a building is multiplied when its quota is traded in.
CREATE TABLE per_hlv_pesi_molt (
  cod_str VARCHAR(50),
  peso NUMERIC
);

-- The parts of the references of direct debits.
CREATE TABLE per_hlv_sepa (
  id_per_hlv_sepa INTEGER PRIMARY KEY AUTOINCREMENT,
  cod_prod VARCHAR(10),
  tip_cont VARCHAR(10),
  cod_mod VARCHAR(10),
  cod_sdd_1 VARCHAR(10),
  cod_sdd_2 VARCHAR(10),
  cod_sdd_3 VARCHAR(10),
  cod_sdd_4 VARCHAR(10)
);
