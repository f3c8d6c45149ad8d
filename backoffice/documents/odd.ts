// Documents as companies have them after twenty years.
import type { Amount } from '../../src/base/amount.ts';
import type { DocumentRecord } from '../../src/documents/storage/record.ts';
import { vatId } from './configuration.ts';

/** A record as the server sends it, with amounts that are plain numbers. Here all prices are whole euros, so that sums are exact. */
export type Plain<T> = T extends Amount ? number : T extends object ? { [Member in keyof T]: Plain<T[Member]> } : T;

type Odd = readonly Plain<Partial<DocumentRecord>>[];

const first: Odd = [
  { id_sogg: '101', nr_doc_web: 1 }, // written on another device, where the first order had the same number
  {
    id_sogg: '101', cod_doc: 'OC', // sold by the litre, with rows that are no articles
    righe: [
      { id_rigo_erp: 1, id_articolo: '1004', cod_art: 'SM1', cod_um: 'KG', qta: 13, cod_um2: 'LT', qta2: 10, unitario: 9, tp_prezzo: 'S', id_iva: vatId(1, '22') },
      { id_rigo_erp: 2, tipo_r: 'D', des_artsos: 'Come da accordi con il magazzino' },
      { id_rigo_erp: 3, tipo_r: 'M', des_artsos: 'Bancale a rendere', cod_um: 'PZ', qta: 1 },
      { id_rigo_erp: 4, tipo_r: 'F', des_artsos: 'Imballo', unitario: 5 },
    ],
  },
  { id_sogg: '101', righe: ['1001', '1008'].map((id_articolo, i) => ({ id_rigo_mrv: i + 1, id_articolo, cod_um: 'PZ', qta: 2, unitario: 10, id_iva: '199' })) }, // with a VAT code that is gone
];

const second: Odd = [
  { id_sogg: '101', cod_dep: undefined },
  { id_sogg: undefined, id_prosp: 1_000_071 }, // a prospect in the ERP
  { id_sogg: '101', dest_rs1: 'Cantiere', dest_ind: 'Via del Porto 3', dest_loc: 'Genova' }, // an address that is none of the consignees
];

/** The odd documents of a company. Every second one comes from the ERP. */
export const odd = (company: number): Odd => [first, second][company - 1] ?? [];
