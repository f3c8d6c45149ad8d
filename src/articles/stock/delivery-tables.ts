// Stores the tables of delivery dates. They are for companies that deliver in periods of ten days.
import { cut } from '#core/server/blocks.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { Tables } from '#database/rows.ts';
import { sql, type Parameter, type Query } from '#database/sql.ts';

interface List {
  readonly table: keyof Tables;
  /** The columns with the server's fields. */
  readonly columns: Readonly<Record<string, string>>;
  /** New records replace all stored ones that have the same values in these columns. */
  readonly key: readonly string[];
  /** Articles can belong to several companies, and their delivery tables don't name one. */
  readonly ofArticles?: true;
  /** Whether the list is always complete. Of the others the server sends what has changed. */
  readonly whole?: true;
}

const lists = {
  /** The dates of each table; "A" means that one is open. */
  orddeca: {
    table: 'ord_decadi', key: ['cod_tab_consegne', 'd_consegna'],
    columns: { cod_tab_consegne: 'ctc', d_consegna: 'dco', descrizione: 'des', stato: 'sta' },
  },
  /** The account that must have enough for a table, and the table that applies when it hasn't. */
  tab_decadi: { table: 'tab_decadi', key: ['cod_decade'], columns: { cod_decade: 'ctc', cod_campo_cont: 'ccc', cod_tab_cons_alt: 'ctca' } },
  /** The tables of types of documents, of articles, and of articles in one colour. */
  ord_tp_decadi: {
    table: 'ord_tp_dec', key: ['cod_doc'],
    columns: { cod_doc: 'ctc', cod_tab_consegne: 'ctco', tp_priorita: 'tpp', cod_campo_cont: 'ccn', cod_tab_cons_alt: 'ctca' },
  },
  art_tp_dec: { table: 'art_tp_dec', key: ['id_articolo'], columns: { id_articolo: 'ida', cod_tab_consegne: 'cta' }, ofArticles: true },
  art_tp_dec_col: {
    table: 'art_tp_dec_col', key: ['id_articolo'], columns: { id_articolo: 'ida', id_colore: 'idc', cod_tab_consegne: 'cta' }, ofArticles: true, whole: true,
  },
} satisfies Record<string, List>;

/** The lists as the server sends them. In each record `whe` is the time of its last change. */
export type DeliveryTables = { readonly [Member in keyof typeof lists]: readonly Readonly<Record<string, Parameter>>[] };

/** Whether a company has delivery tables. If not, their changes are not enough: it may deliver in periods since today. */
export const hasDeliveryTables = async (db: Sql, company: number): Promise<boolean> => (await db.select(sql`
  SELECT 1 FROM ord_decadi WHERE cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}) LIMIT 1`)).length > 0;

/** Stores what has changed in the delivery tables of a company or, with `full`, replaces them. The server leaves out empty lists. */
export async function storeDeliveryTables(db: Sql, company: number, sent: Partial<DeliveryTables>, full: boolean): Promise<void> {
  const [{ cod_ditta } = { cod_ditta: '' }] = await db.select<{ cod_ditta: string }>(sql`SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}`);
  for (const [member, { table, columns, key, ofArticles, whole }] of Object.entries<List>(lists)) {
    const records = sent[member as keyof DeliveryTables] ?? [];
    const rows = records.map((record): Record<string, Parameter> => ({
      ...Object.fromEntries(Object.entries(columns).map(([column, field]) => [column, record[field] ?? null])),
      ...(!ofArticles && { cod_ditta }), whenlog: record.whe ?? null,
    }));
    const same = ofArticles ? key : ['cod_ditta', ...key];
    if (full || whole) await db.run(sql`DELETE FROM ${{ text: table, params: [] }} WHERE ${ofArticles ? articlesOnlyOf(company) : sql`cod_ditta = ${cod_ditta}`}`);
    for (const block of cut(rows, 1000)) {
      await db.runMany(`DELETE FROM ${table} WHERE ${same.map((column) => `${column} = ?`).join(' AND ')}`, block.map((row) => same.map((column) => row[column]!)));
    }
    for (const block of cut(rows, 1000)) await insert(db, table, block);
  }
}

/** Articles that no other company needs for its deliveries. */
const articlesOnlyOf = (company: number): Query => sql`id_articolo NOT IN (
  SELECT id_articolo FROM articoli
  WHERE id_az_mrv IN (SELECT id_az_mrv FROM cfg_prop WHERE codice = 'GEDEC' AND trim(valore) = 'S' AND id_az_mrv <> ${company}))`;
