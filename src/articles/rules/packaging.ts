// The packagings of an article, and the one that is proposed.
import type { Amount } from '#base/amount.ts';
import type { ArticoliRow, ConfezioniRow } from '#database/rows.ts';
import type { ChosenPrice, Packaging } from '../priced-article.ts';

export type Offered = Pick<ConfezioniRow, 'cod_conf' | 'cod_um' | 'operatore' | 'coefficiente' | 'tp_um_mov' | 'id_soggetto' | 'sn_default'>;

type Units = Pick<ArticoliRow, 'um_v' | 'um2_v' | 'um_a' | 'um2_a' | 'um_i' | 'um2_i'>;

interface Packed {
  readonly article: Units & Sold & Pick<ArticoliRow, 'tp_qta'>;
  /** The row of the document, if it has exactly one with this article. */
  readonly row: { readonly cod_conf: string | null; readonly qta_base: Amount | null } | undefined;
  /** The packagings of the article, in the order in which they are offered. */
  readonly own: readonly Offered[];
  /** Those for all articles. They count if no other can be proposed. */
  readonly general: readonly Offered[];
  /** The units that the document uses: "1", "2" or both. */
  readonly units: string;
}

type Sold = Pick<ArticoliRow, 'um_v'> & Partial<Pick<ChosenPrice, 'cod_um'>>;

/** Whether an article is sold in its own unit, and not in another one because only this has a price. Its conversions and packagings are for the own unit. */
export const isInOwnUnit = ({ cod_um, um_v }: Sold): boolean => !cod_um || cod_um === um_v;

/** Whether an article can be packed. */
export const isPacked = (article: Sold & Pick<ArticoliRow, 'tp_qta'>): boolean => /^[CXZL]$/.test(article.tp_qta ?? '') && isInOwnUnit(article);

/** Whether a document with these units (`GUMIS`) also counts in packagings. */
export const countsPackagings = (units: string): boolean => units.includes('C');

/** Whether a document with these units counts an article only in its second one. */
const onlySecond = (units: string, { um2_v }: Units): boolean => units.includes('2') && !units.includes('1') && Boolean(um2_v);

const none = { nr_conf: null, cod_conf: null, oper_conf: null, coeff_conf: null, um_conf: null };

/** The packaging of the row or, without a single row, the one to propose. */
export function packagingOf({ article, row, own, general, units }: Packed): Packaging {
  const qta_base = row?.qta_base ?? null;
  if (!isPacked(article)) return { ...none, qta_base };
  const isDefault = ({ sn_default }: Offered): boolean => sn_default === 'S';
  const [customers, others] = [own.filter(({ id_soggetto }) => id_soggetto), own.filter(({ id_soggetto }) => !id_soggetto)];
  const rest = customers.filter((offered) => !isDefault(offered));
  const groups = [customers.filter(isDefault), others.filter(isDefault), rest, own, general];
  // The first group that has only one packaging proposes it. In `rest`, which are the customer's own, the first of several will do, too.
  const proposed = groups.find((group) => group.length === 1 || group === rest && group.length > 0)?.[0];
  const packed = row ? [...own, ...general].find(({ cod_conf }) => cod_conf === row.cod_conf) : proposed;
  return {
    nr_conf: groups.find((group) => group.length > 0)?.length ?? null,
    qta_base,
    cod_conf: row ? row.cod_conf : packed?.cod_conf ?? null,
    oper_conf: packed?.operatore ?? null,
    coeff_conf: packed?.coefficiente ?? null,
    um_conf: row || packed ? packed?.cod_um || unitOf(article, packed?.tp_um_mov, onlySecond(units, article)) : null,
  };
}

/** The unit of an article for a movement: "I", "A" or sales. Most articles name only those for sales. */
function unitOf({ um_v, um2_v, um_a, um2_a, um_i, um2_i }: Units, movement: string | null | undefined, second: boolean): string | null {
  const units: Partial<Record<string, string | null>> = second ? { I: um2_i, A: um2_a } : { I: um_i, A: um_a };
  return units[movement ?? ''] || (second ? um2_v : um_v);
}

/** A packaging with the unit that it contains: the first or second one of the article. A packaging without a unit contains the one that the document uses. */
export function withUnit<P extends Offered>(packaging: P, article: Units, units: string): P & { readonly um: 1 | 2 } {
  const { cod_um, tp_um_mov } = packaging;
  const second = cod_um ? cod_um === unitOf(article, tp_um_mov, true) : onlySecond(units, article);
  return { ...packaging, cod_um: cod_um || unitOf(article, tp_um_mov, second), um: second ? 2 : 1 };
}

/** The packaging that a new row begins with: the default, the customer's own, or the only one. */
export const usualPackaging = <P extends Offered>(packagings: readonly P[]): P | undefined => {
  const [first, another] = packagings;
  return packagings.find(({ sn_default }) => sn_default === 'S') ?? (!another || first?.id_soggetto ? first : undefined);
};
