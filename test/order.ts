import { everybody, type Buyer } from '#articles/buyer.ts';
import { orderOf, type DocumentHeader, type Order } from '#documents/header.ts';
import { amount } from './amount.ts';

const none = amount(0);

/** An order of company 1 for the customer 7, without anything that a company or a type of documents can want. */
const plain: DocumentHeader = {
  nuovoDoc: false, id_app: 5, id_mrv: null, modificato_sn: 'S', tentato_invio: 'N', stato: 'P', cod_stato: null,
  id_ditta: 1, buyer: { ...everybody, customer: '7', name: 'Rossi' }, id_sogg: '7', id_prosp: null, id_dest: null, dest_rs1: null, dest_rs2: null, dest_ind: null, dest_loc: null,
  rif_sogg: null, id_rif_sogg: null, codSoggetto: '000007', ragSoggetto: 'Rossi', lista_email: [],
  cod_doc: 'OC', des_doc: 'Order', nr_doc_web: 1, nr_doc_erp: null, suff: null, tp_num: 'E', cod_num: 'OC', id_ese_stag: '1', cod_ese_stag: '2026', des_ese_stag: '2026',
  dt_ord: Date.now(), dt_cons: null, dt_inizio_pag: null,
  cod_pag: null, des_pag: null, id_iva: null, des_iva: '', cod_div: '', cod_dep: null, des_dep: null, depositi: [], listDoc: null, cat_sog: [], esist: '', desCampCont: '',
  pag_sco1: none, pag_sco2: none, pag_sco3: none, p_sco1: '', p_sco2: '', p_sco3: '', r_sco1: '', r_sco2: '', r_sco3: '',
  tot_imp: none, tot_iva: none, tot_doc: none, spe_tra: none, spe_inc: none, tot_spe: none,
  CKCON: 'N', CKINS: 'N', GGBLO: '', esposizione: none, scaduto: none, scadDtSync: 0, giorniAlBlocco: 0,
  id_pratica_t: null, note: 'N', id_tipo_all: null, stato_all: null, aree_all: [], template: [], ambiente: '',
  GUMIS: '1', TRECONF: '', tp_art_conf: '', tp_d_listino: '', dataKiller: null, DTCLC: null, DTPIN: '', CDEST: '', NOTEI: '', DTNOW: '', GERES: '', GESCO: 0, LPROM: null, GEARO: '',
  VICOS: '', VIPRZ: 'S', TREIVA: '', TRECIVA: '', AHUPV: '', TPFIR: '', NFIRE: '', decadi_attive: false, appdf: '',
  sn_cfg_stampa: 'N', FCDOC: 'OC', DTCON: 'N', ACPZ0: '',
};

export const headerWith = (changes: Partial<DocumentHeader> = {}, buyer: Partial<Buyer> = {}): DocumentHeader =>
  ({ ...plain, ...changes, buyer: { ...plain.buyer, ...changes.buyer, ...buyer } });

/** An open order: `orderWith({ dt_ord: day(4) }, { list: '1' })`. */
export const orderWith = (changes?: Partial<DocumentHeader>, buyer?: Partial<Buyer>): Order => orderOf(headerWith(changes, buyer));
