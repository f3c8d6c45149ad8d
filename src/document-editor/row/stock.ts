// What the warehouses of the document have of the article in the editor.
import type { Amount } from '#base/amount.ts';
import { idSMaga_getDispOnline } from '#articles/stock/online.ts';
import { endPause } from '#articles/stock/pause.ts';
import { idSMaga_getDatiMagazzino } from '#articles/stock/rows.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { leavable } from '#ui/mask.ts';
import type { EditedRow } from './edited.ts';

interface Stock { readonly quantity: Amount | null; readonly unit: string | null; readonly time: number | null }

/** By the code of the warehouse. */
export type StockByWarehouse = ReadonlyMap<string | null, Stock>;

export async function readStock(db: Sql, { order, draft }: EditedRow): Promise<StockByWarehouse> {
  const { esist } = order.value;
  if (!esist) return new Map();
  const rows = await idSMaga_getDatiMagazzino(db, { id_az_mrv: getIdDitta(), id_articolo: draft.value.id_articolo, tpum: 'V', cod_cont: esist });
  return new Map(rows.map(({ cod_dep, valore, um, whenlog }) => [cod_dep, { quantity: valore, unit: um, time: whenlog }]));
}

/** Asks the server for the newest stock, also if the user has paused such requests. */
export async function refreshStock(db: Sql, row: EditedRow): Promise<StockByWarehouse> {
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  endPause();
  await leavable(() => idSMaga_getDispOnline(db, [row.draft.value.id_articolo], row.order.value.depositi.map(({ cod }) => cod)));
  return readStock(db, row);
}
