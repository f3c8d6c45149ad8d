// Values that follow from the fields of a document and its rows. Any field may be missing: the server leaves out what is empty.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';

/** The total of a document, VAT included. */
export const totalOf = ({ tot_imp = null, tot_iva = null }: Partial<Pick<DocumentiRow, 'tot_imp' | 'tot_iva'>>): Amount =>
  rounded(big(tot_imp).plus(big(tot_iva)));

/** Whether the ERP has a document. It is never sent again then. */
export const isInErp = ({ id_doc_erp }: Pick<DocumentiRow, 'id_doc_erp'>): boolean => Boolean(id_doc_erp?.trim());

/** Whether the server has refused a document for good. It can neither be changed nor sent then. */
export const isRefusedForGood = ({ err_trasf_mrv }: { readonly err_trasf_mrv?: string | null }): boolean => err_trasf_mrv === 'R';

/** The kind of a row. A row without one is an article. */
export const kindOf = ({ tipo_r }: Partial<Pick<DocumentiRRow, 'tipo_r'>>): string => tipo_r || 'A';

/** The id of the row's VAT code; 0 and an empty text stand for none. */
export const vatIdOf = ({ id_iva }: { id_iva?: string | number | null }): string | null => {
  const id = String(id_iva ?? '').trim();
  return id === '0' ? null : id || null;
};
