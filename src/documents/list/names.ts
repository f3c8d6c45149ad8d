import { getIdDitta, setting } from '#core/company/company.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { seasonsOf, typesOf, type DocumentType } from '../configuration.ts';
import { documentNumber } from '../rules/number.ts';

type Numbered = Pick<DocumentiRow, 'id_doc_erp' | 'ese_doc_erp' | 'id_ese_stag' | 'nr_doc_erp' | 'nr_doc_web' | 'suff'>;

/** What the current company's lists say about documents. Without these lists the codes have to do. */
interface Names {
  typeOf(code: string | null): DocumentType | undefined;
  /** The number of a document as the company writes it. */
  numberOf(document: Numbered): string;
}

export async function documentNames(): Promise<Names> {
  const [types, seasons] = await Promise.all([typesOf(getIdDitta()), seasonsOf(getIdDitta())]);
  return {
    typeOf: (code) => types.find(({ cod }) => cod === code),
    numberOf({ id_doc_erp, ese_doc_erp, id_ese_stag, nr_doc_erp, nr_doc_web, suff }) {
      const season = id_doc_erp ? ese_doc_erp : seasons.find(({ ide }) => ide === id_ese_stag)?.idi ?? id_ese_stag;
      return documentNumber({ season, number: id_doc_erp ? nr_doc_erp : nr_doc_web, suffix: suff }, setting('VEDOC'));
    },
  };
}
