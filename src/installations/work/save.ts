// Stores and deletes rows of work. The change is sent while the user goes on working: on a bad line that can take minutes.
import type { CaseListRow } from '#cases/case.ts';
import { bringBack } from '#cases/download/purge.ts';
import type { Sql } from '#database/database.ts';
import { insertOne, update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { editedWork } from './late-changes.ts';
import { columnsOf, combined, entriesOf, type Entries, type WorkWithSerials } from './rules/entries.ts';
import type { WorkRow } from './rules/work-row.ts';
import { storeSerials, withSerials } from './serials.ts';
import { idsOfNewWork, sendWaitingWork } from './upload.ts';

/** Stores a row of a case with its serial numbers. */
export async function idImp_salvaRicambio(db: Sql, head: CaseListRow, row: WorkRow, serials: readonly string[] = []): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    return store(db, row, serials);
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`, 10_000);
}

async function store(db: Sql, row: WorkRow, serials: readonly string[] = []): Promise<number> {
  const { there, onServer } = await copyOf(db, row);
  const entered = entriesOf({
    ...row, id_articolo: Number(row.article?.id_articolo ?? 0), des_deposito: row.des_deposito?.trim(), matricole: JSON.stringify(serials.filter(Boolean)),
  });
  const entries = there ? onto(there, entered, row.begun, serials.length) : entered;
  const columns = { ...columnsOf(entries), id_pratica_t: row.id_pratica_t, whenlog: Date.now() };
  const id = there?.id_pratica_art_app ?? await insertOne(db, 'pratiche_art', { ...columns, id_pratica_art: onServer });
  if (there) await update(db, 'pratiche_art', columns, sql`id_pratica_art_app = ${id}`);
  if (there) await editedWork.note(db, there, { ...entries, whenlog: columns.whenlog });
  else if (onServer && row.begun) await editedWork.set(db, { ...columns, id_pratica_art_app: id } as WorkWithSerials, serials.some(Boolean) ? row.begun : { ...row.begun, matricole: entered.matricole }); // it had left the device with its case
  if (entries.matricole === entered.matricole) await storeSerials(db, id, serials);
  return id;
}

/**
 * The entries of a stored row with what the user has changed since its form began. The serial numbers have a form of their own: it has just asked for one for each of the
 * `pieces`, and began with those that are stored.
 */
function onto(there: WorkWithSerials, entered: Entries, begun: Entries | undefined, pieces: number): Entries {
  const now = entriesOf(there);
  return combined(entered, now, [begun && { ...begun, matricole: JSON.stringify((JSON.parse(now.matricole) as string[]).slice(0, pieces)) }]);
}

/**
 * A row as it is now, and its id on the server. Since it was opened, the server may have given it that id, and a synchronisation may have removed it with its case, and
 * brought it back under another id here.
 */
async function copyOf(db: Sql, { id_pratica_art_app: key, id_pratica_art }: WorkRow): Promise<{ readonly there: WorkWithSerials | undefined; readonly onServer: number | null }> {
  const onServer = id_pratica_art ?? idsOfNewWork.get(key ?? 0) ?? null;
  const [there] = await db.select<WorkWithSerials>(sql`SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_art_app = ${key} OR id_pratica_art = ${onServer}`);
  return { there, onServer };
}

/** Deletes a row of a case. It is only marked until the server has deleted it, because an upload may just be giving it its id there. */
export async function idImp_eliminaRicambio(db: Sql, head: CaseListRow, row: WorkRow): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    const id = (await copyOf(db, row)).there?.id_pratica_art_app ?? await store(db, row);
    await update(db, 'pratiche_art', { sn_eliminato: 'S' }, sql`id_pratica_art_app = ${id}`);
    return id;
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`);
}
