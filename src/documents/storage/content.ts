// What the user and the office both change in an order, in a form in which the device's order and the server's copy can be compared.
import { md5 } from 'js-md5';
import type { Sql } from '#database/database.ts';
import type { NewRow } from '#database/insert.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { enteredColumns, type EnteredColumn } from '../entered-column.ts';
import type { Note } from '../note.ts';
import { articlesOf, type Articles, type WithRows } from './articles.ts';
import { readNotes } from './notes.ts';
import { rowsThere, rowsWithSizes, type DocumentRecord, type Row } from './record.ts';

/** Each member counts for itself. `note` is what all notes together are recognised by. */
export type Content = Readonly<Pick<DocumentiRow, EnteredColumn>> & { readonly note: string } & Articles;

/** An address and a payment change as a whole. */
export const groups: readonly (readonly EnteredColumn[])[] = [['id_dest', 'dest_rs1', 'dest_rs2', 'dest_ind', 'dest_loc'], ['cod_pag', 'des_pag']];

const priced = ['cod_pag', 'p_sco1', 'p_sco2', 'p_sco3'] as const;

/** Whether something of this counts for the totals. */
export const isPriced = (content: object): boolean => ['rows', ...priced].some((name) => name in content);

/** What the customer signs besides the rows. */
export const signed: readonly string[] = [...priced, 'des_pag', 'dt_cons'];

const withRows = (header: NewRow<'documenti'>, rows: readonly Row[], notes: readonly Note[]): WithRows<Content> => ({
  rows,
  content: {
    ...Object.fromEntries(enteredColumns.map((column) => [column, header[column] || null])) as Pick<DocumentiRow, EnteredColumn>,
    ...articlesOf(rows), note: md5(JSON.stringify(notes.map(({ tipo, descr }) => [tipo, descr]))),
  },
});

/** What an order says on the device. */
export const contentWithRows = async (db: Sql, order: DocumentiRow): Promise<WithRows<Content>> =>
  withRows(order, await rowsWithSizes(db, order.id_app), await readNotes(order.id_app));

export const contentOf = async (db: Sql, order: DocumentiRow): Promise<Content> => (await contentWithRows(db, order)).content;

/** What the server's copy says. Its header is given as it would be stored. */
export const contentThere = (header: NewRow<'documenti'>, record: DocumentRecord): WithRows<Content> =>
  withRows(header, rowsThere(record, header.id_mrv ?? null), record.righe_note ?? []);
