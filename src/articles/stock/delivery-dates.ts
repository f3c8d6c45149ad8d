// The dates on which articles can be delivered. Companies that deliver in periods of ten days have tables of such dates.
import { big, type Amount } from '#base/amount.ts';
import { daysAfter } from '#base/dates.ts';
import { getCodiceDitta, getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { OrdTpDecRow, TabDecadiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { firstDelivery } from '#documents/rows/delivery.ts';
import { NO_COLOUR } from '../rules/sizes.ts';
import type { DeliveryDate } from './rules/arrivals.ts';

/** The open dates of a table, and its code. */
export interface Deliveries { readonly decadi: readonly DeliveryDate[]; readonly cod_decadi: string }

type Quantity = Amount | number | string;

/** The quantities of a colour by size. Without sizes there is only `qta`. */
type Sizes = Readonly<Record<string, { readonly qta: Quantity }>>;

/** What is to be delivered. */
interface Wanted {
  readonly article?: string;
  readonly colour?: string | null;
  readonly quantity?: Quantity;
  readonly sizes?: Sizes;
}

/** The order in which the current table comes first. Earlier versions of the app kept former tables, too. */
const latest = sql`whenlog DESC, rowid`;

/** Finds the table of delivery dates for a type of documents. An article, or one of its colours, can have a table of its own. Without any it is empty. */
export async function idDec_getCodDecadi(db: Sql, type: string, { article, colour }: Wanted = {}): Promise<string> {
  const [found] = await db.select<OrdTpDecRow>(sql`
    SELECT * FROM ord_tp_dec WHERE cod_doc = ${type} AND cod_ditta = ${getCodiceDitta()} ORDER BY ${latest} LIMIT 1`);
  if (!found || !article) return found?.cod_tab_consegne ?? '';
  const first = async (rows: Query): Promise<string | null | undefined> =>
    (await db.select<{ code: string | null }>(sql`SELECT cod_tab_consegne AS code FROM ${rows} ORDER BY ${latest} LIMIT 1`))[0]?.code;
  return (found.tp_priorita === 'V' && colour && await first(sql`art_tp_dec_col WHERE id_articolo = ${article} AND id_colore = ${colour}`))
    || await first(sql`art_tp_dec WHERE id_articolo = ${article}`)
    || found.cod_tab_consegne || '';
}

/** Finds the open dates of a table from a time on. If its account has too little of what is wanted, they are those of the table that replaces it. */
export async function idDec_searchDateDisponibili(db: Sql, table: string, from = 0, wanted: Wanted = {}): Promise<Deliveries> {
  const tried = new Set(['']);
  let code = table;
  while (!tried.has(code)) {
    tried.add(code);
    const [found] = await db.select<TabDecadiRow>(sql`
      SELECT * FROM tab_decadi WHERE cod_decade = ${code} AND cod_ditta = ${getCodiceDitta()} ORDER BY rowid LIMIT 1`);
    if (!found?.cod_campo_cont || await isEnough(db, found.cod_campo_cont, wanted)) {
      const decadi = await db.select<DeliveryDate>(sql`
        SELECT d_consegna AS data, descrizione AS descr FROM ord_decadi
        WHERE cod_tab_consegne = ${code} AND cod_ditta = ${getCodiceDitta()} AND stato = 'A' AND d_consegna >= ${from} ORDER BY d_consegna`);
      return { decadi, cod_decadi: code };
    }
    code = found.cod_tab_cons_alt ?? '';
  }
  return { decadi: [], cod_decadi: '' };
}

/** Whether an account has as much as is wanted, in all warehouses together. */
async function isEnough(db: Sql, account: string, { article, colour, quantity = 0, sizes = {} }: Wanted): Promise<boolean> {
  const bySize = Object.entries(sizes).filter(([size]) => size !== 'qta');
  const quantities = bySize.length > 0 ? bySize.map(([size, { qta }]) => ({ size, qta })) : [{ size: '', qta: quantity }];
  for (const { size, qta } of quantities) {
    if (big(qta).lte(0)) continue;
    const [stock] = await db.select<{ valore: Amount | null }>(sql`
      SELECT valore FROM magazzino
      WHERE id_articolo = ${article ?? ''} AND id_az_mrv = ${getIdDitta()} AND cod_dep = '*' AND cod_cont = ${account}
        ${size ? sql`AND id_taglia = ${size}` : sql``} ${colour && colour !== NO_COLOUR ? sql`AND id_colore = ${colour}` : sql``} ORDER BY id LIMIT 1`);
    if (big(stock?.valore ?? 0).lt(big(qta))) return false;
  }
  return true;
}

/** Finds the open dates from a time on for an article in a document of this type. Without a quantity it is checked whether there is any. */
export const idDec_getDecadiDispPerRigaDoc = async (db: Sql, type: string, from: number, wanted: Wanted): Promise<Deliveries> =>
  idDec_searchDateDisponibili(db, await idDec_getCodDecadi(db, type, wanted), from, { ...wanted, quantity: Number(wanted.quantity) ? wanted.quantity! : 1 });

/** What delivery depends on in a document. */
type Terms = Pick<DocumentHeader, 'cod_doc' | 'dt_ord' | 'DTCLC' | 'cod_decade'>;

/** The days between an order and its first delivery, or 0. */
const delay = ({ DTCLC }: Terms): number => Math.max(0, DTCLC ?? 0);

/** The date that new goods get: the wanted one if the document has the same table and it is not too early, otherwise the first open one. */
function dateFor({ cod_decade }: Terms, { decadi: [first], cod_decadi }: Deliveries, wanted: number): number | null {
  if (!first) return null;
  return cod_decade === cod_decadi && wanted >= first.data ? wanted : first.data;
}

/** A row for an article without colours and sizes. */
interface PlainRow { readonly id_articolo: string; readonly qta: Quantity; readonly dt_consegna?: number | null }

/**
 * Gives a new row its delivery dates and, unless it has one, the date of its delivery. `earliest` is the first day that the user may choose. A company without
 * delivery dates leaves the row as it is.
 */
export async function idDec_calcolaDecadiNuovaRigaNoTC<Row extends PlainRow>(db: Sql, header: Terms, row: Row): Promise<{ row: Row & Partial<Deliveries>; earliest?: number | undefined }> {
  if (setting('DTCON') !== 'S') return { row };
  const from = daysAfter(Date.now(), delay(header));
  const wanted = { article: row.id_articolo, quantity: row.qta };
  const deliveries = await idDec_searchDateDisponibili(db, await idDec_getCodDecadi(db, header.cod_doc, wanted), from, wanted);
  const dated = { ...row, ...deliveries, dt_consegna: row.dt_consegna || dateFor(header, deliveries, from) };
  return { row: dated, earliest: firstDelivery(header) };
}

/** One colour of a row, or the row itself if the article has only sizes. */
interface ColourEntry {
  readonly id_colore: string | number;
  readonly qtaTot: Quantity;
  readonly taglie: Sizes;
  readonly dt_cons?: number | null;
  readonly cod_decadi?: string;
}

interface WantedColour {
  readonly article: string;
  readonly entry: ColourEntry;
  /** The first time that counts. */
  readonly from: number;
}

const deliveriesOf = (db: Sql, { cod_doc }: Terms, { article, entry: { id_colore, qtaTot, taglie }, from }: WantedColour): Promise<Deliveries> =>
  idDec_getDecadiDispPerRigaDoc(db, cod_doc, from, { article, colour: id_colore ? String(id_colore) : null, quantity: qtaTot, sizes: taglie });

/** Finds what a new colour of a row gets: its delivery dates from a time on and, unless it has one, the date of its delivery. */
export async function idDec_calcolaDecadiNuovaRigaTC(db: Sql, header: Terms, wanted: WantedColour): Promise<Deliveries & Pick<ColourEntry, 'dt_cons'>> {
  const deliveries = await deliveriesOf(db, header, wanted);
  return wanted.entry.dt_cons ? deliveries : { ...deliveries, dt_cons: dateFor(header, deliveries, daysAfter(header.dt_ord, delay(header))) };
}

/**
 * Finds what changes in a colour of a row when the user chooses another date for its delivery (`from`). If another table applies from then on, its first open
 * date replaces the chosen one; without any there is no date.
 */
export async function idDec_ricalcolaDecadiRigaTC(db: Sql, header: Terms, wanted: WantedColour): Promise<{ readonly dt_cons: number | null } & Partial<Deliveries>> {
  const deliveries = await deliveriesOf(db, header, wanted);
  return deliveries.cod_decadi === wanted.entry.cod_decadi ? { dt_cons: wanted.from } : { ...deliveries, dt_cons: deliveries.decadi[0]?.data ?? null };
}
