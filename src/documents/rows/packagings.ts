import { isPacked, withUnit } from '#articles/rules/packaging.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow } from '#database/rows.ts';
import type { DocumentHeader } from '../header.ts';
import { idO_getDatiConfezioni } from '../units.ts';
import type { DraftPackaging } from './draft.ts';

type Packed = Pick<ArticoliRow, 'tp_qta' | 'um_v' | 'um2_v' | 'um_a' | 'um2_a' | 'um_i' | 'um2_i'> & { readonly id_articolo: string };

/** The packagings in which a document can have an article. */
export async function packagingsOf(db: Sql, { GUMIS, buyer: { customer }, TRECONF, tp_art_conf }: DocumentHeader, article: Packed): Promise<DraftPackaging[]> {
  if (!GUMIS.includes('C') || !isPacked(article)) return [];
  const packagings = await idO_getDatiConfezioni(db, article.id_articolo, { customer, TRECONF, tp_art_conf });
  return packagings.map((packaging) => withUnit(packaging, article, GUMIS));
}
