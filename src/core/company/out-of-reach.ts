import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { ask } from '#ui/dialogs.ts';
import { unsentWork } from './unsent.ts';

interface Reach { readonly id: number; readonly name: string | null; /** The codes of its modules, with "|" around each. */ readonly modules: string }

/** The companies and modules that the user can open. */
export const reachOf = (db: Sql): Promise<readonly Reach[]> => db.select(sql`
  SELECT id_az_mrv AS id, descr AS name, (SELECT '|' || ifnull(group_concat(valore, '|'), '') || '|' FROM cfg_prop WHERE codice = 'APPAT' AND id_az_mrv = a.id_az_mrv) AS modules
  FROM aziende a ORDER BY id`);

/** Tells the user, without waiting for him, what he can no longer open or send, because a company or a module was taken from him. */
export async function tellOutOfReach(db: Sql, before: readonly Reach[]): Promise<void> {
  const now = new Map((await reachOf(db)).map(({ id, modules }) => [id, modules]));
  const lost: string[] = [];
  for (const { id, name, modules } of before) {
    const left = now.get(id) ?? '';
    if (left === modules) continue;
    const opens = (reach: string, needed: readonly string[]): boolean => needed.some((module) => reach.includes(`|${module}|`));
    const work = await unsentWork(db, id, (needed) => opens(modules, needed) && !opens(left, needed));
    if (work.length > 0) lost.push(`${name} (${work.join(', ')})`);
  }
  if (lost.length > 0) void ask(text('mob.G_Attenzione'), [text('mob.G_OutOfReach'), ...lost].join('<br>'));
}
