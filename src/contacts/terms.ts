// The terms of customers and prospects, in the form in which the server sends them and the app reads them, and the tables that store them.
import { lastOfEach } from '#base/last-of-each.ts';
import { asCode, asFlag, asId, asNumber, asText, listOf, needed, recordOf, unlessZero, type Read, type Reader } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import type { CodPagVenRow, DestinatariRow, InfoComRow, IvaDivisioneRow, ScoRVenRow, ScoTVenRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { Kind } from './person.ts';

export const agentRecord = recordOf({ cod: needed(asCode), rs1: asText });
export type Agent = Read<typeof agentRecord>;

const percentagesRecord = recordOf({ p1: asNumber, p2: asNumber, p3: asNumber, descsconto: asText });

/** The number 0 stands for no discount. The text "0" is a discount of 0%, which the card shows. */
const asDiscount: Reader<string> = (sent, odd) => asCode(sent || undefined, odd);

/** The members of a customer's or prospect's terms. */
export const termMembers = {
  /** The customer. For a prospect it is the customer whose terms it has. */
  idsgg: asId,
  /** The prospect, when the terms belong to one. */
  idProsp: unlessZero,
  /** The payment terms. */
  cdp: asCode,
  ddp: asText,
  /** The VAT code. */
  sogivid: asId,
  sogivcod: asCode,
  sogivdes: asText,
  /** How goods are sent, who pays for it, and the carrier. */
  cds: asCode,
  dds: asText,
  cdpo: asCode,
  ddpo: asText,
  cdv: asCode,
  ddv: asText,
  /** "S" when there is a dispute with the customer. */
  blocco: asCode,
  /** The discounts of documents and of their rows. */
  st1: asDiscount,
  st2: asDiscount,
  st3: asDiscount,
  sr1: asDiscount,
  sr2: asDiscount,
  sr3: asDiscount,
  /** The currency and the warehouse, of reference customers only. */
  coddiv: asCode,
  cdep: asCode,
  ddep: asText,
  agerif: listOf(agentRecord, 'cod'),
  // terms that differ between the divisions of the company: payment, discounts, VAT
  cdplv: listOf(recordOf({ cdp: asCode, ddp: asText, dtd: asText, ded: asText, del: asText }), 'cdp', 'dtd', 'ded', 'del'),
  scttlv: listOf(recordOf({ ist: asNumber, dst: asText, ded: asText, del: asText, psclvt: percentagesRecord }), 'ist', 'ded', 'del'),
  sctrlv: listOf(recordOf({ isr: asNumber, dsr: asText, ded: asText, del: asText, psclvr: percentagesRecord }), 'isr', 'ded', 'del'),
  sogivdiv: listOf(recordOf({ ctd: asCode, dstd: asText, cddv: asCode, idiva: asId, codiva: asCode, deiva: asText }), 'ctd', 'cddv', 'idiva', 'codiva'),
};
export const termsRecord = recordOf(termMembers);
export type CommercialInfo = Read<typeof termsRecord>;

/** An address to which the goods of a customer can be sent. */
export const consigneeRecord = recordOf({
  idd: needed(asNumber),
  /** The customer that it is itself. */
  idsd: unlessZero,
  cdd: asCode,
  tps: asCode,
  cds: asCode,
  rs1: asText,
  rs2: asText,
  ind: asText,
  cap: asCode,
  loc: asText,
  prov: asCode,
  naz: asCode,
  tel1: asText,
  tel2: asText,
  /** "N" when it is no longer used. */
  sna: asFlag,
  piva: asCode,
  cdf: asCode,
  cdsp: asCode,
  desp: asText,
  cdv: asCode,
  ddv: asText,
  cdp: asCode,
  ddp: asText,
  cda: asCode,
  dda: asText,
  not: asText,
  /** "S" for the usual one. */
  snd: asFlag,
  cdi: asCode,
});

/** The consignees of a customer. */
export interface Consignees { readonly idsgg: string; readonly iddest: readonly Read<typeof consigneeRecord>[] }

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
  /** An element without this member, or with 0 there, says nothing. */
  readonly key: string;
  /** The member of an element that holds its percentages. */
  readonly nested?: string;
}

const divisionLists: readonly DivisionList[] = [
  {
    list: 'cdplv', table: 'cod_pag_ven', key: 'cdp',
    columns: { cod_pagamento: 'cdp', des_pagamento: 'ddp', des_tpcls_div: 'dtd', des_div: 'ded', des_lv: 'del' } satisfies Partial<Record<keyof CodPagVenRow, string>>,
  },
  {
    list: 'scttlv', table: 'sco_t_ven', key: 'ist', nested: 'psclvt',
    columns: { id_sconto_testa: 'ist', desc_sconto_t: 'dst', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoTVenRow, string>>,
  },
  {
    list: 'sctrlv', table: 'sco_r_ven', key: 'isr', nested: 'psclvr',
    columns: { id_sconto_rigo: 'isr', desc_sconto_r: 'dsr', des_div: 'ded', des_lv: 'del', ...percentages } satisfies Partial<Record<keyof ScoRVenRow, string>>,
  },
  {
    list: 'sogivdiv', table: 'iva_divisione', key: 'codiva',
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
} satisfies Partial<Record<keyof DestinatariRow, keyof Read<typeof consigneeRecord>>>;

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
    for (const { list, table, columns, key, nested = '' } of divisionLists) {
      const elements = ofCustomers.flatMap(({ idsgg, [list]: elements = [] }) => (elements as readonly Members[])
        .filter(({ [key]: value }) => value).map((element) => ({ ...(nested ? withoutNesting(element, nested) : element), idsgg })));
      await store(db, table, { id_sogg: 'idsgg', ...columns }, company, elements);
    }
    await store(db, 'destinatari', { id_sogg: 'idsgg', ...consigneeColumns }, company,
      consignees.flatMap(({ idsgg, iddest }) => iddest.map((consignee) => ({ ...consignee, idsgg }))));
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

/** Stores records in a table. One without its owner is left out. */
const store = (db: Sql, table: Table, columns: Columns, id_ditta: number, records: readonly Members[]): Promise<void> => insert(db, table,
  records.map((record) => ({ id_ditta, ...Object.fromEntries(Object.entries(columns).map(([column, member]) => [column, record[member]])) })), 'OR IGNORE');

/** Reads the terms of a customer by its `id_sogg`, or of a prospect by its `id_qel`. Without any, the answer is empty. */
export async function readTerms(db: Sql, company: number, kind: Kind, id: Id | null): Promise<CommercialInfo> {
  const isOwner = kind === 'P' ? sql`idProsp = ${id}` : sql`idProsp IS NULL AND id_sogg = ${id}`;
  const [[terms], ...ofDivisions] = await Promise.all([
    read(db, 'info_com', termColumns, sql`id_ditta = ${company} AND ${isOwner}`),
    ...(kind === 'P' ? [] : divisionLists).map(async ({ list, table, columns, nested }): Promise<Members> => {
      const elements = await read(db, table, columns, sql`id_ditta = ${company} AND id_sogg = ${id}`);
      return elements.length > 0 ? { [list]: nested ? elements.map((element) => withPercentages(element, nested)) : elements } : {};
    }),
  ]);
  return terms ? termsRecord(Object.assign({}, terms, ...ofDivisions), console.warn)! : {};
}

const read = (db: Sql, table: Table, columns: Columns, condition: Query): Promise<Members[]> => {
  const selected = Object.entries(columns).map(([column, member]) => `${column} AS ${member}`).join();
  return db.select(sql`SELECT ${{ text: selected, params: [] }} FROM ${name(table)} WHERE ${condition} ORDER BY rowid`);
};

/** An element with its percentages among its other members, as its row has them. */
const withoutNesting = (element: Members, nested: string): Members => ({ ...element, p1: 0, p2: 0, p3: 0, ...element[nested] });

/** The element of such a row, as the server sends it. */
const withPercentages = ({ p1, p2, p3, descsconto, ...element }: Members, nested: string): Members => ({ ...element, [nested]: { p1, p2, p3, descsconto } });
