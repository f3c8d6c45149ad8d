// What the user and the office both change in an order, in a form in which the device's order and the server's copy can be compared.
import { md5 } from 'js-md5';
import type { Sql } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import type { DocumentiRow, DocumentiRRow } from '#database/rows.ts';
import { enteredColumns, type EnteredColumn } from '../entered-column.ts';
import type { Note } from '../note.ts';
import { readNotes } from './notes.ts';
import { rowOf, rowsWithSizes, type DocumentRecord } from './record.ts';

export type Content = Readonly<Pick<DocumentiRow, EnteredColumn>> & {
  /** The date of all rows or, if they have several, what these are recognised by. */
  readonly dt_consegna: number | string | null;
  /** What the rows and the notes are recognised by. They count as one each. */
  readonly rows: string;
  readonly note: string;
};

/** An address and a payment change as a whole. */
export const groups: readonly (readonly EnteredColumn[])[] = [['id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc'], ['cod_pag', 'des_pag']];

const priced = ['rows', 'cod_pag', 'p_sco1', 'p_sco2', 'p_sco3'] as const;

/** Whether something of this counts for the totals. */
export const isPriced = (content: object): boolean => priced.some((name) => name in content);

/** What the customer signs. */
export const signed = [...priced, 'des_pag', 'dt_cons', 'dt_consegna'] as const;

export const hasSeveralDates = ({ dt_consegna }: Partial<Content>): boolean => typeof dt_consegna === 'string';

const rowColumns = [
  'id_articolo', 'id_colore', 'qta', 'qt2', 'cod_um', 'cod_um2', 'unitario', 'p1', 'p2', 'p3', 'p4', 'p5', 'p6', 'id_iva', 'des_artsos', 'note', 'tp_movimento', 'tp_prezzo',
  'cod_conf', 'cod_dep',
] as const satisfies readonly (keyof DocumentiRRow)[];

type Row = NewRow<'documenti_r'> & { readonly taglie?: readonly Pick<NewRow<'documenti_r_tg'>, 'id_taglia' | 'qta'>[] | undefined };

/** A server need not keep the order of the rows and sizes that it gets. */
const inAnyOrder = (list: readonly unknown[]): string => JSON.stringify(list.map((one) => JSON.stringify(one)).toSorted());

function contentFrom(header: NewRow<'documenti'>, rows: readonly Row[], notes: readonly Note[]): Content {
  const [date = null, ...others] = new Set(rows.map(({ dt_consegna }) => dt_consegna || null));
  const entered = Object.fromEntries(enteredColumns.map((column) => [column, header[column] || null])) as Pick<DocumentiRow, EnteredColumn>;
  return {
    ...entered, dt_consegna: others.length > 0 ? md5(inAnyOrder(rows.map(({ id_articolo, dt_consegna }) => [id_articolo, dt_consegna]))) : date,
    rows: md5(inAnyOrder(rows.map((row) => [rowColumns.map((column) => row[column] || null), inAnyOrder(row.taglie?.map(({ id_taglia, qta }) => [id_taglia, qta]) ?? [])]))),
    note: md5(JSON.stringify(notes.map(({ tipo, descr }) => [tipo, descr]))),
  };
}

/** The content of an order on the device. */
export const contentOf = async (db: Sql, order: DocumentiRow): Promise<Content> => contentFrom(order, await rowsWithSizes(db, order.id_app), await readNotes(order.id_app));

/** The content of the server's copy, whose header is given as it would be stored. */
export const contentThere = (header: NewRow<'documenti'>, { righe = [], righe_note = [] }: DocumentRecord): Content =>
  contentFrom(header, righe.map((row) => ({ ...rowOf(row, 0, null), taglie: row.taglie })), righe_note);
