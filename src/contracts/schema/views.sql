-- The contracts with the names of their operation, hotels and parties. Old contracts name no company: they belong to the current one.
CREATE VIEW vsg_contratti_hlv AS
SELECT
  c.id_app, c.id_mrv, c.id_doc_erp, c.id_ute, c.id_ditta, c.cod_doc, c.nr_doc_web, c.nr_doc_erp, c.suff, c.dt_ord, c.id_ese_stag, c.ese_doc_erp,
  c.id_age, c.cod_div, c.cod_pag, c.dt_cons, c.note, c.stato, c.dt_conf, c.err_trasf_mrv, c.err_trasf_erp, c.id_dest, c.id_rif_sogg, c.rif_sogg,
  c.dt_cons_2, c.id_iva, c.p_sco1, c.p_sco2, c.p_sco3, c.email_sogg, c.st_eva, c.des_pag, c.dt_inizio_pag, c.tot_imp, c.tot_iva,
  c.id_mob_crea, c.id_mob_mod, c.whenlog, c.step, c.operazione, c.hotel,
  c.dt_nasc_intest, c.profes_intest, c.luogo_nasc_intest, c.prov_nasc_intest,
  c.indir_resid_intest, c.localit_resid_intest, c.CAP_resid_intest, c.prov_resid_intest,
  c.tipo_doc_id_intest, c.tipo_doc_id_sogfat, c.num_doc_id_intest, c.num_doc_id_sogfat,
  c.rilasc_doc_id_intest, c.rilasc_doc_id_sogfat, c.dt_ril_doc_id_intest, c.dt_ril_doc_id_sogfat,
  c.informativa1, c.informativa2, c.informativa3, c.taa_con_rid, c.risc_bonifico, c.luogo, c.iban, c.dban, c.swift, c.agenzia, c.indir_banca,
  c.patto_riacq, c.promo_SN, bought.desc AS des_hotel, c.hotel_perm, given.desc AS des_hotel_perm, c.tipo_vendita,
  CAST(iif(c.tipo_vendita = 'C', bought.desc, given.desc) AS TEXT) AS des_hotel_ord, o.descrizione AS des_operazione, o.tipo_doc,
  c.id_intest, c.tp_intest, c.id_sogfat, c.tp_sogfat, c.perm_mod_sn,
  CAST(CASE c.tp_intest
    WHEN 'S' THEN (SELECT rag_soc_ric FROM vsg_anasog WHERE tipo = 'S' AND id_sogg = c.id_intest AND id_az_mrv = company.id_az_mrv)
    WHEN 'P' THEN (SELECT rag_soc_ric FROM vsg_anasog WHERE tipo = 'P' AND id_qel = c.id_intest AND id_az_mrv = company.id_az_mrv)
  END AS TEXT) AS intestatario,
  CAST(CASE c.tp_sogfat
    WHEN 'S' THEN (SELECT rag_soc_ric FROM vsg_anasog WHERE tipo = 'S' AND id_sogg = c.id_sogfat AND id_az_mrv = company.id_az_mrv)
    WHEN 'P' THEN (SELECT rag_soc_ric FROM vsg_anasog WHERE tipo = 'P' AND id_qel = c.id_sogfat AND id_az_mrv = company.id_az_mrv)
  END AS TEXT) AS soggetto_fat
FROM contratti_hlv c
LEFT JOIN aziende company ON company.id_az_mrv = ifnull(c.id_ditta, (SELECT id_az_mrv FROM aziende WHERE azdef = 'S'))
LEFT JOIN per_hlv_ope o ON o.cod_ope = c.operazione
LEFT JOIN per_hlv_hotel bought ON bought.cod = c.hotel
LEFT JOIN per_hlv_hotel given ON given.cod = c.hotel_perm;

-- The rows of the contracts with the descriptions of their quotas. Those of a quota that is no longer in the catalogue are empty, and so is its id_articolo.
CREATE VIEW vsg_contr_hlv_r AS
SELECT
  r.id_rigo_app, r.id_testa_app, r.id_rigo_mrv, r.id_testa_mrv, r.id_colore, r.cod_um, r.qta, r.cod_um2, r.qt2, r.p1, r.p2, r.p3,
  CAST(ifnull(r.note, '') AS TEXT) AS note, r.id_iva, r.dt_consegna, CAST(ifnull(r.des_artsos, '') AS TEXT) AS des_artsos,
  r.cod_dep, r.id_dep, r.cod_dep_coll, r.id_dep_coll, r.cod_conf, r.qta_base, r.tp_movimento, r.tp_prezzo,
  a.id_articolo, a.id_az_mrv, a.descr_art, r.cod_art, a.cod_tp_taglia, a.sn_colore, a.visibile_sn, a.cod_iva, a.tp_qta,
  r.st_eva, r.tipo_riga, r.unitario AS prezzo, r.proprietario, r.data_inizio_per, r.data_fine_per, r.millesimi, r.imponib_immob,
  r.num_contr_perm, r.tot_contr_perm, r.risol_contr_perm, r.data_contr_perm, r.prezzo_abbattuto, r.intestatario, r.patto_riacq,
  q.prezzo_alberghiero, q.suffisso_doc, q.dt_stipula, q.imponib_ctr, q.sn_ctr_pagato, q.imp_ctr, q.cod_stato, q.imp_ctr_netto,
  building.codice AS cod_struttura, building.descrizione AS des_struttura, suite.codice AS cod_tipo_suite, suite.descrizione AS des_tipo_suite,
  hotel.codice AS cod_hotel, hotel.descrizione AS des_hotel, beds.moltiplicatore AS posti_letto
FROM contratti_hlv_r r
LEFT JOIN contratti_hlv c ON c.id_app = r.id_testa_app
LEFT JOIN aziende company ON company.id_az_mrv = ifnull(c.id_ditta, (SELECT id_az_mrv FROM aziende WHERE azdef = 'S'))
LEFT JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = company.id_az_mrv
LEFT JOIN attributi building ON building.id_oggetto = a.id_articolo AND building.id_az_mrv = a.id_az_mrv AND building.area = 'art' AND building.cod_cls = 'PROD'
LEFT JOIN attributi suite ON suite.id_oggetto = a.id_articolo AND suite.id_az_mrv = a.id_az_mrv AND suite.area = 'art' AND suite.cod_cls = 'TIPO'
LEFT JOIN attributi hotel ON hotel.id_oggetto = a.id_articolo AND hotel.id_az_mrv = a.id_az_mrv AND hotel.area = 'art' AND hotel.cod_cls = 'HOTEL'
LEFT JOIN art_conv_um beds ON beds.id_articolo = a.id_articolo AND beds.um_a = 'PL' AND beds.cod_ditta = company.cod_ditta
LEFT JOIN per_hlv_holval q ON q.id_articolo = r.id_articolo AND q.data_inizio_per = r.data_inizio_per AND q.data_fine_per = r.data_fine_per;
