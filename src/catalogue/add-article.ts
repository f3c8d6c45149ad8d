// Adds an article to the document in progress, or opens the rows that it already has.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idBar_DatiLettiDaCodice } from '#articles/barcodes/search.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { openRow } from '#docedit/rows/open-row.ts';
import { rowsOfArticle } from '#documents/rows/article-rows.ts';
import { editNewRow, editRow } from '#documents/rows/edit.ts';
import { idO_apriRighePerArticolo } from '#documents/rows/same-article.ts';
import { hasVariants } from '#documents/rules/list-entry.ts';
import { open } from '#ui/stack.ts';

/** Lets the user write a new row with an article or, if the document has the article, change or copy one of its rows. */
export async function idCat_controllaArticoloInDoc(db: Sql, article: PricedArticle): Promise<void> {
  const rows = article.nr_righe ? await rowsOfArticle(db, article) : []; // after a barcode only those of its colour and size
  if (!rows.length) await editNewRow(db, article);
  else if (!hasVariants(article)) await chooseRow(db, article, rows);
  else if (!idBar_DatiLettiDaCodice.value.cod_alt) await openRow(db, rows[0]!.id_rigo_app);
  else if (setting('GEADI') === 'S') throw new Failure(text('mob.Doc_ArtGiaInDoc'));
  else await chooseRow(db, article, rows);
}

async function chooseRow(db: Sql, article: PricedArticle, rows: readonly DocumentiRRow[]): Promise<void> {
  const chosen = await open('idRighePerArticolo', { article, rows });
  if (chosen === 'new') await editNewRow(db, article);
  else if (chosen) {
    await idO_apriRighePerArticolo(db, chosen.row, chosen.asCopy);
    await editRow();
  }
}
