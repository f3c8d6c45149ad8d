// What the user can do with a stored row of the document in progress.
import { Failure } from '#base/failure.ts';
import { text, type TextKey } from '#base/texts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { priceContext } from '#catalogue/price-context.ts';
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { mayChange } from '#documents/changeable.ts';
import { idO_settaDatiPerInsArt } from '#documents/customer-prices.ts';
import { documentHeader } from '#documents/header.ts';
import { editNewRow, editRow } from '#documents/rows/edit.ts';
import { removeRow } from '#documents/rows/remove.ts';
import { idO_apriRighePerArticolo } from '#documents/rows/same-article.ts';
import { hasVariants } from '#documents/rules/list-entry.ts';
import { askToDestroy, idOrd_openConfirm } from '#ui/dialogs.ts';
import { openColours, type Wish } from './open-colours.ts';

/** Opens the editor of a row. If its article has colours or sizes, all of its rows are opened. */
export const openRow = (db: Sql, row: number): Promise<void> => edit(db, row, 'open');

/** Opens the editor for a new row that is like another one. */
export const copyRow = (db: Sql, row: number): Promise<void> => edit(db, row, 'copy', 'mob.Doc_VuoiDuplicareRigaAlert');

/** Opens the editor for a new row with the article of another one, at its present price. */
export const addSameArticle = (db: Sql, row: number): Promise<void> => edit(db, row, 'add', 'mob.Doc_VuoiAggiungereRigaAlert');

/** Deletes a row whose article the company doesn't have. There is no editor for it. */
export async function deleteUnknown(db: Sql, row: number): Promise<void> {
  if (await mayChange(db) && await askToDestroy(text('mob.G_Attenzione'), text('mob.Doc_VuoiCancellareRigaAlert'), text('mob.Doc_Cancella'))) await removeRow(db, row);
}

async function edit(db: Sql, row: number, wish: Wish, question?: TextKey): Promise<void> {
  if (!await mayChange(db)) return;
  if (question && setting('GEADI') !== 'S' && !await idOrd_openConfirm(text('mob.G_Attenzione'), text(question))) return;
  const [article] = await db.select<ArticoliRow & { readonly id_articolo: string }>(sql`
    SELECT a.* FROM documenti_r r JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = ${getIdDitta()} WHERE r.id_rigo_app = ${row}`);
  if (!article) throw new Failure(text('mob.Doc_ArtNonInAnagrafica'));
  if (!hasVariants(article) && wish !== 'add') {
    await idO_apriRighePerArticolo(db, row, wish === 'copy');
    await editRow();
    return;
  }
  const { customer, name } = priceContext.value;
  if (await idO_settaDatiPerInsArt(db, customer, name)) {
    const [priced] = await idArt_estrazioneArticoli(db, { document: documentHeader.value!, ids: sql`${article.id_articolo}`, limit: 1 });
    if (hasVariants(article)) await openColours(db, priced ?? { ...article, prezzo: null } as unknown as PricedArticle, row, wish); // also if it is no longer sold
    else if (priced) await editNewRow(db, priced);
    else throw new Failure(text('mob.Doc_ArtNonInAnagrafica'));
  }
}
