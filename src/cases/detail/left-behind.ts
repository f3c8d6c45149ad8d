// A case that the office has taken away stays on the device while there is anything to send. If the server doesn't accept that any more, only the user can end it.
import { text } from '#base/texts.ts';
import { unsent } from '#core/company/unsent.ts';
import { serverTime } from '#core/server/time.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import type { CaseListRow } from '../case.ts';
import { idPra_getIdPratiche } from '../download/lists.ts';
import { removeCases } from '../download/purge.ts';

/** Whether a case is no longer listed by the server, and still has something to send. */
export async function isLeftBehind(db: Sql, { id_pratica_t: id, id_ditta }: CaseListRow): Promise<boolean> {
  const waiting = await db.select(sql`SELECT 1 FROM pratiche_t WHERE id_pratica_t = ${id} AND id_pratica_t > 0 AND ${unsent.pratiche_t.is}`);
  return waiting.length > 0 && !(await idPra_getIdPratiche(db, id_ditta!, serverTime())).has(id);
}

/** Asks whether to drop what was changed in such a case. Then the case leaves the device, and the result is true. */
export async function dropChanges(db: Sql, { id_pratica_t: id, id_pra_t_app: key, titolo }: CaseListRow, refusal = ''): Promise<boolean> {
  const answer = await ask(titolo ?? '', [text('mob.Pra_ChangedTooLate'), refusal].filter(Boolean).join('<br>'), { drop: text('mob.G_DropChanges'), keep: text('mob.G_Later') });
  if (answer === 'drop') await removeCases(db, [{ id, key }]);
  return answer === 'drop';
}
