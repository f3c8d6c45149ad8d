import { big, rounded } from '#base/amount.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { erpTemplatesOf, paymentTermsOf, seasonsOf, vatCodesOf } from './configuration.ts';
import type { DocumentHeader } from './header.ts';
import { destinationOf } from './rules/destination.ts';
import { totalOf, vatIdOf } from './rules/document.ts';
import { paymentDiscounts } from './rules/payment.ts';
import { seasonFields } from './rules/seasons.ts';
import { NO_VAT, vatName } from './rules/vat.ts';

/** A document from the database or, without a local id, from the server. */
export type Stored = Omit<DocumentiRow, 'id_app'> & { readonly id_app: number | null };

const none = rounded(big(0));

/** What a header takes from the stored document, with the names and discounts that belong to its codes. All else are settings, and stays as long as it is open. */
export async function storedFields(document: Stored, { depositi, TPFIR, template }: Pick<DocumentHeader, 'depositi' | 'TPFIR' | 'template'>) {
  const { id_doc_erp, id_ese_stag, ese_doc_erp, id_dest, cod_pag, cod_dep } = document;
  const company = document.id_ditta!;
  const [seasons, codes, payments, erpTemplates] = await Promise.all([
    seasonsOf(company), vatCodesOf(company), paymentTermsOf(company, 'all'), erpTemplatesOf(company, document.cod_doc),
  ]);
  const warehouse = depositi.find(({ cod }) => cod === cod_dep?.trim()) ?? (depositi.length === 1 ? depositi[0] : undefined); // of a single one there is no choice
  const season = seasonFields(seasons.find(({ ide, idi }) => (id_ese_stag ? ide === id_ese_stag : idi === ese_doc_erp)));
  return {
    ...document, ...season, ...paymentDiscounts(payments, cod_pag),
    id_ditta: company, cod_doc: document.cod_doc ?? '', dt_ord: document.dt_ord!,
    isDocERP: Boolean(id_doc_erp), stato: id_doc_erp ? 'T' : document.stato ?? 'P',
    modificato_sn: document.modificato_sn === 'S' ? 'S' : 'N', tentato_invio: document.tentato_invio === 'S' ? 'S' : 'N', note: document.note === 'S' ? 'S' : 'N',
    id_ese_stag: id_ese_stag ?? season.id_ese_stag, cod_ese_stag: season.cod_ese_stag ?? ese_doc_erp,
    id_dest: id_dest || null, ...id_dest === '-1' && destinationOf(undefined), // an address without a consignee was typed in the office
    id_iva: vatIdOf(document) ?? NO_VAT, des_iva: vatName(codes, vatIdOf(document)),
    cod_dep: warehouse?.cod ?? cod_dep, des_dep: warehouse?.desc ?? null,
    TPFIR: document.tp_firma || TPFIR, template: id_doc_erp ? erpTemplates : template,
    tot_imp: document.tot_imp ?? none, tot_iva: document.tot_iva ?? none, tot_doc: totalOf(document),
    spe_tra: document.spe_tra ?? none, spe_inc: document.spe_inc ?? none, tot_spe: document.tot_spe ?? none,
  } satisfies Partial<DocumentHeader>;
}
