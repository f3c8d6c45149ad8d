// Stores and deletes rows of work. The change is sent while the user goes on working: on a bad line that can take minutes.
import type { CaseListRow } from '#cases/case.ts';
import { bringBack } from '#cases/download/purge.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { amountsOf, type WorkRow } from './rules/work-row.ts';
import { idsOnServer, sendWaitingWork } from './upload.ts';

/** Stores a row of a case with its serial numbers. */
export async function idImp_salvaRicambio(db: Sql, head: CaseListRow, row: WorkRow, serials: readonly string[] = []): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    const id = await store(db, row);
    await db.run(sql`DELETE FROM pratiche_art_matr WHERE id_pratica_art_app = ${id}`);
    await insert(db, 'pratiche_art_matr', serials.map((matricola) => ({ id_pratica_art_app: id, matricola })));
    return id;
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`, 10_000);
}

async function store(db: Sql, row: WorkRow): Promise<number> {
  const { here, onServer } = await idsOf(db, row);
  if (here) await update(db, 'pratiche_art', columnsOf(row), sql`id_pratica_art_app = ${here}`);
  return here ?? insertOne(db, 'pratiche_art', { ...columnsOf(row), id_pratica_art: onServer });
}

/**
 * The ids that a row has now. Since it was opened, the server may have given it the one there, and a synchronisation may have removed it with its case, and brought
 * it back under another id here.
 */
async function idsOf(db: Sql, { id_pratica_art_app: key, id_pratica_art }: WorkRow): Promise<{ readonly here?: number; readonly onServer: number | null }> {
  const onServer = id_pratica_art ?? idsOnServer.get(key ?? 0) ?? null;
  const [there] = await db.select<{ here: number }>(sql`SELECT id_pratica_art_app AS here FROM pratiche_art WHERE id_pratica_art_app = ${key} OR id_pratica_art = ${onServer}`);
  return { ...there, onServer };
}

/** The columns that the user can change. Zero and an empty text are stored as NULL. Whether the row is in a document only the server says. */
function columnsOf(row: WorkRow): NewRow<'pratiche_art'> {
  const { gross, net } = amountsOf(row);
  const { article, des_deposito, sn_garanzia } = row;
  const others = [
    'data_operazione', 'um', 'qta', 'ora_inizio', 'ora_fine', 'des_art_sost', 'tot_costo_standard', 'tipo_rigo', 'costo_unitario', 'importo', 'id_pratica_t', 'id_pratica_imp_r',
    'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_utente', 'id_iva', 'cod_deposito', 'note_pub', 'note', 'info_1', 'rif_id_doc_r',
  ] as const satisfies (keyof WorkRow)[];
  return {
    ...Object.fromEntries(others.map((column) => [column, row[column] || null])), id_articolo: Number(article?.id_articolo ?? 0), // only a row that is deleted may have none
    imp_netto_rigo: Number(net) ? net : null, tot_ricambi: Number(gross) ? gross : null, des_sconto: null, des_deposito: des_deposito?.trim() || null,
    sn_garanzia, sn_modificato: 'S', whenlog: Date.now(),
  };
}

/** Deletes a row of a case. It is only marked until the server has deleted it, because an upload may just be giving it its id there. */
export async function idImp_eliminaRicambio(db: Sql, head: CaseListRow, row: WorkRow): Promise<void> {
  const id = await db.transaction(async (db) => {
    await bringBack(db, head);
    const id = (await idsOf(db, row)).here ?? await store(db, row);
    await update(db, 'pratiche_art', { sn_eliminato: 'S' }, sql`id_pratica_art_app = ${id}`);
    return id;
  });
  void sendWaitingWork(db, head.id_ditta!, sql`id_pratica_art_app = ${id}`);
}
