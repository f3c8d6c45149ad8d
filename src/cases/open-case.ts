import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { leavable } from '#ui/mask.ts';
import { show } from '#ui/stack.ts';
import { currentId } from './current-id.ts';
import { refreshCase } from './detail/refresh.ts';
import { caseWith } from './list/query.ts';

/** Opens a case by its server id. One that the device doesn't have is downloaded first: only a case that was found takes the place of the one that is open. */
export async function openCase(db: Sql, id: number, company: number): Promise<void> {
  const isHere = async (): Promise<boolean> => await caseWith(db, currentId(id)) !== undefined;
  if (!await isHere()) {
    await leavable(() => refreshCase(db, company, id));
    if (!await isHere()) throw new Failure(text('mob.Pra_PraNonVisibOEliminata'));
  }
  await show('AvanzaPratica', { id, company });
}
