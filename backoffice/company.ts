// The demo companies, made from a seed number: the same at every start, and each record on its own, so that a block of them costs only itself.
const SEED = 1871;

/** How much there is of everything. */
export const sizes = { small: { customers: 600 }, large: { customers: 50_000 } };
export type Size = (typeof sizes)[keyof typeof sizes];

/** Values that look random: `new Random('customer', 7)` gives the same ones every time. */
export class Random {
  private state: number;

  constructor(...key: readonly (string | number)[]) {
    this.state = Buffer.from(key.join('/')).reduce((hash, byte) => Math.imul(hash ^ byte, 16777619), SEED);
  }

  /** A whole number from 0 up to, but not including, `end`. */
  below(end: number): number {
    this.state = (this.state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.state ^ (this.state >>> 15), 1 | this.state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return Math.floor(((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32 * end);
  }

  of<T>(values: readonly T[]): T {
    return values[this.below(values.length)]!;
  }
}

const countryNames = new Intl.DisplayNames('it', { type: 'region' });
const nazioni = ['IT', 'AT', 'BE', 'CH', 'DE', 'ES', 'FR', 'GB', 'NL', 'PT', 'SI'].map((iso) => ({ iso, des: countryNames.of(iso) }));

/** Provinces by region. */
const regions = [
  'MI Milano, BG Bergamo, BS Brescia, CO Como, MB Monza e Brianza, VA Varese',
  'TO Torino, CN Cuneo, NO Novara',
  'VE Venezia, PD Padova, TV Treviso, VI Vicenza, VR Verona',
  'BO Bologna, MO Modena, PR Parma, RN Rimini',
  'FI Firenze, PI Pisa, SI Siena',
  'RM Roma, LT Latina',
  'NA Napoli, SA Salerno',
  'BA Bari, LE Lecce',
  'PA Palermo, CT Catania',
];
const prov = regions.flatMap((provinces, region) => provinces.split(', ').map((province) => {
  const [code, ...name] = province.split(' ');
  return { sigla: `IT${code}`, des: name.join(' '), sig_stato: 'IT', sig_prov: code, id_reg: region + 1 };
}));

const rights = ['docpr', 'docsc', 'docst', 'pagam', 'modiva', 'lprom', 'apnpr', 'apepr', 'dispo', 'ammqu', 'qvcom', 'qcona', 'prosp', 'prpge'];
const options = ['clssw', 'ginca', 'alledoc', 'upvrg', 'imart', 'imcol'];

const vat = [['22', 22], ['10', 10], ['4', 4], ['E15', 0]] as const;
export const payments = [['RB30', 'RiBa 30 gg'], ['RB60', 'RiBa 60 gg'], ['BB30', 'Bonifico 30 gg'], ['CONT', 'Contanti']] as const;
const paymentList = JSON.stringify(payments.map(([cdp, ddp]) => ({ idd: 1, cdp, ddp, dtd: '', det: '', del: '', abi: 'S', psm: '' })));

/** By what customers are classified: a list of values, or a text, number, date or code of their own. */
export const subjectClasses = [
  { cclssog: 'S1', tipossog: 'V', dessog: 'Zona' }, { cclssog: 'S2', tipossog: 'T', dessog: 'Settore' }, { cclssog: 'S3', tipossog: 'N', dessog: 'Addetti' },
  { cclssog: 'S4', tipossog: 'D', dessog: 'Cliente dal' }, { cclssog: 'S5', tipossog: 'C', dessog: 'Referente interno' },
] as const;
const classCodes = subjectClasses.map(({ cclssog }) => cclssog).join();

/** What both companies have. */
const common = {
  ambiente: 'ERP', inst: '', lan: 'IT', errmsg: null, appver: '260', versionMrv: '37700', versione_svn: '29695',
  nomeUtente: 'Anna', cognomeUtente: 'Rossi', id_utente: '7',
  naz: { nazioni }, prov: { prov },
  ...Object.fromEntries([...rights, ...options].map((name) => [name, 'S'])), mecfa: 'CF', pecsc: 'CONT',
};

const demo = {
  ...common, idaz: 1, codDittaErp: '001', decrizione: 'Demo Srl', azdef: 'S',
  apatt: '_RUBR|_CATA|_DOCU|_SURF|_PRCR|_CONS|_PLAN|_QUES|_RISO|_GIRI|_DOCZ|_CAAL|_APPC|_GRAF',
  naz_azi: 'IT', prov_azi: 'MI', ind_azi: 'Via dei Mestieri 12', loc_azi: 'Milano', cap_azi: '20121',
  tel_azi: '02 5550100', email_azi: 'info@demo.example', p_iva_azi: '01234567897',
  cdd: '[]',
  iva: JSON.stringify(vat.map(([cdi, pal]) => ({ idd: 1, cdd: '001', idi: cdi, cdi, tpi: 0, pal, dbi: `IVA ${pal}%`, dei: '' }))),
  cdpall: paymentList, cdpabi: paymentList, tplmailerp: '[{"idtpl":1,"descr":"Ordine"}]',
  clsart_erp: 'C1', clsart_all: 'C1', clsart: [{ cclsart: 'C1', tiposart: 'V', desart: 'Linea' }],
  clssog_erp: classCodes, clssog_all: classCodes, clssog: subjectClasses,
  cfgbcode: [{ s_cfg_bcode: 1, s_cfg_gen: 1, n_priorita: 1, lungh: 13, alter_in: 1, alter_fi: 13 }],
  cascm_pro: 'N',
  cascm: [{ cod_ditta: '001', cat_cli: 'A', cat_art: 'B', scm_1: 5, scm_2: 0, scm_3: 0, data_ini: null, data_fin: null, id_listino_base: null }],
  imgcust: [{ area: 'CATAL', imglist: [{ path: 'img/primavera.png' }, { path: 'img/autunno.png' }] }],
  precompilate: [], tipi_pra: ['A'],
  coll_relaz: [{ id_pra_coll_relaz: 1, descriz_verso_1: 'genera', descriz_verso_2: 'generata da' }],
};

/** The configuration record of each company. */
export const companies = [
  demo,
  { ...common, idaz: 2, codDittaErp: '002', decrizione: 'Demo Servizi Srl', azdef: 'N', apatt: '_RUBR|_ACCO' },
];
