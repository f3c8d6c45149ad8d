// The terms of customers and prospects, in the form in which the server sends them and the app reads them, and the tables that store them.
import { lastOfEach } from '#base/last-of-each.ts';
import type { Sql } from '#database/database.ts';
import type { Value } from '#database/engine.ts';
import { insert } from '#database/insert.ts';
import type { CodPagVenRow, DestinatariRow, InfoComRow, IvaDivisioneRow, ScoRVenRow, ScoTVenRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { Kind } from './person.ts';

type Texts<Names extends string> = { readonly [name in Names]?: string | null };

interface Percentages { readonly p1?: number; readonly p2?: number; readonly p3?: number; readonly descsconto?: string | null }

/** The terms of a customer or prospect. Empty members may be missing. */
export interface CommercialInfo extends Texts<
  | 'cdp' | 'ddp' // payment
  | 'sogivid' | 'sogivcod' | 'sogivdes' // VAT
  | 'cds' | 'dds' | 'cdpo' | 'ddpo' | 'cdv' | 'ddv' // shipping, who pays for it, carrier
  | 'st1' | 'st2' | 'st3' | 'sr1' | 'sr2' | 'sr3' // discounts of documents and of their rows
  | 'coddiv' | 'cdep' | 'ddep' // currency and warehouse, of reference customers only
> {
  /** The customer. For a prospect it is the customer whose terms it has. */
  readonly idsgg?: string | number;
  /** The prospect, when the terms belong to one. */
  readonly idProsp?: string | number;
  /** "S" when there is a dispute with the customer. */
  readonly blocco?: string | null;
  readonly agerif?: readonly Agent[];
  // terms that differ between the divisions of the company: payment, discounts, VAT
  readonly cdplv?: readonly Texts<'cdp' | 'ddp' | 'dtd' | 'ded' | 'del'>[];
  readonly scttlv?: readonly (Texts<'dst' | 'ded' | 'del'> & { readonly ist?: string | number; readonly psclvt?: Percentages })[];
  readonly sctrlv?: readonly (Texts<'dsr' | 'ded' | 'del'> & { readonly isr?: string | number; readonly psclvr?: Percentages })[];
  readonly sogivdiv?: readonly (Texts<'ctd' | 'dstd' | 'cddv' | 'codiva' | 'deiva'> & { readonly idiva?: string | number | null })[];
}

export interface Agent { readonly cod: string; readonly rs1: string | null }

/** The consignees of a customer. */
export interface Consignees { readonly idsgg: string | number; readonly iddest: readonly Record<string, string | number | null>[] }

/** The columns of a table, and the member that each one stores. */
type Columns = Readonly<Record<string, string>>;

const termColumns: Columns = {
  id_sogg: 'idsgg', idProsp: 'idProsp', cod_pagamento: 'cdp', des_pagamento: 'ddp', iva_sogg: 'sogivid', cod_iva_sog: 'sogivcod', des_b_iva_sog: 'sogivdes',
  cod_spedizione: 'cds', des_spedizione: 'dds', cod_porto: 'cdpo', des_porto: 'ddpo', cod_vettore1: 'cdv', des_vettore1: 'ddv', blocco_contenzioso: 'blocco',
  id_sco_t_p1: 'st1', id_sco_t_p2: 'st2', id_sco_t_p3: 'st3', id_sco_r_p1: 'sr1', id_sco_r_p2: 'sr2', id_sco_r_p3: 'sr3',
} satisfies Partial<Record<keyof InfoComRow, keyof CommercialInfo>>;

const percentages = { p1: 'p1', p2: 'p2', p3: 'p3', descsconto: 'descsconto' };

interface DivisionList {
  readonly list: keyof CommercialInfo;
  readonly table: 'cod_pag_ven' | 'sco_t_ven' | 'sco_r_ven' | 'iva_divisione';
  readonly columns: Columns;
  /** The member of an element that holds its percentages. */
  readonly nested?: string;
}

const divisionLists: readonly DivisionList[] = [
  {
    list: 'cdplv', table: 'cod_pag_ven',
    columns: { cod_pagamento: 'cdp', des_pagamento: 'ddp', des_tpcls_div: 'dtd', des_div: 'ded', des_lv: 'del' } satisfies Partial<Record<keyof CodPagVenRow, string>>,
  },
  {
    list: 'scttlv', table: 'sco_t_ven', nested: 'psclvt',
    columns: { id_sconto_testa: 'ist', desc_sconto_t: 'dst', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoTVenRow, string>>,
  },
  {
    list: 'sctrlv', table: 'sco_r_ven', nested: 'psclvr',
    columns: { id_sconto_rigo: 'isr', desc_sconto_r: 'dsr', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoRVenRow, string>>,
  },
  {
    list: 'sogivdiv', table: 'iva_divisione',
    columns: {
      cod_tpcls_div: 'ctd', des_tpcls_div: 'dstd', codice_div: 'cddv', id_iva: 'idiva', cod_iva: 'codiva', des_iva: 'deiva',
    } satisfies Partial<Record<keyof IvaDivisioneRow, string>>,
  },
];

const consigneeColumns: Columns = {
  id_destinatario: 'idd', id_soggetto_dest: 'idsd', cod_ditta: 'cdd', tp_soggetto: 'tps', cod_soggetto: 'cds', ragsoc_1: 'rs1', ragsoc_2: 'rs2',
  indirizzo: 'ind', cap: 'cap', localita: 'loc', prov: 'prov', nazione: 'naz', telefono_1: 'tel1', telefono_2: 'tel2', sn_attivo: 'sna',
  partita_iva: 'piva', cod_fiscale: 'cdf', cod_spedizione: 'cdsp', des_spedizione: 'desp', cod_vettore1: 'cdv', des_vettore1: 'ddv',
  cod_porto: 'cdp', des_porto: 'ddp', cod_agente: 'cda', des_agente: 'dda', note: 'not', sn_default: 'snd', cod_indir: 'cdi',
} satisfies Partial<Record<keyof DestinatariRow, string>>;

type Id = string | number;
type Members = Readonly<Record<string, any>>;

/** Stores terms and consignees. They replace those that the same customers and prospects had in this company. */
export async function device_inserisciSogAddInfo(db: Sql, company: number, records: readonly CommercialInfo[], consignees: readonly Consignees[] = []): Promise<void> {
  const ofProspects = lastOfEach(records.filter(({ idProsp }) => idProsp), ({ idProsp }) => String(idProsp));
  const ofCustomers = lastOfEach(records.filter(({ idProsp }) => !idProsp), ({ idsgg }) => String(idsgg));
  await db.transaction(async (db) => {
    await removeTerms(db, company, 'P', ofProspects.map(({ idProsp }) => idProsp!));
    await removeTerms(db, company, 'S', ofCustomers.map(({ idsgg }) => idsgg!));
    await db.run(sql`DELETE FROM destinatari WHERE id_ditta = ${company} AND id_sogg IN ${oneOf(consignees.map(({ idsgg }) => idsgg))}`);
    await store(db, 'info_com', termColumns, company, [...ofProspects, ...ofCustomers]);
    for (const { list, table, columns, nested = '' } of divisionLists) {
      const elements = ofCustomers.flatMap((record: Members) => lastOfEach<Members, string>(record[list] ?? [], JSON.stringify)
        .map((element) => ({ ...element, ...element[nested], idsgg: record.idsgg })));
      await store(db, table, { id_sogg: 'idsgg', ...columns }, company, elements);
    }
    await store(db, 'destinatari', { id_sogg: 'idsgg', ...consigneeColumns }, company,
      consignees.flatMap(({ idsgg, iddest }) => lastOfEach(iddest, ({ idd }) => idd).map((consignee) => ({ ...consignee, idsgg }))));
  });
}

/** Deletes the terms of customers or of prospects. A prospect keeps its own copy of a customer's terms. */
export async function removeTerms(db: Sql, company: number, kind: 'S' | 'P', ids: readonly Id[]): Promise<void> {
  const owner = kind === 'P' ? sql`idProsp` : sql`idProsp IS NULL AND id_sogg`;
  await db.run(sql`DELETE FROM info_com WHERE id_ditta = ${company} AND ${owner} IN ${oneOf(ids)}`);
  if (kind === 'P') return;
  for (const { table } of divisionLists) await db.run(sql`DELETE FROM ${name(table)} WHERE id_ditta = ${company} AND id_sogg IN ${oneOf(ids)}`);
}

type Table = DivisionList['table'] | 'info_com' | 'destinatari';
const name = (table: Table): Query => ({ text: table, params: [] });

/** Stores records in a table. One without its id is left out, and missing percentages are 0. */
const store = (db: Sql, table: Table, columns: Columns, id_ditta: number, records: readonly Members[]): Promise<void> => {
  const valueOf = (record: Members, column: string, member: string): Value => record[member] || (/^p\d$/.test(column) ? 0 : null);
  const rows = records.map((record) => Object.entries(columns).map(([column, member]) => [column, valueOf(record, column, member)]));
  return insert(db, table, rows.map((row) => ({ id_ditta, ...Object.fromEntries(row) })), 'OR IGNORE');
};

/** Reads the terms of a customer by its `id_sogg`, or of a prospect by its `id_qel`. Without any, the answer is empty. */
export async function readTerms(db: Sql, company: number, kind: Kind, id: Id | null): Promise<CommercialInfo> {
  const isOwner = kind === 'P' ? sql`idProsp = ${id}` : sql`idProsp IS NULL AND id_sogg = ${id}`;
  const [[terms], ...ofDivisions] = await Promise.all([
    read<CommercialInfo>(db, 'info_com', termColumns, sql`id_ditta = ${company} AND ${isOwner}`),
    ...(kind === 'P' ? [] : divisionLists).map(async ({ list, table, columns, nested }): Promise<Members> => {
      const elements = await read<Members>(db, table, columns, sql`id_ditta = ${company} AND id_sogg = ${id}`);
      return elements.length > 0 ? { [list]: nested ? elements.map((element) => withPercentages(element, nested)) : elements } : {};
    }),
  ]);
  return terms ? Object.assign({}, terms, { idsgg: String(terms.idsgg) }, ...ofDivisions) as CommercialInfo : {};
}

const read = <T>(db: Sql, table: Table, columns: Columns, condition: Query): Promise<T[]> => {
  const selected = Object.entries(columns).map(([column, member]) => `${column} AS ${member}`).join();
  return db.select(sql`SELECT ${{ text: selected, params: [] }} FROM ${name(table)} WHERE ${condition} ORDER BY rowid`);
};

const withPercentages = ({ p1, p2, p3, descsconto, ...element }: Members, nested: string): Members => ({ ...element, [nested]: { p1, p2, p3, descsconto } });
