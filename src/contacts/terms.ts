// The tables with what is agreed with customers and prospects, and with where the goods go.
import type { Sql } from '#database/database.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import { consigneeColumns, divisionLists, termColumns, type Columns, type CommercialInfo, type Consignees } from './commercial-info.ts';
import type { Kind } from './person.ts';

type Id = string | number;
type Members = Readonly<Record<string, any>>;

const lists = Object.entries(divisionLists);

/** Stores terms and consignees in the place of what the same customers and prospects had in this company. */
export async function device_inserisciSogAddInfo(db: Sql, company: number, records: readonly CommercialInfo[], consignees: readonly Consignees[] = []): Promise<void> {
  const ofCustomers = records.filter(({ idProsp }) => !idProsp);
  const prospects = records.flatMap(({ idProsp }) => idProsp || []);
  await db.transaction(async (db) => {
    await removeTerms(db, company, ofCustomers.map(({ idsgg }) => idsgg!));
    await db.run(sql`DELETE FROM info_com WHERE id_ditta = ${company} AND idProsp IN ${oneOf(prospects)}`);
    await db.run(sql`DELETE FROM destinatari WHERE id_ditta = ${company} AND id_sogg IN ${oneOf(consignees.map(({ idsgg }) => idsgg))}`);
    await insert(db, sql`info_com`, termColumns, company, records);
    for (const [list, { table, columns, nested = '' }] of lists) {
      const elements = ofCustomers.flatMap((record: Members) => (record[list] ?? []).map((element: Members) => ({ ...element, ...element[nested], idsgg: record.idsgg })));
      await insert(db, table, { id_sogg: 'idsgg', ...columns }, company, elements);
    }
    await insert(db, sql`destinatari`, { id_sogg: 'idsgg', ...consigneeColumns }, company,
      consignees.flatMap(({ idsgg, iddest }) => iddest.map((consignee) => ({ ...consignee, idsgg }))));
  });
}

/** Removes the terms of customers, not those of the prospects who have the same. */
export async function removeTerms(db: Sql, company: number, customers: readonly Id[]): Promise<void> {
  await db.run(sql`DELETE FROM info_com WHERE id_ditta = ${company} AND idProsp IS NULL AND id_sogg IN ${oneOf(customers)}`);
  for (const [, { table }] of lists) await db.run(sql`DELETE FROM ${table} WHERE id_ditta = ${company} AND id_sogg IN ${oneOf(customers)}`);
}

/** An element without its id is left out; percentages that are missing are 0. */
async function insert(db: Sql, table: Query, columns: Columns, company: number, records: readonly object[]): Promise<void> {
  const valueOf = (record: Members, [column, member]: [string, string]) => record[member] || (/^p\d$/.test(column) ? 0 : null);
  const entries = Object.entries(columns);
  await db.runMany(`INSERT OR IGNORE INTO ${table.text} (id_ditta, ${Object.keys(columns).join()}) VALUES (?, ${entries.map(() => '?').join()})`,
    records.map((record) => [company, ...entries.map((entry) => valueOf(record, entry))]));
}

/** The terms of a customer by his `id_sogg`, or of a prospect by his `id_qel`; empty when there are none. */
export async function readTerms(db: Sql, company: number, kind: Kind, id: Id | null): Promise<CommercialInfo> {
  const isOwner = kind === 'P' ? sql`idProsp = ${id}` : sql`idProsp IS NULL AND id_sogg = ${id}`;
  const [terms] = await read<CommercialInfo>(db, sql`info_com`, termColumns, sql`id_ditta = ${company} AND ${isOwner}`);
  if (!terms) return {};
  const record: Record<string, unknown> = { ...terms, idsgg: String(terms.idsgg) };
  for (const [list, { table, columns, nested }] of kind === 'P' ? [] : lists) {
    const elements = await read<Members>(db, table, columns, sql`id_ditta = ${company} AND id_sogg = ${id}`);
    if (elements.length > 0) record[list] = nested ? elements.map((element) => withPercentages(element, nested)) : elements;
  }
  return record;
}

const read = <T>(db: Sql, table: Query, columns: Columns, condition: Query): Promise<T[]> => {
  const selected = Object.entries(columns).map(([column, member]) => `${column} AS ${member}`).join();
  return db.select(sql`SELECT ${{ text: selected, params: [] }} FROM ${table} WHERE ${condition} ORDER BY rowid`);
};

const withPercentages = ({ p1, p2, p3, descsconto, ...element }: Members, nested: string): Members => ({ ...element, [nested]: { p1, p2, p3, descsconto } });
