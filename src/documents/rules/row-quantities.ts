// The quantities of a plain row: in its two units and in packagings. What the user types changes the others.
import { big, rounded, type Amount } from '#base/amount.ts';
import type { OfferedPackaging } from '#articles/packagings.ts';
import type { DocumentHeader } from '../header.ts';
import type { PlainDraft } from '../rows/draft.ts';

/** The first or the second unit of a row. */
export type Unit = 1 | 2;

type Conversion = Pick<PlainDraft, 'operatore_um' | 'coeff_um'>;

/** So many decimals that a converted value is exact: ten pieces in cartons of sixteen are no whole carton. */
const ALL = 12;

/** Multiplies or divides by a coefficient. */
const scaled = (value: Amount, operator: string | null, coefficient: Amount): Amount =>
  rounded(operator === '/' ? big(value).div(big(coefficient)) : big(value).times(big(coefficient)), ALL);

/** A quantity in the second unit, or null without a conversion. A price per second unit becomes one per first unit in the same way. */
export const toSecond = (value: Amount | null, { operatore_um, coeff_um }: Conversion): Amount | null =>
  (value !== null && coeff_um ? scaled(value, operatore_um, coeff_um) : null);

/** A quantity in the first unit, or null without a conversion. A price per first unit becomes one per second unit in the same way. */
export const toFirst = (value: Amount | null, { operatore_um, coeff_um }: Conversion): Amount | null =>
  (value !== null && coeff_um ? scaled(value, operatore_um === '/' ? '*' : '/', coeff_um) : null);

/** Articles whose second quantity doesn't follow from the first, as with goods that are counted and weighed. */
export const isApart = ({ tp_qta }: Pick<PlainDraft, 'tp_qta'>): boolean => tp_qta === 'L' || tp_qta === 'Z';

interface Entry {
  /** Whether the user types the quantity. Otherwise it follows from another one. */
  readonly first: boolean;
  /** The same for the second unit. It is undefined if the row isn't counted in it. */
  readonly second: boolean | undefined;
  readonly packed: boolean;
}

/** How the user enters the quantity of a row. */
export function entryOf({ GUMIS }: Pick<DocumentHeader, 'GUMIS'>, { tp_qta, coeff_um, tp_prezzo, confezioni }: PlainDraft): Entry {
  const packed = GUMIS.includes('C') && confezioni.length > 0;
  const typesSecond = GUMIS.includes('2');
  const hasSecond = tp_qta !== 'C' && coeff_um && (tp_prezzo === 'S' || typesSecond);
  const canTypeOther = hasSecond && (typesSecond || packed);
  return { first: GUMIS.includes('1') || !canTypeOther, second: hasSecond ? typesSecond : undefined, packed };
}

const noPackaging = { cod_conf: '', des_conf: '', oper_conf: '*', coeff_conf: rounded(big(1)), qta_conf: rounded(big(0)) } as const;

/** The row with a quantity in one of its units. The other one follows if the row has a conversion. */
const counted = (draft: PlainDraft, unit: Unit, quantity: Amount): PlainDraft => (unit === 1
  ? { ...draft, qta: quantity, qt2: toSecond(quantity, draft) ?? draft.qt2 }
  : { ...draft, qta: toFirst(quantity, draft) ?? draft.qta, qt2: quantity });

/** The row after the user has typed a quantity. It is no longer that of a packaging, unless the second quantity is apart from the first. */
export function withQuantity(draft: PlainDraft, header: Pick<DocumentHeader, 'GUMIS'>, unit: Unit, quantity: Amount): PlainDraft {
  if (unit === 1 || !isApart(draft)) return { ...counted(draft, unit, quantity), ...noPackaging };
  return header.GUMIS.includes('1') ? { ...draft, qt2: quantity } : counted(draft, unit, quantity);
}

/** The unit that a packaging contains. */
export const unitOfPackaging = ({ um }: Pick<OfferedPackaging, 'um'>, { coeff_um }: Conversion): Unit => (um === 2 && coeff_um ? 2 : 1);

/** The row in a number of packagings. Without a packaging the quantity stays. */
export function inPackagings(draft: PlainDraft, code: string, count: Amount): PlainDraft {
  const packaging = draft.confezioni.find(({ cod_conf }) => cod_conf === code);
  if (!packaging) return { ...draft, ...noPackaging };
  const { cod_conf, des_conf, operatore, coefficiente } = packaging;
  const [oper_conf, coeff_conf] = [operatore === '/' ? '/' : '*', coefficiente || noPackaging.coeff_conf] as const;
  return {
    ...counted(draft, unitOfPackaging(packaging, draft), scaled(count, oper_conf, coeff_conf)),
    cod_conf, des_conf, oper_conf, coeff_conf, qta_conf: count,
  };
}

/** A typed quantity as it counts: some types of documents take nothing back. */
export const accepted = ({ GERES }: Pick<DocumentHeader, 'GERES'>, typed: Amount): Amount => (GERES === 'N' && big(typed).lt(0) ? noPackaging.qta_conf : typed);

/** Whether a row is for one colour or size of an article. */
export const isVariant = ({ id_colore, cod_tp_taglia }: Pick<PlainDraft, 'id_colore' | 'cod_tp_taglia'>): boolean => !!(id_colore || cod_tp_taglia);

/** Whether a row lacks its size or colour, or can't be ordered. */
export const isIncomplete = ({ cod_tp_taglia, id_taglia, sn_colore, id_colore, bloccato }: PlainDraft): boolean =>
  !!cod_tp_taglia && !id_taglia || sn_colore === 'S' && !id_colore || bloccato === 'S';

/** Whether a change must be checked, because no more may be taken back than the document has of the article. A second quantity that is apart never is. */
export function needsReturnCheck({ GERES }: Pick<DocumentHeader, 'GERES'>, draft: PlainDraft, unit: Unit): boolean {
  const isNegative = big(unit === 2 ? draft.qt2 : draft.qta).lt(0);
  return GERES === 'S' && !isVariant(draft) && !(unit === 2 && isApart(draft)) && (isNegative || draft.id_rigo_app !== null);
}
