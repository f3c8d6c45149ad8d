// The quantity of an article in a list from which articles are added to a document.
import { big, plain, rounded, type Amount } from '#base/amount.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import type { DocumentHeader } from '../header.ts';
import { entryUnit } from './entry-unit.ts';

export interface ListEntry {
  /** What the document has of the article: packagings, if the article is packed, otherwise in the unit that the user types. */
  readonly quantity: Amount;
  readonly unit: string;
  readonly decimals: 'DECQT' | 'DECQU';
  /** If packagings can be chosen: "x6 PZ", or the unit if none is chosen. */
  readonly pack: string | undefined;
  /** Whether the quantity can only be changed in the rows of the document. */
  readonly fixed: boolean;
}

/** Whether an article is ordered by colour or size. */
export const hasVariants = ({ cod_tp_taglia, sn_colore }: Pick<PricedArticle, 'cod_tp_taglia' | 'sn_colore'>): boolean => !!cod_tp_taglia || sn_colore === 'S';

export function listEntry(article: PricedArticle, header: Pick<DocumentHeader, 'GUMIS'>): ListEntry {
  const { prezzo, nr_righe, qta, qt2, qta_base, cod_um, um_v, um2_v, nr_conf, cod_conf, coeff_conf, um_conf } = article;
  const isSingle = (nr_righe ?? 0) <= 1;
  const second = !hasVariants(article) && entryUnit(header, article) === 2; // colours and sizes are only counted in the first unit
  const unit = (second ? um2_v : cod_um || um_v) ?? '';
  const packed = isSingle && !!cod_conf;
  return {
    quantity: (packed ? qta_base : second ? qt2 : qta) ?? rounded(big(0)),
    unit,
    decimals: second && !packed ? 'DECQU' : 'DECQT',
    pack: packed ? `x${plain(coeff_conf ?? 1)} ${um_conf || unit}` : isSingle && nr_conf ? unit : undefined,
    fixed: prezzo === null || hasVariants(article) || !isSingle,
  };
}
