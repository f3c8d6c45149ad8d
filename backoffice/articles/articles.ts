import type { Area } from '../call.ts';
import { catalogueCalls } from './catalogues.ts';
import { articleClasses, classes } from './classes.ts';
import { codes } from './codes.ts';
import { discountCalls } from './discounts.ts';
import { pictureCalls } from './pictures.ts';
import { priceCalls } from './prices.ts';
import { articleRecords } from './records.ts';
import { stock, stockSettings } from './stock.ts';
import { units } from './units.ts';

const pictures = { imart: 'S', imcol: 'S' };
const classCodes = articleClasses.map(({ cclsart }) => cclsart).join();

export const articles: Area = {
  calls: [articleRecords, catalogueCalls, classes, codes, discountCalls, pictureCalls, priceCalls, stock, units],
  companies: [{
    ...pictures, azcol: 'S', mrico: 'AVC', ...stockSettings[0], modules: ['_CATA'],
    clsart_erp: classCodes, clsart_all: classCodes, clsart: articleClasses,
    cfgbcode: [{ s_cfg_bcode: 1, s_cfg_gen: 1, n_priorita: 1, lungh: 13, alter_in: 1, alter_fi: 13 }],
    cascm_pro: 'S',
    cascm: [{ cod_ditta: '001', cat_cli: 'A', cat_art: 'B', scm_1: 5, scm_2: 0, scm_3: 0, data_ini: null, data_fin: null, id_listino_base: null }],
    imgcust: [{ area: 'CATAL', imglist: [{ path: 'img/primavera.png' }, { path: 'img/autunno.png' }] }],
  }, {
    ...pictures, imart: 'N', imonl: 'S', ...stockSettings[1], modules: ['_CATA'], altco: 'S', bcode: 'S', inbcr: 'S',
    cfgbcode: [{ s_cfg_bcode: 2, s_cfg_gen: 1, n_priorita: 1, lungh: 13, alter_in: 1, alter_fi: 13 }],
  }],
};
