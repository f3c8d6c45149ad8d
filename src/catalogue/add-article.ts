// Adds an article to a document, or opens the rows that it already has.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { openRow } from '#document-editor/rows/open-row.ts';
import type { Order } from '#documents/header.ts';
import { rowsOfArticle } from '#documents/rows/article-rows.ts';
import type { DocumentRowDraft } from '#documents/rows/draft.ts';
import { editNewRow, editRow } from '#documents/rows/edit.ts';
import { idO_apriRighePerArticolo } from '#documents/rows/open-stored.ts';
import { hasVariants } from '#documents/rules/list-entry.ts';
import { open } from '#ui/stack.ts';

/** Lets the user write a new row with an article or, if the document has the article, change or copy one of its rows. The answer is the row, if it was saved or deleted. */
export async function idCat_controllaArticoloInDoc(db: Sql, order: Order, article: PricedArticle): Promise<DocumentRowDraft | undefined> {
  const rows = article.nr_righe ? await rowsOfArticle(db, order.value, article) : []; // after a barcode only those of its colour and size
  if (!rows.length) return editNewRow(db, order, article);
  if (hasVariants(article) && !article.reading?.cod_alt) return openRow(db, order, rows[0]!.id_rigo_app);
  if (hasVariants(article) && hasStockByDate()) throw new Failure(text('mob.Doc_ArtGiaInDoc'));
  return chooseRow(db, { order, article, rows });
}

interface Choice { readonly order: Order; readonly article: PricedArticle; readonly rows: readonly DocumentiRRow[] }

async function chooseRow(db: Sql, choice: Choice): Promise<DocumentRowDraft | undefined> {
  const { order, article } = choice;
  const chosen = await open('idRighePerArticolo', choice);
  if (chosen === 'new') return editNewRow(db, order, article);
  return chosen && editRow(order, await idO_apriRighePerArticolo(db, order.value, { ...chosen, reading: article.reading }));
}
