// Written by schema.test.ts.
import type { Amount } from '#base/amount.ts';

/** The contracts (tipo_vendita C) and the mandates to sell a quota again (M). */
export interface ContrattiHlvRow {
  id_app: number;
  id_mrv: number | null;
  id_doc_erp: string | null;
  id_ute: number | null;
  id_ditta: number | null;
  cod_doc: string | null;
  nr_doc_web: string | null;
  nr_doc_erp: number | null;
  suff: string | null;
  dt_ord: number | null;
  id_ese_stag: string | null;
  ese_doc_erp: string | null;
  id_age: string | null;
  cod_div: string | null;
  cod_pag: string | null;
  dt_cons: number | null;
  note: string | null;
  stato: string | null;
  dt_conf: number | null;
  err_trasf_mrv: string | null;
  err_trasf_erp: string | null;
  id_dest: string | null;
  id_rif_sogg: string | null;
  rif_sogg: string | null;
  dt_cons_2: number | null;
  id_iva: string | null;
  p_sco1: Amount | null;
  p_sco2: Amount | null;
  p_sco3: Amount | null;
  email_sogg: string | null;
  st_eva: string | null;
  des_pag: string | null;
  dt_inizio_pag: number | null;
  tot_imp: Amount | null;
  tot_iva: Amount | null;
  id_mob_crea: number | null;
  id_mob_mod: number | null;
  whenlog: number | null;
  step: number | null;
  operazione: string | null;
  hotel: string | null;
  hotel_perm: string | null;
  tipo_vendita: string | null;
  id_intest: string | null;
  tp_intest: string | null;
  id_sogfat: string | null;
  tp_sogfat: string | null;
  dt_nasc_intest: number | null;
  profes_intest: string | null;
  luogo_nasc_intest: string | null;
  prov_nasc_intest: string | null;
  indir_resid_intest: string | null;
  localit_resid_intest: string | null;
  CAP_resid_intest: string | null;
  prov_resid_intest: string | null;
  tipo_doc_id_intest: string | null;
  tipo_doc_id_sogfat: string | null;
  num_doc_id_intest: string | null;
  num_doc_id_sogfat: string | null;
  rilasc_doc_id_intest: string | null;
  rilasc_doc_id_sogfat: string | null;
  dt_ril_doc_id_intest: number | null;
  dt_ril_doc_id_sogfat: number | null;
  informativa1: string | null;
  informativa2: string | null;
  informativa3: string | null;
  taa_con_rid: string | null;
  risc_bonifico: string | null;
  luogo: string | null;
  iban: string | null;
  dban: string | null;
  swift: string | null;
  patto_riacq: string | null;
  note_riepilogative: string | null;
  promo_SN: string | null;
  agenzia: string | null;
  indir_banca: string | null;
  perm_mod_sn: string | null;
}

/** The quotas of a contract: those that are bought (tipo_riga A), and those that are traded in or sold again (V). */
export interface ContrattiHlvRRow {
  id_rigo_app: number;
  id_testa_app: number;
  id_rigo_mrv: number | null;
  id_testa_mrv: number | null;
  id_articolo: string | null;
  id_colore: string | null;
  cod_um: string | null;
  qta: Amount | null;
  cod_um2: string | null;
  qt2: Amount | null;
  unitario: Amount | null;
  p1: Amount | null;
  p2: Amount | null;
  p3: Amount | null;
  note: string | null;
  id_iva: string | null;
  dt_consegna: number | null;
  des_artsos: string | null;
  cod_dep: string | null;
  id_dep: string | null;
  id_dep_coll: string | null;
  cod_dep_coll: string | null;
  cod_conf: string | null;
  qta_base: Amount | null;
  st_eva: string | null;
  tp_movimento: string | null;
  tp_prezzo: string | null;
  cod_art: string | null;
  descr_art: string | null;
  tipo_riga: string | null;
  proprietario: number | null;
  data_inizio_per: number | null;
  data_fine_per: number | null;
  millesimi: Amount | null;
  imponib_immob: Amount | null;
  num_contr_perm: string | null;
  tot_contr_perm: Amount | null;
  risol_contr_perm: string | null;
  data_contr_perm: number | null;
  prezzo_abbattuto: Amount | null;
  patto_riacq: string | null;
  intestatario: number | null;
  posti_letto: Amount | null;
  des_tipo_suite: string | null;
  prezzo_alberghiero: Amount | null;
}

/** The instalments of a contract. */
export interface PagamentiPianoRow {
  id_pag_piano: number;
  id_contr: number | null;
  importo: Amount | null;
  data_importo: number | null;
  cod_tipo_pag: string | null;
  whenlog: number | null;
  sn_acconto: string | null;
}

/** The document codes of a hotel, one for each kind of contract. */
export interface PerHlvDocContrattiRow {
  id_per_hlv_doc: number | null;
  cod_prodotto: string | null;
  doc_VN: string | null;
  doc_RN: string | null;
  doc_RR: string | null;
}

/** The quotas, each with its dates, people and values. The whole table comes with each catalogue. */
export interface PerHlvHolvalRow {
  id_per_hlv_holval: number;
  id_articolo: string | null;
  data_inizio_per: number | null;
  data_fine_per: number | null;
  intestatario: number | null;
  soggetto_fatt: number | null;
  proprietario: number | null;
  disp_immob: Amount | null;
  rivendita_normale: Amount | null;
  rivendita_rogitata: Amount | null;
  prezzo_immob: Amount | null;
  prezzo_alberghiero: Amount | null;
  prezzo_rivendita: Amount | null;
  millesimi: Amount | null;
  note: string | null;
  rogitato: number | null;
  impon_pagato: Amount | null;
  imponib_immob: Amount | null;
  suffisso_doc: string | null;
  dt_stipula: number | null;
  imponib_ctr: Amount | null;
  sn_ctr_pagato: string | null;
  imp_ctr: Amount | null;
  cod_stato: string | null;
  note_listino: string | null;
  imp_ctr_netto: Amount | null;
  sn_ctr_ann: string | null;
}

/** The hotels. */
export interface PerHlvHotelRow {
  cod: string | null;
  desc: string | null;
}

/** What may be sold how: prices, discounts and documents for a hotel and an operation. */
export interface PerHlvMatriceRow {
  id_matrice: number | null;
  prodotto: string | null;
  tipo_contratto: string | null;
  desc_contratto: string | null;
  cod_ope: string | null;
  prod_permuta: string | null;
  rogitato_SN: string | null;
  listino_vendita: string | null;
  listino_permuta: string | null;
  sconto_vendita: Amount | null;
  premio_age_operazione: Amount | null;
  sco_ven_SN: string | null;
  sco_pag_SN: string | null;
  delta: Amount | null;
  over_price: string | null;
  minus_price: string | null;
  tipo_pag: string | null;
  cod_contratto: string | null;
  cod_doc_inf: string | null;
  cod_all_perm: string | null;
  cod_patto_riacq: string | null;
  cod_doc_privacy: string | null;
  cod_ord_bon: string | null;
  cod_sepa_alb: string | null;
  cod_sepa_immob: string | null;
  sco_max_cant: Amount | null;
  prom_commer: string | null;
  delta_min_promo: Amount | null;
}

/** The forms that are printed for a contract. */
export interface PerHlvModuliRow {
  id_per_hlv_mod: number | null;
  cod_modulo: string | null;
  descrizione: string | null;
  nome_file: string | null;
}

/** The operations, such as a sale with a trade-in. */
export interface PerHlvOpeRow {
  id_per_hlv_ope: number | null;
  cod_ope: string | null;
  descrizione: string | null;
  tipo_vendita: string | null;
  tipo_doc: string | null;
}

/** The payment codes for contracts. */
export interface PerHlvPagRow {
  id_per_hlv_pag: number | null;
  id_ditta: number | null;
  cod_pag: string | null;
  perc_premio_age: Amount | null;
  sco_cli: Amount | null;
  tot_mesi: number | null;
  des_pag: string | null;
}

/** The weight by which the price of a building is multiplied when its quota is traded in. */
export interface PerHlvPesiMoltRow {
  cod_str: string | null;
  peso: Amount | null;
}

/** The parts of the references of direct debits. */
export interface PerHlvSepaRow {
  id_per_hlv_sepa: number;
  cod_prod: string | null;
  tip_cont: string | null;
  cod_mod: string | null;
  cod_sdd_1: string | null;
  cod_sdd_2: string | null;
  cod_sdd_3: string | null;
  cod_sdd_4: string | null;
}

/** The rows of the contracts with the descriptions of their quotas. Those of a quota that is no longer in the catalogue are empty, and so is its id_articolo. */
export interface VsgContrHlvRRow {
  id_rigo_app: number | null;
  id_testa_app: number | null;
  id_rigo_mrv: number | null;
  id_testa_mrv: number | null;
  id_colore: string | null;
  cod_um: string | null;
  qta: Amount | null;
  cod_um2: string | null;
  qt2: Amount | null;
  p1: Amount | null;
  p2: Amount | null;
  p3: Amount | null;
  note: string | null;
  id_iva: string | null;
  dt_consegna: number | null;
  des_artsos: string | null;
  cod_dep: string | null;
  id_dep: string | null;
  cod_dep_coll: string | null;
  id_dep_coll: string | null;
  cod_conf: string | null;
  qta_base: Amount | null;
  tp_movimento: string | null;
  tp_prezzo: string | null;
  id_articolo: string | null;
  id_az_mrv: number | null;
  descr_art: string | null;
  cod_art: string | null;
  cod_tp_taglia: string | null;
  sn_colore: string | null;
  visibile_sn: string | null;
  cod_iva: string | number | null;
  tp_qta: string | null;
  st_eva: string | null;
  tipo_riga: string | null;
  prezzo: Amount | null;
  proprietario: number | null;
  data_inizio_per: number | null;
  data_fine_per: number | null;
  millesimi: Amount | null;
  imponib_immob: Amount | null;
  num_contr_perm: string | null;
  tot_contr_perm: Amount | null;
  risol_contr_perm: string | null;
  data_contr_perm: number | null;
  prezzo_abbattuto: Amount | null;
  intestatario: number | null;
  patto_riacq: string | null;
  prezzo_alberghiero: Amount | null;
  suffisso_doc: string | null;
  dt_stipula: number | null;
  imponib_ctr: Amount | null;
  sn_ctr_pagato: string | null;
  imp_ctr: Amount | null;
  cod_stato: string | null;
  imp_ctr_netto: Amount | null;
  cod_struttura: string | null;
  des_struttura: string | null;
  cod_tipo_suite: string | null;
  des_tipo_suite: string | null;
  cod_hotel: string | null;
  des_hotel: string | null;
  posti_letto: Amount | null;
}

/** The contracts with the names of their operation, hotels and parties. Old contracts name no company: they belong to the current one. */
export interface VsgContrattiHlvRow {
  id_app: number | null;
  id_mrv: number | null;
  id_doc_erp: string | null;
  id_ute: number | null;
  id_ditta: number | null;
  cod_doc: string | null;
  nr_doc_web: string | null;
  nr_doc_erp: number | null;
  suff: string | null;
  dt_ord: number | null;
  id_ese_stag: string | null;
  ese_doc_erp: string | null;
  id_age: string | null;
  cod_div: string | null;
  cod_pag: string | null;
  dt_cons: number | null;
  note: string | null;
  stato: string | null;
  dt_conf: number | null;
  err_trasf_mrv: string | null;
  err_trasf_erp: string | null;
  id_dest: string | null;
  id_rif_sogg: string | null;
  rif_sogg: string | null;
  dt_cons_2: number | null;
  id_iva: string | null;
  p_sco1: Amount | null;
  p_sco2: Amount | null;
  p_sco3: Amount | null;
  email_sogg: string | null;
  st_eva: string | null;
  des_pag: string | null;
  dt_inizio_pag: number | null;
  tot_imp: Amount | null;
  tot_iva: Amount | null;
  id_mob_crea: number | null;
  id_mob_mod: number | null;
  whenlog: number | null;
  step: number | null;
  operazione: string | null;
  hotel: string | null;
  dt_nasc_intest: number | null;
  profes_intest: string | null;
  luogo_nasc_intest: string | null;
  prov_nasc_intest: string | null;
  indir_resid_intest: string | null;
  localit_resid_intest: string | null;
  CAP_resid_intest: string | null;
  prov_resid_intest: string | null;
  tipo_doc_id_intest: string | null;
  tipo_doc_id_sogfat: string | null;
  num_doc_id_intest: string | null;
  num_doc_id_sogfat: string | null;
  rilasc_doc_id_intest: string | null;
  rilasc_doc_id_sogfat: string | null;
  dt_ril_doc_id_intest: number | null;
  dt_ril_doc_id_sogfat: number | null;
  informativa1: string | null;
  informativa2: string | null;
  informativa3: string | null;
  taa_con_rid: string | null;
  risc_bonifico: string | null;
  luogo: string | null;
  iban: string | null;
  dban: string | null;
  swift: string | null;
  agenzia: string | null;
  indir_banca: string | null;
  patto_riacq: string | null;
  promo_SN: string | null;
  des_hotel: string | null;
  hotel_perm: string | null;
  des_hotel_perm: string | null;
  tipo_vendita: string | null;
  des_hotel_ord: string | null;
  des_operazione: string | null;
  tipo_doc: string | null;
  id_intest: string | null;
  tp_intest: string | null;
  id_sogfat: string | null;
  tp_sogfat: string | null;
  perm_mod_sn: string | null;
  intestatario: string | null;
  soggetto_fat: string | null;
}

declare module '#database/rows.ts' {
  interface Tables {
    contratti_hlv: ContrattiHlvRow;
    contratti_hlv_r: ContrattiHlvRRow;
    pagamenti_piano: PagamentiPianoRow;
    per_hlv_doc_contratti: PerHlvDocContrattiRow;
    per_hlv_holval: PerHlvHolvalRow;
    per_hlv_hotel: PerHlvHotelRow;
    per_hlv_matrice: PerHlvMatriceRow;
    per_hlv_moduli: PerHlvModuliRow;
    per_hlv_ope: PerHlvOpeRow;
    per_hlv_pag: PerHlvPagRow;
    per_hlv_pesi_molt: PerHlvPesiMoltRow;
    per_hlv_sepa: PerHlvSepaRow;
  }
}
