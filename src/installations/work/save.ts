// Stores and deletes rows of work. The change is sent while the user goes on working: on a bad line that can take minutes.
import type { CaseListRow } from '#cases/case.ts';
import { bringBack } from '#cases/download/purge.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update, type NewRow } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { amountsOf, type WorkRow } from './rules/work-row.ts';
import { sendWaitingWork } from './upload.ts';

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
  const [id, columns] = [row.id_pratica_art_app, columnsOf(row)];
  if (id && await update(db, 'pratiche_art', columns, sql`id_pratica_art_app = ${id}`)) return id;
  return insertOne(db, 'pratiche_art', { ...columns, id_pratica_art: row.id_pratica_art }); // a synchronisation may have removed a row that the server knows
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
    ...Object.fromEntries(others.map((column) => [column, row[column] || null])), id_articolo: Number(article!.id_articolo),
    imp_netto_rigo: Number(net) ? net : null, tot_ricambi: Number(gross) ? gross : null, des_sconto: null, des_deposito: des_deposito?.trim() || null,
    sn_garanzia, sn_modificato: 'S', whenlog: Date.now(),
  };
}

/** Deletes a row. It is only marked until the server has deleted it, because an upload may just be giving it its id there. */
export async function idImp_eliminaRicambio(db: Sql, company: number, id: number): Promise<void> {
  await update(db, 'pratiche_art', { sn_eliminato: 'S' }, sql`id_pratica_art_app = ${id}`);
  void sendWaitingWork(db, company, sql`id_pratica_art_app = ${id}`);
}
