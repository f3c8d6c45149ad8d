import type { Amount } from '#base/amount.ts';
import type { DocumentHeader } from '../header.ts';

interface Article {
  readonly tp_qta: string;
  /** The coefficient from the first unit to the second, if there is a conversion. */
  readonly coeff: Amount | null;
}

/** Whether a document with these units (`GUMIS`) uses only the second one. */
export const onlySecond = (units: string): boolean => units.includes('2') && !units.includes('1');

/** The unit in which the user types quantities into lists. It is the second one only where the document uses no other, and the article has a conversion. */
export const entryUnit = ({ GUMIS }: Pick<DocumentHeader, 'GUMIS'>, { tp_qta, coeff }: Article): 1 | 2 =>
  (onlySecond(GUMIS) && tp_qta !== 'C' && coeff ? 2 : 1);
