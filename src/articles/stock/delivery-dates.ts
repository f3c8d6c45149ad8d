// The dates on which articles can be delivered. Companies that deliver in periods of ten days have tables of such dates.
import { big, type Amount } from '#base/amount.ts';
import { getCodiceDitta, getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { OrdTpDecRow, TabDecadiRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { NO_COLOUR } from '../rules/sizes.ts';
import { isUsedBy } from './delivery-tables.ts';
import type { DeliveryDate } from './rules/arrivals.ts';

/** The open dates of a table, and its code. */
export interface Deliveries { readonly decadi: readonly DeliveryDate[]; readonly cod_decadi: string }

type Quantity = Amount | number | string;

/** The quantities of a colour by size. Without sizes there is only `qta`. */
type Sizes = Readonly<Record<string, { readonly qta: Quantity }>>;

/** What is to be delivered. */
export interface Goods {
  readonly article?: string;
  readonly colour?: string | null;
  readonly quantity?: Quantity;
  readonly sizes?: Sizes;
}

/** The order in which the current table comes first. Earlier versions of the app kept former tables, too. */
const latest = sql`whenlog DESC, rowid`;

/** Finds the table of delivery dates for a type of documents. An article, or one of its colours, can have a table of its own. Without any it is empty. */
export async function idDec_getCodDecadi(db: Sql, type: string, { article, colour }: Goods = {}): Promise<string> {
  const [found] = await db.select<OrdTpDecRow>(sql`
    SELECT * FROM ord_tp_dec WHERE cod_doc = ${type} AND cod_ditta = ${getCodiceDitta()} ORDER BY ${latest} LIMIT 1`);
  if (!found || !article) return found?.cod_tab_consegne ?? '';
  const first = async (rows: Query): Promise<string | null | undefined> =>
    (await db.select<{ code: string | null }>(sql`
      SELECT cod_tab_consegne AS code FROM ${rows} AND ${isUsedBy(getCodiceDitta())} ORDER BY ${latest} LIMIT 1`))[0]?.code;
  return (found.tp_priorita === 'V' && colour && await first(sql`art_tp_dec_col WHERE id_articolo = ${article} AND id_colore = ${colour}`))
    || await first(sql`art_tp_dec WHERE id_articolo = ${article}`)
    || found.cod_tab_consegne || '';
}

/** Finds the open dates of a table from a time on. If its account has too little of what is wanted, they are those of the table that replaces it. */
export async function idDec_searchDateDisponibili(db: Sql, table: string, from = 0, wanted: Goods = {}): Promise<Deliveries> {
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
async function isEnough(db: Sql, account: string, { article, colour, quantity = 0, sizes = {} }: Goods): Promise<boolean> {
  const bySize = Object.entries(sizes).filter(([size]) => size !== 'qta');
  const quantities = bySize.length > 0 ? bySize.map(([size, { qta }]) => ({ size, qta })) : [{ size: '', qta: quantity }];
  for (const { size, qta } of quantities) {
    if (big(qta).lte(0)) continue;
    const [stock] = await db.select<{ valore: Amount | null }>(sql`
      SELECT valore FROM magazzino
      WHERE id_articolo = ${article ?? ''} AND id_az_mrv = ${getIdDitta()} AND cod_dep = '*' AND cod_cont = ${account}
        ${size ? sql`AND id_taglia = ${size}` : sql``} ${colour && colour !== NO_COLOUR ? sql`AND id_colore = ${colour}` : sql``}
      ORDER BY ${size ? sql`id` : sql`iif(id_taglia IS NULL, 0, valore) DESC, id`} LIMIT 1`); // a size that is sold out doesn't keep back the others
    if (big(stock?.valore ?? 0).lt(big(qta))) return false;
  }
  return true;
}

/** Finds the open dates from a time on for an article in a document of this type. Without a quantity it is checked whether there is any. */
export const idDec_getDecadiDispPerRigaDoc = async (db: Sql, type: string, from: number, wanted: Goods): Promise<Deliveries> =>
  idDec_searchDateDisponibili(db, await idDec_getCodDecadi(db, type, wanted), from, { ...wanted, quantity: Number(wanted.quantity) ? wanted.quantity! : 1 });

interface WantedColour {
  readonly article: string;
  /** One colour of a row, or the row itself if the article has only sizes. */
  readonly entry: { readonly id_colore: string; readonly qtaTot: Quantity; readonly taglie: Sizes; readonly cod_decadi?: string };
  /** The chosen date. */
  readonly from: number;
}

/**
 * Finds what changes in a colour of a row when the user chooses another date for its delivery. If another table applies from then on, its first open date
 * replaces the chosen one; without any there is no date.
 */
export async function idDec_ricalcolaDecadiRigaTC(
  db: Sql, { cod_doc }: Pick<DocumentHeader, 'cod_doc'>, { article, entry: { id_colore, qtaTot, taglie, cod_decadi }, from }: WantedColour,
): Promise<{ readonly dt_cons: number | null } & Partial<Deliveries>> {
  const deliveries = await idDec_getDecadiDispPerRigaDoc(db, cod_doc, from, { article, colour: id_colore, quantity: qtaTot, sizes: taglie });
  return deliveries.cod_decadi === cod_decadi ? { dt_cons: from } : { ...deliveries, dt_cons: deliveries.decadi[0]?.data ?? null };
}
