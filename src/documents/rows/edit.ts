import type { PricedArticle } from '#articles/priced-article.ts';
import { idCat_caricaInfoArticolo } from '#catalogue/article-information.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import { hasColours, rowDraft } from './draft.ts';
import { idO_openInsRiga } from './prepare.ts';

/** Opens the editor for the row that is being written. It answers with true if the row was saved. */
export const editRow = async (): Promise<boolean> => !!await (hasColours(rowDraft.value!) ? open('idInsRigaTC') : open('idInsRigaNoTC'));

/** Opens the editor for a new row with an article. */
export async function editNewRow(db: Sql, article: PricedArticle): Promise<boolean> {
  await idO_openInsRiga(db, await idCat_caricaInfoArticolo(db, article));
  return editRow();
}
