import type { Amount } from '#base/amount.ts';
import type { DocumentHeader } from '../header.ts';

interface Article {
  readonly tp_qta: string;
  /** The coefficient from the first unit to the second, if there is a conversion. */
  readonly coeff: Amount | null;
}

/** The unit in which the user types quantities into lists. It is the second one only where the document uses no other, and the article has a conversion. */
export const entryUnit = ({ GUMIS }: Pick<DocumentHeader, 'GUMIS'>, { tp_qta, coeff }: Article): 1 | 2 =>
  (GUMIS.includes('2') && !GUMIS.includes('1') && tp_qta !== 'C' && coeff ? 2 : 1);
