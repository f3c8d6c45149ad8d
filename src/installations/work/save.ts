// Stores and deletes rows of work. The change is sent while the user goes on working: on a bad line that can take minutes.
import { combined } from '#base/changes.ts';
import type { CaseListRow } from '#cases/case.ts';
import { bringBack } from '#cases/download/purge.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { columnsOf, entriesOf, groups, isSame, type Entries, type WorkWithSerials } from './rules/entries.ts';
import type { WorkRow } from './rules/work-row.ts';
import { storeSerials, withSerials } from './serials.ts';
import { idsOfNewWork, sendWaitingWork } from './upload.ts';
import { editedWork } from './versions.ts';

/** Stores a row of a case with its serial numbers. */
export async function idImp_salvaRicambio(db: Sql, head: CaseListRow, row: WorkRow, serials: readonly string[] = []): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    return store(db, row, serials);
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`, 10_000);
}

async function store(db: Sql, row: WorkRow, serials: readonly string[]): Promise<number> {
  const there = await copyOf(db, row);
  const entered = entriesOf({
    ...row, id_articolo: Number(row.article?.id_articolo ?? 0), des_deposito: row.des_deposito?.trim(), matricole: JSON.stringify(serials.filter(Boolean)),
  });
  const now = there && entriesOf(there);
  const entries = now ? combined(entered, now, [row.begun && { ...row.begun, matricole: begunSerials(now, serials.length) }], groups) : entered;
  const columns = { ...columnsOf(entries), id_pratica_t: row.id_pratica_t, whenlog: Date.now() };
  const id = there?.id_pratica_art_app ?? await insertOne(db, 'pratiche_art', columns);
  if (now && !isSame(entries, now)) {
    await update(db, 'pratiche_art', columns, sql`id_pratica_art_app = ${id}`);
    await editedWork.note(db, there, { ...entries, whenlog: columns.whenlog });
  }
  if (entries.matricole === entered.matricole) await storeSerials(db, id, serials);
  return id;
}

/** The serial numbers have a form of their own. It has just asked for one for each piece, and began with those that are stored. */
const begunSerials = ({ matricole }: Entries, pieces: number): string => JSON.stringify((JSON.parse(matricole) as string[]).slice(0, pieces));

/**
 * A row as it is now, unless it is new. Since it was opened, the server may have given it an id, and a synchronisation may have removed it with its case. Then it may be
 * back under another id here, or else it comes back as its form began.
 */
async function copyOf(db: Sql, { id_pratica_art_app: key, id_pratica_art, id_pratica_t, begun }: WorkRow): Promise<WorkWithSerials | undefined> {
  const onServer = id_pratica_art ?? idsOfNewWork.get(key ?? 0) ?? null;
  const find = (): Promise<WorkWithSerials[]> => db.select(sql`
    SELECT ${withSerials} FROM pratiche_art w WHERE id_pratica_art_app = ${key} OR id_pratica_art = ${onServer}`);
  const [there] = await find();
  if (there || !onServer || !begun) return there;
  await insert(db, 'pratiche_art', [{ ...columnsOf(begun), id_pratica_t, id_pratica_art: onServer, sn_modificato: 'N' }]);
  return (await find())[0];
}

/** Deletes a row of a case. It is only marked until the server has deleted it, because an upload may just be giving it its id there. */
export async function idImp_eliminaRicambio(db: Sql, head: CaseListRow, row: WorkRow): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    const there = await copyOf(db, row);
    if (there) await update(db, 'pratiche_art', { sn_eliminato: 'S' }, sql`id_pratica_art_app = ${there.id_pratica_art_app}`);
    return there?.id_pratica_art_app ?? null;
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`);
}
