// Stores the tables of delivery dates. They are for companies that deliver in periods of ten days.
import { asCode, asNumber, asText, listOf, needed, recordOf, type Reader } from '#base/reading.ts';
import { cut } from '#core/server/blocks.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { Tables } from '#database/rows.ts';
import { oneOf, sql, type Parameter, type Query } from '#database/sql.ts';

interface List {
  readonly table: keyof Tables;
  /** The columns with the server's fields. */
  readonly columns: Readonly<Record<string, readonly [field: string, reader: Reader<string | number>]>>;
  /** The columns that tell one record from another. A new record replaces the stored one. */
  readonly key: readonly string[];
  /** Articles can belong to several companies, and their delivery tables don't name one. New records of an article replace all that this company uses. */
  readonly ofArticles?: true;
  /** Whether the list is always complete. Of the others the server sends what has changed. */
  readonly whole?: true;
}

const [code, article] = [needed(asCode), ['ida', needed(asCode)]] as const;

const lists = {
  /** The dates of each table; "A" means that one is open. */
  orddeca: {
    table: 'ord_decadi', key: ['cod_tab_consegne', 'd_consegna'],
    columns: { cod_tab_consegne: ['ctc', code], d_consegna: ['dco', needed(asNumber)], descrizione: ['des', asText], stato: ['sta', asCode] },
  },
  /** The account that must have enough for a table, and the table that applies when it hasn't. */
  tab_decadi: { table: 'tab_decadi', key: ['cod_decade'], columns: { cod_decade: ['ctc', code], cod_campo_cont: ['ccc', asCode], cod_tab_cons_alt: ['ctca', asCode] } },
  /** The tables of types of documents, of articles, and of articles in one colour. */
  ord_tp_decadi: {
    table: 'ord_tp_dec', key: ['cod_doc'],
    columns: { cod_doc: ['ctc', code], cod_tab_consegne: ['ctco', asCode], tp_priorita: ['tpp', asCode], cod_campo_cont: ['ccn', asCode], cod_tab_cons_alt: ['ctca', asCode] },
  },
  art_tp_dec: { table: 'art_tp_dec', key: ['id_articolo'], columns: { id_articolo: article, cod_tab_consegne: ['cta', asCode] }, ofArticles: true },
  art_tp_dec_col: {
    table: 'art_tp_dec_col', key: ['id_articolo', 'id_colore'], columns: { id_articolo: article, id_colore: ['idc', asCode], cod_tab_consegne: ['cta', asCode] },
    ofArticles: true, whole: true,
  },
} satisfies Record<string, List>;

type Records = readonly Readonly<Record<string, Parameter>>[];

/** Reads a list. In each record `whe` is the time of its last change. */
const readerOf = ({ columns, key }: List): Reader<Records> =>
  listOf(recordOf({ ...Object.fromEntries(Object.values(columns)), whe: asNumber }) as Reader<Records[number]>, ...key.map((column) => columns[column]![0]));

/** The lists as the server sends them. */
export const deliveryTables = Object.fromEntries(Object.entries<List>(lists).map(([member, list]) => [member, readerOf(list)])) as Readonly<Record<keyof typeof lists, Reader<Records>>>;
type DeliveryTables = { readonly [Member in keyof typeof lists]?: Records | undefined };

/** Whether a company has delivery tables. If not, their changes are not enough: it may deliver in periods since today. */
export const hasDeliveryTables = async (db: Sql, company: number): Promise<boolean> => (await db.select(sql`
  SELECT 1 FROM ord_decadi WHERE cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}) LIMIT 1`)).length > 0;

/** Stores what has changed in the delivery tables of a company or, with `full`, replaces them. The server leaves out empty lists. */
export async function storeDeliveryTables(db: Sql, company: number, sent: DeliveryTables, full: boolean): Promise<void> {
  const [{ cod_ditta } = { cod_ditta: '' }] = await db.select<{ cod_ditta: string }>(sql`SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}`);
  for (const [member, { table, columns, key, ofArticles, whole }] of Object.entries<List>(lists)) {
    const records = sent[member as keyof DeliveryTables] ?? [];
    const rows = records.map((record): Record<string, Parameter> => ({
      ...Object.fromEntries(Object.entries(columns).map(([column, [field]]) => [column, record[field] ?? null])),
      ...(!ofArticles && { cod_ditta }), whenlog: record.whe ?? null,
    }));
    const [name, same] = [{ text: table, params: [] }, ['cod_ditta', ...key]];
    if (full || whole) await db.run(sql`DELETE FROM ${name} WHERE ${ofArticles ? articlesOnlyOf(company) : sql`cod_ditta = ${cod_ditta}`}`);
    for (const block of cut(rows, 1000)) {
      if (ofArticles) await db.run(sql`DELETE FROM ${name} WHERE id_articolo IN ${oneOf(block.map((row) => row['id_articolo'] as string))} AND ${isUsedBy(cod_ditta)}`);
      else await db.runMany(`DELETE FROM ${table} WHERE ${same.map((column) => `${column} = ?`).join(' AND ')}`, block.map((row) => same.map((column) => row[column]!)));
    }
    for (const block of cut(rows, 1000)) await insert(db, table, block);
  }
}

/** The condition for the tables of articles that count in a company, given by its code. They name no company, but a table of others has dates only there. */
export const isUsedBy = (cod_ditta: string): Query => sql`
  ifnull(cod_tab_consegne, '') NOT IN (SELECT cod_tab_consegne FROM ord_decadi GROUP BY cod_tab_consegne HAVING NOT max(cod_ditta = ${cod_ditta}))`;

/** Articles that no other company needs for its deliveries. */
const articlesOnlyOf = (company: number): Query => sql`id_articolo NOT IN (
  SELECT id_articolo FROM articoli
  WHERE id_az_mrv IN (SELECT id_az_mrv FROM cfg_prop WHERE codice = 'GEDEC' AND trim(valore) = 'S' AND id_az_mrv <> ${company}))`;
