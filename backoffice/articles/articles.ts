import type { Area } from '../call.ts';
import { articleRecords } from './records.ts';
import { stock, stockSettings } from './stock.ts';

const pictures = { imart: 'S', imcol: 'S' };

export const articles: Area = {
  calls: [articleRecords, stock],
  companies: [{
    ...pictures, ...stockSettings[0], modules: ['_CATA'],
    clsart_erp: 'C1', clsart_all: 'C1', clsart: [{ cclsart: 'C1', tiposart: 'V', desart: 'Linea' }],
    cfgbcode: [{ s_cfg_bcode: 1, s_cfg_gen: 1, n_priorita: 1, lungh: 13, alter_in: 1, alter_fi: 13 }],
    cascm_pro: 'N',
    cascm: [{ cod_ditta: '001', cat_cli: 'A', cat_art: 'B', scm_1: 5, scm_2: 0, scm_3: 0, data_ini: null, data_fin: null, id_listino_base: null }],
    imgcust: [{ area: 'CATAL', imglist: [{ path: 'img/primavera.png' }, { path: 'img/autunno.png' }] }],
  }, { ...pictures, ...stockSettings[1] }],
};
