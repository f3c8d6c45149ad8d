import type { CommercialInfo } from '#contacts/terms.ts';
import type { DocumentHeader } from '../header.ts';

type Discounts = Pick<DocumentHeader, 'p_sco1' | 'p_sco2' | 'p_sco3' | 'r_sco1' | 'r_sco2' | 'r_sco3'>;

const texts = (...discounts: readonly (string | number | null | undefined)[]): string[] => discounts.map((discount) => String(discount ?? '').trim());

/** The discounts that a customer gets on a whole document and on each of its rows. Those for a division of the company replace the general ones. */
export function subjectDiscounts({ scttlv = [], sctrlv = [], st1, st2, st3, sr1, sr2, sr3 }: CommercialInfo): Discounts {
  const [ofDocuments, ofRows] = [scttlv[0]?.psclvt ?? {}, sctrlv[0]?.psclvr ?? {}];
  const [p_sco1, p_sco2, p_sco3] = scttlv.length ? texts(ofDocuments.p1, ofDocuments.p2, ofDocuments.p3) : texts(st1, st2, st3);
  const [r_sco1, r_sco2, r_sco3] = sctrlv.length ? texts(ofRows.p1, ofRows.p2, ofRows.p3) : texts(sr1, sr2, sr3);
  return { p_sco1, p_sco2, p_sco3, r_sco1, r_sco2, r_sco3 };
}
