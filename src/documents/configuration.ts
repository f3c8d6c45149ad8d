// What the back office has configured for the documents of a company.
import { big, rounded } from '#base/amount.ts';
import { asAmount, asCode, asFlag, asId, asNumber, asText, listOf, needed, orElse, recordOf, unlessZero, type Read, type Reader } from '#base/reading.ts';
import { readList } from '#core/configuration/files.ts';

/** What the user sees of an entry. It is empty if the back office has not named it. */
const asName = orElse(asText, '');

const warehouse = recordOf({ cod: needed(asCode), desc: asName });
export type Warehouse = Read<typeof warehouse>;

const mailTemplate = recordOf({ idtpl: needed(asNumber), descr: asName });
export type MailTemplate = Read<typeof mailTemplate>;
const mailTemplates = listOf(mailTemplate, 'idtpl');

const codes = listOf(asCode);

/** A type of documents with its settings. An older server leaves some of them out. */
const documentType = recordOf({
  cod: needed(asCode),
  des: asName,
  /** "U" if it can be used on the device. */
  tp_vis: asCode,
  /** Whether it can be for a customer, and for a supplier. */
  intesta_cli: asFlag,
  intesta_for: asFlag,
  /** The kinds of subjects that it can be for, as a list or in a text. Without any it is for all. */
  cfg_doc_sog: ((sent, odd) => (Array.isArray(sent) ? codes(sent, odd) : asText(sent, odd))) satisfies Reader<string | readonly string[]>,
  /** The type of the seasons that it can be in. */
  tp_num: asCode,
  /** The code of its numbers. Types with the same code share them. */
  cod_num: asCode,
  /** "N" if its documents are never provisional. */
  prv: asFlag,
  gumis: asCode,
  treconf: asCode,
  tp_art_conf: asCode,
  /** "2" if its prices are per second unit. */
  przum: asCode,
  tp_d_listino: asCode,
  id_list_doc: asId,
  lprom: asId,
  /** "@SOG": the customer's warehouse. */
  cod_dep: asCode,
  des_dep: asText,
  cod_dep_abil: listOf(warehouse, 'cod'),
  /** The VAT code of its documents. "@SOG" and "@SOGFAT": the customer's. */
  zeroiva: asCode,
  treiva: asCode,
  treciva: asCode,
  dtpin: asCode,
  dtclc: asNumber,
  dtnow: asCode,
  dt_kill: asNumber,
  vicos: asCode,
  viprz: asFlag,
  cdest: asCode,
  geres: asCode,
  gesco: asNumber,
  gearo: asCode,
  ahupv: asCode,
  notei: asText,
  /** How it is signed. "C": the signatures are placed into the print. */
  tpfir: asCode,
  nfire: asCode,
  /** There if the device prints it, with these templates. Otherwise the back office does. */
  appdf: asCode,
  testaD: asText,
  corpoD: asText,
  piedeD: asText,
  sn_cfg_stampa: asFlag,
  /** The templates for mails with documents of the app, and with those of the ERP if the company has none for them. */
  tmpl: mailTemplates,
  tmplerp: mailTemplates,
  /** How documents from work on cases are numbered. "M" and "L": the user may type the number, unless `numpr` is "S". */
  tp_numer: asCode,
  numpr: asCode,
  /** Their states, and the usual one. */
  ls_stati_doc: listOf(recordOf({ cod: needed(asCode), val: asName }), 'cod'),
  stato_def: asCode,
});
export type DocumentType = Read<typeof documentType>;

/** A season or financial year. Documents are numbered in it. Times are milliseconds; a text with the same date counts more, and 0 stands for none. */
const season = recordOf({
  ide: needed(asCode),
  idi: needed(asCode),
  cdi: asName,
  tpi: asCode,
  /** Whether it is in use. */
  sn: asFlag,
  /** When documents can be written in it. */
  dini: unlessZero,
  dfine: unlessZero,
  dini_str: asText,
  dfine_str: asText,
  /** When their goods are delivered. */
  dic: unlessZero,
  dfc: unlessZero,
  dic_str: asText,
  dfc_str: asText,
  /** "S" if the server no longer lists it. Its documents and the folders of their files are still named after it. */
  gone: asFlag,
});
export type Season = Read<typeof season>;

/** A rate of 0 may be missing. Without a rate that can be read, a VAT code is unknown: it would charge nothing. */
const asRate = orElse(asAmount, rounded(big(0)));

const vatCode = recordOf({
  idi: needed(asCode),
  cdi: asCode,
  /** "0": VAT is added to the price. "1": the price includes it. Any other: there is none. */
  tpi: asCode,
  /** The rate in percent. */
  pal: asRate,
  dbi: asName,
  dei: asName,
});
export type VatCode = Read<typeof vatCode>;

const paymentTerms = recordOf({
  cdp: needed(asCode),
  ddp: asName,
  /** Up to three discounts in percent: "2;;". */
  psm: asText,
});
export type PaymentTerms = Read<typeof paymentTerms>;

export const typesOf = (company: number): Promise<readonly DocumentType[]> => readList(company, 'cdd', documentType);
export const seasonsOf = (company: number): Promise<readonly Season[]> => readList(company, 'vsgese', season);
export const vatCodesOf = (company: number): Promise<readonly VatCode[]> => readList(company, 'iva', vatCode);
/** All payment terms, or those that agents may choose. */
export const paymentTermsOf = (company: number, which: 'all' | 'enabled'): Promise<readonly PaymentTerms[]> => readList(company, which === 'all' ? 'cdpall' : 'cdpabi', paymentTerms);
/** The mail templates for documents of the ERP: those of the company or, without any, those of the document's type. */
export async function erpTemplatesOf(company: number, type: string | null): Promise<readonly MailTemplate[]> {
  const templates = await readList(company, 'tplmailerp', mailTemplate);
  return templates.length > 0 ? templates : (await typesOf(company)).find(({ cod }) => cod === type)?.tmplerp ?? [];
}
