import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { Order } from '../header.ts';
import { changeDocument } from '../totals.ts';
import { countSizes, requireFound } from './store.ts';

/** Deletes a row of a document, or one of its sizes. Without its last size the row goes, too. */
export const removeRow = (db: Sql, order: Order, row: number, size?: string | null): Promise<void> => changeDocument(db, order, async (db) => {
  requireFound(await step('docDel 1', remove(db, row, size), 'mob.G_ImpossibileAggiornareDati'));
});

async function remove(db: Sql, row: number, size?: string | null): Promise<number> {
  await db.run(sql`DELETE FROM documenti_r_tg WHERE id_rigo_app = ${row} ${size ? sql`AND id_taglia = ${size}` : sql``}`);
  const gone = await db.run(sql`DELETE FROM documenti_r WHERE id_rigo_app = ${row} AND NOT EXISTS (SELECT 1 FROM documenti_r_tg t WHERE t.id_rigo_app = documenti_r.id_rigo_app)`);
  return gone + await countSizes(db, row);
}
