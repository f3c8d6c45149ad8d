// What the third demo company allows for contracts.
import { perDevice, type Caller } from '../call.ts';
import { suiteClasses } from './catalogue.ts';
import { reportedNumbers } from './send.ts';

const sale = {
  id_matr: 1, pro: 'H1', tpc: 'V', dcon: 'Vendita', cop: 'VEN', ppr: 'N', rsn: 'RN', liv: 'L1', lip: null, sve: 10, pao: 2, avsn: 'S', spsn: 'S', del: null as number | null,
  opr: 'S', mpr: 'N', tpa: 'ST', ccon: 'CV1', cdi: 'INF', cap: null as string | null, cpr: 'PRQ', cod_doc_privacy: 'PRI', cod_ord_bon: 'BON' as string | null,
  cod_sepa_alb: 'SDA' as string | null, cod_sepa_immob: 'SDI' as string | null, sco_max_cant: 5, delta_min_promo: 5000, prom_commer: 'PRO',
};
const mandate = { ...sale, id_matr: 3, pro: 'H2', dcon: 'Mandato', cop: 'RIV', liv: 'QR', ccon: 'MR2', cod_ord_bon: null, cod_sepa_alb: null, cod_sepa_immob: null };
const matrix = [
  sale,
  { ...sale, id_matr: 2, dcon: 'Permuta', cop: 'PER', ppr: 'H2', del: 0.5, cap: 'ALL', ccon: 'CP1' },
  mandate,
  { ...mandate, id_matr: 4, pro: 'H1', cop: 'RIR', rsn: 'RR' },
];

const payments = [['R3', 3, 3, '3 rate'], ['CONT', 5, 0, 'Contanti']] as const;

const forms = {
  CV1: 'Contratto', CP1: 'Contratto con permuta', MR2: 'Mandato', INF: 'Informativa', ALL: 'Allegato permuta', PRQ: 'Patto di riacquisto',
  PRI: 'Privacy D.Lgs. 196/2003', BON: 'Ordine di bonifico', SDA: 'SEPA tariffa alberghiera', SDI: 'SEPA immobile', PRO: 'Promozione',
};

const sepa = { cod_prod: 'H1', tip_cont: 'V', cod_sdd_1: 'IT', cod_sdd_2: '01', cod_sdd_3: 'H1' };

/** The codes that unlock a contract. Nearly all are the same, so that they are easy to try. */
const codes = Array.from({ length: 21 }, (_, row) => Array.from({ length: 10 }, (_, column) => [['ALFA01', 'BETA02'], ['GAMMA3']][row]?.[column] ?? 'DEMO01'));

export const configuration = {
  modules: ['_COHV'],
  clsart_erp: suiteClasses.join(), clsart_all: suiteClasses.join(), clsart: suiteClasses.map((cclsart) => ({ cclsart, tiposart: 'V', desart: cclsart })),
  fpt: 'hlv/holval.json', apt: 'hlv/ana_rid.json', campagne: 'hlv/campagne.json', utefi: 'AGE_A7_Anna Rossi', canthv: 'MI_Milano', conaz: '1:104_2:105',
  nrcont: [{ ies: '2025', cod: 'CV1', val: 3 }],
  hotel: [{ cod: 'H1', desc: 'Alfa' }, { cod: 'H2', desc: 'Beta' }],
  ope_hlv: [
    { id_ope: 1, ope: 'VEN', desc: 'Vendita', tven: 'C', tdoc: 'VN' },
    { id_ope: 2, ope: 'PER', desc: 'Vendita con permuta', tven: 'C', tdoc: 'VN' },
    { id_ope: 3, ope: 'RIV', desc: 'Rivendita', tven: 'M', tdoc: 'RN' },
    { id_ope: 4, ope: 'RIR', desc: 'Rivendita rogitata', tven: 'M', tdoc: 'RR' }, // for the other hotel
  ],
  matr_hlv: matrix,
  con_hlv: ['H1', 'H2'].map((cpr, i) => ({ id_doc: i + 1, cpr, cvn: 'CVN', drn: 'CRN', drr: 'CRR' })),
  pag_hlv: payments.map(([cpag, scli, ttm, dpag], i) => ({ id_pag: i + 1, idd: 3, cpag, ppa: i + 1, scli, ttm, dpag })),
  sepa: [{ ...sepa, cod_mod: 'SDA', cod_sdd_4: 'A' }, { ...sepa, cod_mod: 'SDI', cod_sdd_4: 'I' }],
  mod_hlv: Object.entries(forms).map(([cmod, desc], i) => ({ id_mod: i + 1, cmod, desc, nome: `${cmod}.pdf`, link: `hlv/${cmod}.pdf` })),
  codici: codes,
};

const synchronised = perDevice(() => ({ times: 0 }));

/** The configuration as it is sent with each synchronisation of the contracts. From a device's second one on the switches can change it. */
export function configurationFor({ uuid, size, isOn }: Caller): object {
  const isLater = synchronised(uuid).times++ > 0;
  const folder = `hlv/${size === 'large' ? 'large/' : ''}`;
  const fpt = `${folder}${isLater && isOn('incremental') ? 'changes' : isLater && isOn('smaller') ? 'smaller' : 'holval'}.json`;
  const numbers = reportedNumbers(uuid);
  const nrcont = numbers.length > 0 ? { nrcont: numbers } : {};
  if (!isLater || !isOn('stricter')) return { fpt, ...nrcont };
  return { fpt, ...nrcont, pag_hlv: configuration.pag_hlv.filter(({ cpag }) => cpag !== 'R3'), matr_hlv: matrix.map((row) => ({ ...row, sve: 5, sco_max_cant: 2 })) };
}
