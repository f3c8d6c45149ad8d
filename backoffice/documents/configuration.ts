// What the demo companies have configured for documents: types, VAT codes, payment terms and seasons.
import type { DocumentType, PaymentTerms, Season, VatCode } from '../../src/documents/configuration.ts';
import { today } from '../days.ts';
import { foot, printTemplates } from './templates.ts';

/** The first two companies have the same codes, but not the same ids. */
export const vatId = (company: number, code: string): string => String(company * 100 + vat.findIndex(([known]) => known === code) + 1);

const vat = [
  ['22', '0', '22', 'IVA 22%'], ['10', '0', '10', 'IVA 10%'], ['4', '0', '4', 'IVA 4%'], ['E15', '2', '0', 'Esente art. 15'],
  ['22I', '1', '22', 'IVA 22% inclusa'], ['10I', '1', '10', 'IVA 10% inclusa'],
] as const;

const vatCodes = (company: number): object[] =>
  vat.map(([cdi, tpi, pal, name]) => ({ idi: vatId(company, cdi), cdi, tpi, pal, dbi: name, dei: name }) satisfies Record<keyof VatCode, string>);

export const payments = [['RB30', 'RiBa 30 gg'], ['RB60', 'RiBa 60 gg'], ['BB30', 'Bonifico 30 gg'], ['CONT', 'Contanti']] as const;

/** Who pays in cash gets a discount. Agents can't choose 60 days. */
const paymentTerms: (PaymentTerms & { readonly abi: string })[] =
  payments.map(([cdp, ddp]) => ({ cdp, ddp, abi: cdp === 'RB60' ? 'N' : 'S', psm: cdp === 'CONT' ? '2;;' : '' }));

const year = new Date().getFullYear();
const day = (year: number, month: number, date: number): number => new Date(year, month - 1, date).getTime();

/** The codes of the financial year in which the server was started, and of a season for clothes, which can't be the name of a folder. */
export const seasonCodes = [String(year), '2024/25'] as const;

const financialYear = (company: number, year: number): Season =>
  ({ ide: `${company}${year}`, idi: String(year), cdi: `Anno ${year}`, tpi: 'E', sn: 'S', dini: day(year, 1, 1), dfine: day(year, 12, 31) });

/** The financial years since the server was started, the season for clothes and, in the second company, a sale that ends today. */
export const seasons = (company: number): Season[] => [
  ...Array.from({ length: new Date().getFullYear() - year + 1 }, (_, i) => financialYear(company, year + i)),
  {
    ide: `${company}2`, idi: seasonCodes[1], cdi: 'Continuativo', tpi: 'S', sn: 'S',
    dini: day(2024, 9, 1), dfine: day(year + 1, 12, 31), dic: day(year, 1, 1), dfc: day(year + 1, 12, 31),
  },
  ...company === 2 ? [{ ide: '23', idi: 'SALDI', cdi: 'Saldi', tpi: 'S', sn: 'S', dini: day(2024, 7, 1), dfine: today(), dic: day(2024, 7, 1), dfc: today() } as const] : [],
];

const warehouses = [{ cod: '01', desc: 'Sede' }, { cod: '02', desc: 'Deposito' }];

const common = {
  tp_vis: 'U', intesta_cli: 'S', intesta_for: 'N', cfg_doc_sog: '', tp_num: 'E', prv: 'S', gumis: '1', treconf: 'ART', tp_art_conf: 'V', przum: '1', tp_d_listino: '',
  cod_dep: '01', des_dep: 'Sede', cod_dep_abil: warehouses, dtpin: 'ABC', dtclc: 0, dtnow: 'S', vicos: 'N', cdest: 'N', viprz: 'S', geres: 'N', gesco: 0, gearo: '', ahupv: 'N',
  zeroiva: '', treiva: '', treciva: '', notei: '', tpfir: 'L', nfire: '', appdf: 'X',
  ...printTemplates,
  tmpl: [{ idtpl: 1, descr: 'Conferma' }], sn_cfg_stampa: 'S', numpr: 'N', ls_stati_doc: [],
} as const satisfies Partial<DocumentType>;

export const types: DocumentType[] = [
  { ...common, cod: 'ORD', des: 'Ordine', cod_num: 'ORD', gumis: '12C' }, // with packagings and two units
  { ...common, cod: 'ABB', des: 'Ordine abbigliamento', cod_num: 'ABB', tp_num: 'S', vicos: 'S' }, // for a season
  { ...common, cod: 'OC', des: 'Ordine a consegne', cod_num: 'OC', tp_d_listino: 'C', dtclc: 10 }, // delivered in periods of ten days
  { ...common, cod: 'VEN', des: 'Vendita firmata', cod_num: 'VEN', prv: 'N', tpfir: 'C', piedeD: foot('($firma$)') }, // never provisional, and signed on the device
  { ...common, cod: 'CV', des: 'Contratto di vendita', cod_num: 'CV', tpfir: 'C', nfire: '012', appdf: '' }, // printed by the server, with three signatures
  { ...common, cod: 'PRE', des: 'Preventivo', cod_num: 'PRE', appdf: '' }, // printed by the server, and signed in another app
  { ...common, cod: 'FT', des: 'Fattura', cod_num: 'FT', tp_vis: 'N' }, // written in the ERP only
  { ...common, cod: 'RES', des: 'Ordine con resi', cod_num: 'RES', gumis: '12', geres: 'S', gesco: 1, ahupv: 'S' }, // has six discounts, and the prices of the last sale
  { ...common, cod: 'NET', des: 'Ordine a prezzi netti', cod_num: 'NET', geres: 'L', gesco: 2 }, // also takes back what it has not sold
  { ...common, cod: 'OFF', des: 'Ordine da offerta', cod_num: 'OFF', gesco: 3 }, // without the customer's discounts
  { ...common, cod: 'DIS', des: 'Ordine dal disponibile', cod_num: 'DIS', gearo: 'S' }, // no more than there is or will arrive
];

/** The types that only one company has. */
const ownTypes: Readonly<Record<string, number>> = { RES: 1, NET: 2, OFF: 2, DIS: 2 };

/** The types of attachments that documents can have. */
export const attachmentTypes = [
  { id_tipo: 3, desc: 'Foto', dimmax: 5000, esten: 'jpg,pdf', filtro: '', sn_obbligatorio: 'N', ottimizza_img: 'S' },
  { id_tipo: 4, desc: 'Capitolati', dimmax: '', esten: 'pdf, docx, xlsx', filtro: 'ORD,OC', sn_obbligatorio: 'N', ottimizza_img: 'N' },
  { id_tipo: 5, desc: 'Contratti firmati', dimmax: '', esten: 'pdf', filtro: 'CV', sn_obbligatorio: 'N', ottimizza_img: 'N' },
];

/** The lists that are part of a company's record. Each is sent as JSON text. */
export const documentLists = (company: number) => ({
  cdd: JSON.stringify(types.filter(({ cod }) => (ownTypes[cod] ?? company) === company)),
  iva: JSON.stringify(vatCodes(company)),
  cdpall: JSON.stringify(paymentTerms),
  cdpabi: JSON.stringify(paymentTerms.filter(({ abi }) => abi === 'S')),
  tplmailerp: JSON.stringify([{ idtpl: 9, descr: 'Copia ordine' }]),
});
