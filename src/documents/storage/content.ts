// What the user and the office both change in an order, in a form in which the device's order and the server's copy can be compared.
import { md5 } from 'js-md5';
import type { Sql } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { enteredColumns, type EnteredColumn } from '../entered-column.ts';
import type { Note } from '../note.ts';
import { articlesOf, type Articles } from './articles.ts';
import { readNotes } from './notes.ts';
import { rowsThere, rowsWithSizes, type DocumentRecord, type Row } from './record.ts';

/** Each member of these records counts for itself. */
export interface Content extends Articles {
  /** What is entered in the header, and what the notes are recognised by. They count as one. */
  readonly header: Readonly<Pick<DocumentiRow, EnteredColumn>> & { readonly note: string };
}

/** An order, or the server's copy, with the rows that say its content. */
export interface Whole { readonly content: Content; readonly rows: readonly Row[] }

/** An address and a payment change as a whole. */
export const groups: readonly (readonly EnteredColumn[])[] = [['id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc'], ['cod_pag', 'des_pag']];

const priced = ['cod_pag', 'p_sco1', 'p_sco2', 'p_sco3'] as const;

/** Whether something of this counts for the totals. */
export const isPriced = (content: object): boolean => ['rows', ...priced].some((name) => name in content);

/** What the customer signs beside the rows. */
export const signed = [...priced, 'des_pag', 'dt_cons'] as const;

const wholeFrom = (header: NewRow<'documenti'>, rows: readonly Row[], notes: readonly Note[]): Whole => ({
  rows,
  content: {
    ...articlesOf(rows),
    header: {
      ...Object.fromEntries(enteredColumns.map((column) => [column, header[column] || null])) as Pick<DocumentiRow, EnteredColumn>,
      note: md5(JSON.stringify(notes.map(({ tipo, descr }) => [tipo, descr]))),
    },
  },
});

/** An order on the device. */
export const wholeOf = async (db: Sql, order: DocumentiRow): Promise<Whole> => wholeFrom(order, await rowsWithSizes(db, order.id_app), await readNotes(order.id_app));

export const contentOf = async (db: Sql, order: DocumentiRow): Promise<Content> => (await wholeOf(db, order)).content;

/** The server's copy, whose header is given as it would be stored. */
export const wholeThere = (header: NewRow<'documenti'>, record: DocumentRecord): Whole =>
  wholeFrom(header, rowsThere(record, header.id_mrv ?? null), record.righe_note ?? []);
