// Changes beside the content of an order: its notes, and whether it is provisional. The office may correct the order meanwhile, and then both count.
import { stored } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { oneOf, sql } from '#database/sql.ts';

type Beside = Partial<Pick<DocumentiRow, 'stato' | 'note'>>;

interface Change {
  readonly columns: readonly (keyof Beside)[];
  /** The `whenlog` of the server's copy that was changed, and that of the last change. */
  readonly copy: number | null;
  readonly last: number;
}

const changes = stored<Readonly<Record<number, Change>>>('besideDocuments', {});

/** What the user has changed beside the content of an order. There is nothing if he has changed the content, too. */
export function besideOf({ id_app, whenlog }: Pick<DocumentiRow, 'id_app' | 'whenlog'>): Change | undefined {
  const change = changes.value[id_app];
  return change?.last === whenlog ? change : undefined;
}

/** Changes orders in such a way. They have to be sent again. */
export async function changeBeside(db: Sql, ids: readonly number[], change: Beside): Promise<void> {
  const last = Date.now();
  // What is remembered of other orders stays only as long as they are unsent.
  const documents = await db.select<DocumentiRow>(sql`
    SELECT * FROM documenti WHERE id_app IN ${oneOf(ids)} OR (modificato_sn = 'S' AND id_app IN ${oneOf(Object.keys(changes.value).map(Number))})`);
  changes.value = Object.fromEntries(documents.flatMap((document) => {
    const { id_app, modificato_sn, whenlog: copy } = document;
    const known = modificato_sn === 'S' ? besideOf(document) : { columns: [], copy, last };
    if (!known) return [];
    const columns = new Set([...known.columns, ...Object.keys(change) as (keyof Beside)[]]);
    return [[id_app, ids.includes(id_app) ? { ...known, last, columns: [...columns] } : known]];
  }));
  await update(db, 'documenti', { ...change, modificato_sn: 'S', tentato_invio: 'N', whenlog: last }, sql`id_app IN ${oneOf(ids)}`);
}
