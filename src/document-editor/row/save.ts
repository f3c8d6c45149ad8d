import { big, rounded } from '#base/amount.ts';
import { Failure, FieldFailure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { removeRow } from '#documents/rows/remove.ts';
import { idOrd_checkReso } from '#documents/rows/returns.ts';
import { idO_salvaRigaNoTC } from '#documents/rows/save-plain.ts';
import { isVariant } from '#documents/rules/row-quantities.ts';
import { NO_VAT } from '#documents/rules/vat.ts';
import { askToDestroy } from '#ui/dialogs.ts';
import type { EditedRow } from './edited.ts';

/** Stores the row in the editor. A row without VAT, warehouse or quantity is refused. */
export async function saveRow(db: Sql, { order, draft }: EditedRow): Promise<void> {
  const { id_iva, cod_dep, qta } = draft.value;
  if (!id_iva || id_iva === NO_VAT) throw new FieldFailure(text('mob.Doc_CampiMancantiAlert'), 'id_iva');
  if (!cod_dep && order.value.depositi.length && !isVariant(draft.value)) throw new FieldFailure(text('mob.Doc_CampiMancantiAlert'), 'cod_dep');
  if (big(qta).eq(0)) throw new Failure(text('mob.Doc_ArtQtaZero'));
  await idO_salvaRigaNoTC(db, order, draft.value, { interactive: true });
}

/** Deletes the row in the editor if the user agrees. The result is whether it is gone. */
export async function deleteRow(db: Sql, { order, draft }: EditedRow): Promise<boolean> {
  const { id_rigo_app: row, id_articolo: article, qta, id_taglia } = draft.value;
  const nothing = rounded(big(0));
  if (!isVariant(draft.value) && order.value.GERES === 'S' && big(qta).gt(0) && !await idOrd_checkReso(db, order.value, { row, article, quantity: nothing, unit: 1 })) {
    throw new Failure(text('mob.Doc_ImpElimQtaSottoZero'));
  }
  if (!await askToDestroy(text('mob.G_Attenzione'), text('mob.Doc_VuoiCancellareRigaAlert'), text('mob.Doc_Cancella'))) return false;
  await removeRow(db, order, row!, id_taglia);
  return true;
}
