import type { Area } from '../call.ts';

const vat = [['22', 22], ['10', 10], ['4', 4], ['E15', 0]] as const;
export const payments = [['RB30', 'RiBa 30 gg'], ['RB60', 'RiBa 60 gg'], ['BB30', 'Bonifico 30 gg'], ['CONT', 'Contanti']] as const;
const paymentList = JSON.stringify(payments.map(([cdp, ddp]) => ({ idd: 1, cdp, ddp, dtd: '', det: '', del: '', abi: 'S', psm: '' })));

const rights = Object.fromEntries(['docpr', 'docsc', 'docst', 'pagam', 'modiva', 'lprom', 'alledoc', 'upvrg'].map((name) => [name, 'S']));
const common = { ...rights, pecsc: 'CONT' };

export const documents: Area = {
  companies: [{
    ...common, modules: ['_DOCU'],
    cdd: '[]',
    iva: JSON.stringify(vat.map(([cdi, pal]) => ({ idd: 1, cdd: '001', idi: cdi, cdi, tpi: 0, pal, dbi: `IVA ${pal}%`, dei: '' }))),
    cdpall: paymentList, cdpabi: paymentList, tplmailerp: '[{"idtpl":1,"descr":"Ordine"}]',
  }, common],
};
