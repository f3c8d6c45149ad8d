// What the user can do with a stored row of a document.
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { idSMaga_checkDISTM } from '#articles/stock/gates.ts';
import { getIdDitta } from '#core/company/company.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { mayChange } from '#documents/changeable.ts';
import type { Order } from '#documents/header.ts';
import type { DocumentRowDraft } from '#documents/rows/draft.ts';
import { editNewRow, editRow } from '#documents/rows/edit.ts';
import { removeRow } from '#documents/rows/remove.ts';
import { idO_apriRighePerArticolo } from '#documents/rows/open-stored.ts';
import { hasVariants } from '#documents/rules/list-entry.ts';
import { askToDestroy, idOrd_openConfirm } from '#ui/dialogs.ts';
import { openColours, type Wish } from './open-colours.ts';

/** The row as it was saved or deleted, if it was. */
type Edited = DocumentRowDraft | undefined;

/** Opens the editor of a row. If its article has colours or sizes, all of its rows are opened. */
export const openRow = (db: Sql, order: Order, row: number): Promise<Edited> => edit(db, order, { row, wish: 'open' });

/** Opens the editor for a new row that is like another one. */
export const copyRow = (db: Sql, order: Order, row: number): Promise<Edited> => edit(db, order, { row, wish: 'copy', question: 'mob.Doc_VuoiDuplicareRigaAlert' });

/** Opens the editor for a new row with the article of another one, at its present price. */
export const addSameArticle = (db: Sql, order: Order, row: number): Promise<Edited> => edit(db, order, { row, wish: 'add', question: 'mob.Doc_VuoiAggiungereRigaAlert' });

/** Deletes a row whose article the company doesn't have. There is no editor for it. */
export async function deleteUnknown(db: Sql, order: Order, row: number): Promise<void> {
  if (await mayChange(db, order) && await askToDestroy(text('mob.G_Attenzione'), text('mob.Doc_VuoiCancellareRigaAlert'), text('mob.Doc_Cancella'))) await removeRow(db, order, row);
}

interface Wanted { readonly row: number; readonly wish: Wish; readonly question?: TextKey }

async function edit(db: Sql, order: Order, { row, wish, question }: Wanted): Promise<Edited> {
  if (!await mayChange(db, order)) return undefined;
  if (question && !hasStockByDate() && !await idOrd_openConfirm(text('mob.G_Attenzione'), text(question))) return undefined;
  const [article] = await db.select<ArticoliRow & { readonly id_articolo: string }>(sql`
    SELECT a.* FROM documenti_r r JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = ${getIdDitta()} WHERE r.id_rigo_app = ${row}`);
  if (!article) throw new Failure(text('mob.Doc_ArtNonInAnagrafica'));
  if (!hasVariants(article) && wish !== 'add') return editRow(order, await idO_apriRighePerArticolo(db, order.value, { row, asCopy: wish === 'copy' }));
  if (!await idSMaga_checkDISTM(db)) return undefined;
  const [priced] = await idArt_estrazioneArticoli(db, { document: order.value, ids: sql`${article.id_articolo}`, ordered: true });
  if (hasVariants(article)) { // also if it is no longer sold
    return editRow(order, await openColours(db, order.value, { article: priced ?? { ...article, prezzo: null } as unknown as PricedArticle, row, wish }));
  }
  if (!priced) throw new Failure(text('mob.Doc_ArtNonInAnagrafica'));
  return editNewRow(db, order, priced);
}
