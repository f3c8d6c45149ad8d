// The VAT codes of a company, and the one that a new row gets.
import type { DocumentHeader } from '../header.ts';
import type { VatCode } from '../configuration.ts';
import { vatIdOf } from './document.ts';

/** By id. Whole numbers come first, in ascending order. */
export type VatCodes = Readonly<Partial<Record<string, VatCode>>>;

export const byId = (codes: readonly VatCode[]): VatCodes => Object.fromEntries(codes.map((code) => [code.idi, code]));

/** The id that stands for no VAT where the user chooses a code. */
export const NO_VAT = '-1';

const nameOf = ({ cdi, dbi }: VatCode): string => [cdi, dbi].filter(Boolean).join(' - ');

/** The VAT of a document as the user sees it: "22 - IVA 22%". */
export const vatName = (codes: readonly VatCode[], id: string | null): string => {
  const code = codes.find(({ idi }) => idi === id);
  return code ? nameOf(code) : '- - -';
};

/** The id of a new document's VAT: that of its type or, if the type says so or has none, the customer's. Some companies always take the customer's. */
export const documentVat = (ofType: string | null | undefined, ofCustomer: string | null | undefined, alwaysOfCustomer: boolean): string =>
  (alwaysOfCustomer || !ofType || ['@SOG', '@SOGFAT'].includes(ofType) ? ofCustomer : ofType) || NO_VAT;

/** The choices of a field for VAT: none, and the codes of the company. */
export const vatChoices = (codes: VatCodes): (readonly [id: string, text: string])[] =>
  [[NO_VAT, '- - -'], ...Object.entries(codes).map(([id, code]) => [id, nameOf(code!)] as const)];

/** Finds the VAT code with the same rate for prices that include VAT ("S") or don't ("N"). Without one, and for codes without VAT, the id stays. */
export function idO_adattaIdIvaPerTipo(codes: VatCodes, id: string, vatIncluded: string | null | undefined): string {
  const code = codes[id];
  const kind = vatIncluded === 'S' ? '1' : vatIncluded === 'N' ? '0' : undefined;
  if (!kind || !code || !['0', '1'].includes(code.tpi ?? '') || code.tpi === kind) return id;
  const twin = Object.values(codes).find((other) => other!.tpi === kind && other!.pal === code.pal);
  return twin?.idi ?? id;
}

interface Row {
  readonly header: Pick<DocumentHeader, 'id_iva' | 'TREIVA' | 'TRECIVA'>;
  /** The code of the article's VAT. */
  readonly article: string | null;
  /** The id of the customer's VAT. */
  readonly customer: string | null | undefined;
  /** Whether the price list has prices with VAT. */
  readonly vatIncluded: string | null | undefined;
}

/** The id of a new row's VAT: that of the document, the customer or the article, as the type of the document says. Null if there is none. */
export function rowVat(codes: VatCodes, { header, article, customer, vatIncluded }: Row): string | null {
  const withCode = (wanted: string | null): string | null => {
    const found = Object.values(codes).find((code) => code!.cdi === wanted);
    return found?.idi ?? null;
  };
  const chosen = (): string | null => {
    const ofDocument = vatIdOf(header);
    if (header.TREIVA) return withCode(article);
    if (ofDocument && ofDocument !== NO_VAT) return ofDocument;
    if (['@SOG', '@SOGFAT'].includes(header.TRECIVA)) return customer || withCode(article); // most customers have none of their own
    return withCode(header.TRECIVA || article);
  };
  const id = chosen();
  return id && idO_adattaIdIvaPerTipo(codes, id, vatIncluded);
}
