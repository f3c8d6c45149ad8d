// The amounts of rows and documents. Every screen, list and print takes them from here, so that they agree to the cent.
import type Big from 'big.js';
import { big, rounded, type Amount } from '#base/amount.ts';
import { less } from '#base/discounts.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { DocumentHeader } from '../header.ts';
import { vatIdOf } from './document.ts';
import type { VatCodes } from './vat.ts';

interface PricedRow extends Pick<DocumentiRRow, 'unitario' | 'p1' | 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'qta' | 'qt2' | 'tp_prezzo' | 'cod_um2'> {
  /** The amount that the ERP has reckoned. Only a row of a document that is shown without being stored has it; 0 stands for none. */
  readonly imp_ne?: Amount | undefined;
}
export type TotalledRow = PricedRow & Pick<DocumentiRRow, 'id_iva' | 'tp_movimento'>;
type HeaderDiscounts = Pick<DocumentHeader, 'p_sco1' | 'p_sco2' | 'p_sco3' | 'pag_sco1' | 'pag_sco2' | 'pag_sco3'>;

/** The quantity that the price of a row is for. */
const pricedQuantity = ({ tp_prezzo, cod_um2, qta, qt2 }: PricedRow): Amount | null => (tp_prezzo === 'S' && cod_um2 ? qt2 : qta);

/** The amount of a row, before the discounts of its document. A converted quantity is not quite exact, so half a cent may be a trace too small before it is rounded. */
export const rowAmount = (row: PricedRow): Amount =>
  rounded(row.imp_ne ? big(row.imp_ne) : less(row.unitario, [row.p1, row.p2, row.p3, row.p4, row.p5, row.p6]).times(big(pricedQuantity(row))).round(8));

/**
 * The taxable total of a document and its VAT. VAT is rounded once for all rows with the same rate. Of goods that are given away ("O") only the VAT counts, or
 * nothing ("B"). A row without a VAT code that the company knows counts nothing.
 */
export function totalsOf(rows: readonly TotalledRow[], header: HeaderDiscounts, codes: VatCodes): Pick<DocumentHeader, 'tot_imp' | 'tot_iva'> {
  let [taxable, vat] = [big(0), big(0)];
  for (const { rate, kind, movement, sum } of groupsOf(rows, header, codes)) {
    const own = big(vatOf(sum, rate, kind));
    if (movement !== 'B') vat = vat.plus(own);
    if (movement === 'N') taxable = taxable.plus(kind === '1' ? sum.minus(own) : sum);
  }
  return { tot_imp: rounded(taxable), tot_iva: rounded(vat) };
}

interface Group { readonly rate: Big; readonly kind: string; readonly movement: string; sum: Big }

/** Adds up the rows that have the same rate, kind of VAT and movement. */
function groupsOf(rows: readonly TotalledRow[], header: HeaderDiscounts, codes: VatCodes): Iterable<Group> {
  const groups = new Map<string, Group>();
  for (const row of rows) {
    const code = codes[vatIdOf(row) ?? ''];
    if (!code) continue;
    const movement = row.tp_movimento === 'O' || row.tp_movimento === 'B' ? row.tp_movimento : 'N';
    const [rate, kind] = [big(code.pal), code.tpi ?? ''];
    const key = [rate.toFixed(), kind, movement].join('|');
    const group = groups.get(key) ?? { rate, kind, movement, sum: big(0) };
    group.sum = group.sum.plus(big(amountInDocument(row, header)));
    groups.set(key, group);
  }
  return groups.values();
}

/** The amount of a row after the discounts of the document, and then those of the payment. */
function amountInDocument(row: PricedRow, header: HeaderDiscounts): Amount {
  const discounted = rounded(less(rowAmount(row), [header.p_sco1, header.p_sco2, header.p_sco3]));
  return rounded(less(discounted, [header.pag_sco1, header.pag_sco2, header.pag_sco3]));
}

/** The VAT of a sum that includes it ("1") or doesn't ("0"). Other kinds have none. */
function vatOf(sum: Big, rate: Big, kind: string): Amount {
  if (kind === '1') return rounded(sum.times(rate).div(rate.plus(100)));
  return rounded(kind === '0' ? sum.times(rate).div(100) : big(0));
}
