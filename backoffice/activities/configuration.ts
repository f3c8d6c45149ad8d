// What activities can be: their types, causes and outcomes, and what each type requires.
import { tagged } from './tags.ts';

export const types = [
  { cod_tp: 'S', des_tp: 'Interna' }, { cod_tp: 'E', des_tp: 'Intervento' }, { cod_tp: 'T', des_tp: 'Telefonata' }, { cod_tp: 'C', des_tp: 'Commessa' },
];

const option = (id_cfg_tab: number, des_cfg: string, figli: readonly object[] = []) => ({ id_cfg_tab, des_cfg, figli });

export const subtypes = {
  ATCLE: [option(1, 'Guasto'), option(2, 'Manutenzione', [option(21, 'Semestrale'), option(22, 'Straordinaria')])],
  ATCLS: [option(3, 'Magazzino'), option(4, 'Ufficio')],
};

export const headerCauses = [
  { id_tab: 1, cod_t: 'CH', des_t: 'Chiamata urgente', sn_pra_bol: 'N' }, { id_tab: 2, cod_t: 'PR', des_t: 'Su pratica', sn_pra_bol: 'S' },
];

/** The causes of rows. `tp_r` is "LA" for work, "VI" for travel, and "KM" for travel whose kilometres are required. Tags start rows with the last one. */
export const rowCauses = [
  { id_cau_r: 1, cod_r: 'LAV', des_r: 'Lavoro ordinario', tp_r: 'LA', tp_att: ['S', 'E', 'T', 'C', 'D'] },
  { id_cau_r: 2, cod_r: 'VIA', des_r: 'Viaggio', tp_r: 'KM', tp_att: 'EC' },
  { id_cau_r: 3, cod_r: 'ATT', des_r: 'Viaggio senza km', tp_r: 'VI', tp_att: 'ED' },
  { id_cau_r: 4, cod_r: 'MAG', des_r: 'Ritiro materiale in magazzino', tp_r: 'LA', tp_att: 'SE' },
  { id_cau_r: 5, cod_r: 'IMP', des_r: 'Lavoro su impianto', tp_r: 'LA', tp_att: 'EC', tag_ris_r: 'S', tag_imp_r: 'S' },
].map((cause) => ({ tag_ris_r: 'N', tag_imp_r: 'N', ...cause }));

export const allowances = [{ cod_inde: 'TI', des_inde: 'Trasferta Italia' }, { cod_inde: 'TE', des_inde: 'Trasferta estero' }];
export const outcomes = [option(51, 'Concluso'), option(52, 'Da riprendere')];

export const configuration = {
  tipo: types, ...subtypes, obb: { ATSTP: '1', ATESI: 'N', ATCAE: 'N', DBPNO: '' },
  attributi: { E: { ATIDN: { sn_obb: 'N' }, ATPAG: { sn_obb: 'N' } } },
  cau_t: headerCauses, cau_rigo: rowCauses, inde: allowances, esiti: outcomes, ris: tagged,
  sog_int: { tipo: 'S', id_sogg: '101', cod_sogg: '000101', rag_soc_1: 'Demo Srl', rag_soc_2: '' },
  COSOI: 'N', GEATT: 'S', ATATT: 'S', FASVI: 'LAV1', KYGEO: '',
};
