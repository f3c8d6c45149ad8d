// The terms of a customer or prospect, as lines for the card.
import { plain } from '#base/amount.ts';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import type { AttributiRow } from '#database/rows.ts';
import type { InfoComm } from '../../subject.ts';

type Text = string | number | null | undefined;

const joined = (parts: readonly Text[], by = ' '): string => parts.filter(Boolean).join(by);

/** "5% 2%", or with the division it applies to: "5% 2% / Electric". It is empty without a percentage. */
function discount(percentages: readonly Text[], { ded, del }: { ded?: Text; del?: Text } = {}): string {
  const given = joined(percentages.map((percentage) => percentage && `${plain(Number(percentage) || 0)}%`));
  return given && joined([given, ded, del], ' / ');
}

/** The payment terms, one line for each division when they differ. */
export const payment = ({ cdp, ddp, cdplv = [] }: InfoComm): string[] =>
  (cdplv.length > 0 ? cdplv.map(({ cdp, ddp, ded, del }) => joined([joined([cdp, ddp]), ded, del], ' / ')) : [cdp ? joined([cdp, ddp]) : '']).filter(Boolean);

/** The discounts of a document. */
export const documentDiscounts = ({ st1, st2, st3, scttlv = [] }: InfoComm): string[] => [
  discount([st1, st2, st3].filter((percentage) => percentage !== '0.0')),
  ...scttlv.map(({ psclvt, ...division }) => (psclvt ? discount([psclvt.p1, psclvt.p2, psclvt.p3], division) : '')),
].filter(Boolean);

/** The discounts of a document's rows. */
export const rowDiscounts = ({ sr1, sr2, sr3, sctrlv = [] }: InfoComm): string[] => [
  discount([sr1, sr2, sr3].filter((percentage) => Number(percentage) !== 0)),
  ...sctrlv.map(({ psclvr, ...division }) => (psclvr ? discount([psclvr.p1, psclvr.p2, psclvr.p3], division) : '')),
].filter(Boolean);

/** The VAT code, and those that differ by division. */
export function vat({ sogivid, sogivcod, sogivdes, sogivdiv = [] }: InfoComm): string[] {
  const own = sogivid ? [sogivcod, sogivdes] : [];
  if (sogivdiv.length === 0) return [joined(own.toReversed())].filter(Boolean);
  return [joined(own), ...sogivdiv.map(({ codiva, deiva, dstd }) => joined([codiva, deiva, dstd && `(${dstd})`]))].filter(Boolean);
}

export const agents = ({ agerif = [] }: InfoComm): string[] => agerif.map(({ cod, rs1 }) => joined([cod, rs1], ' - '));

/** With the currency, which does not wrap: "Export - L6 ( USD )". */
export const priceLists = ({ listini = [] }: InfoComm): string[] => listini.map(({ codlis, descr, div }) => `${joined([codlis, descr], ' - ')} (\u00A0${div || '€'}\u00A0)`);

/** Each class with the customer's values. */
export function classes({ cls }: InfoComm): { name: string; values: string }[] {
  const runs: { code: string | null; name: string; values: string }[] = [];
  for (const row of cls ?? []) {
    const last = runs.at(-1);
    if (last?.code === row.cod_cls) last.values = joined([last.values, classValue(row)], ' - ');
    else runs.push({ code: row.cod_cls, name: row.des_cls ?? '', values: classValue(row) });
  }
  return runs;
}

/** A text or, depending on the kind of class, a number or a day. Of these the server sends 0 where there is none. */
function classValue({ tipo_cnd, descrizione, descrizione_n, descrizione_d }: AttributiRow): string {
  if (descrizione) return descrizione;
  if (tipo_cnd === 'N' && descrizione_n !== null) return Number(descrizione_n).toLocaleString(text('mob.G_Locale'));
  return tipo_cnd === 'D' && descrizione_d ? dateText(descrizione_d) : '';
}
