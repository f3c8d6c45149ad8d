// Completes an article of a list with what its details and a new row of a document need.
import type { Amount } from '#base/amount.ts';
import { percent } from '#base/discounts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { matrixDiscounts } from '#articles/query/matrix.ts';
import { classDiscounts, customerListPrice, listPrice, ownPrice, priceDate, type Valid } from '#articles/query/sources.ts';
import type { Size } from '#articles/record.ts';
import { readSizes } from '#articles/variants.ts';
import { getCodiceDitta, getIdDitta } from '#core/company/company.ts';
import { hasSeasonalColours } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { ArtConvUmRow, ConfezioniRow, ListiniArtRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';

export type CompleteArticle = PricedArticle & ArticleInformation;

interface ArticleInformation {
  /** The colours that can be ordered, by their names. An article without colours has none. */
  readonly colori: readonly ArticleColour[];
  readonly taglie: readonly Size[];
  /** Its packagings, one of each size. */
  readonly confezioni: readonly ConfezioniRow[];
  readonly art_conv_um: readonly ArtConvUmRow[];
}

/** A colour of an article. In a document it has a price of its own. */
export interface ArticleColour extends Partial<ColourPrice> {
  readonly id_colore: string;
  readonly cod_colore: string;
  readonly des_colore: string;
  /** Belongs to all colours of the article. */
  readonly var_col: string | null;
  readonly sn_sempre_ord: 'S' | 'N';
  /** The latest season that it is sold in. */
  readonly cod_esercizio: string | null;
}

interface ColourPrice extends Pick<ListiniArtRow, 'prezzo' | 'cod_um' | 'id_sconto' | 'dt_inizio' | 'dt_fine' | 'id_listino'> {
  /** The customer, if it is the customer's own price. */
  readonly id_soggetto: string | null;
  readonly sco1: Amount | null;
  readonly sco2: Amount | null;
  readonly sco3: Amount | null;
}

/** Reads the colours, sizes, packagings and units of an article, which may be for a document. */
export async function idCat_caricaInfoArticolo(db: Sql, article: PricedArticle, header?: DocumentHeader): Promise<CompleteArticle> {
  const { id_articolo, cod_tp_taglia, sn_colore } = article;
  const own = sql`id_articolo = ${id_articolo} AND cod_ditta = ${getCodiceDitta()}`;
  return {
    ...article,
    colori: sn_colore === 'S' ? await coloursOf(db, article, header) : [],
    taglie: cod_tp_taglia ? await readSizes(getIdDitta(), cod_tp_taglia) : [],
    confezioni: await db.select(sql`SELECT * FROM confezioni WHERE rowid IN (SELECT min(rowid) FROM confezioni WHERE ${own} GROUP BY coefficiente) ORDER BY rowid`),
    art_conv_um: await db.select(sql`SELECT * FROM art_conv_um WHERE ${own} ORDER BY rowid`),
  };
}

async function coloursOf(db: Sql, { id_articolo, catalogue }: PricedArticle, header?: DocumentHeader): Promise<ArticleColour[]> {
  const season = catalogue?.season;
  const onlySeason = hasSeasonalColours();
  // A document has the colours of its season. Without a document they are those of the catalogue's season or, if the colours change each season, all.
  const wanted = header ? header.cod_ese_stag : onlySeason ? null : season ?? null;
  const orAlways = onlySeason ? sql`` : sql`OR ifnull(cod_esercizio, '') = ''`;
  const inSeason = wanted || header ? sql`AND (cod_esercizio = ${wanted} ${orAlways})` : sql``;
  const { columns, joins } = header ? priceOf(header, { date: priceDate(header) }) : { columns: sql``, joins: sql`` };
  const colours = await db.select<ArticleColour>(sql`
    SELECT c.id_colore, c.cod_colore, c.des_colore, c.var_col, c.sn_sempre_ord, c.season AS cod_esercizio ${columns}
    FROM (
      SELECT *, max(cod_esercizio) AS season FROM vsg_art_colori WHERE id_articolo = ${id_articolo} AND id_az_mrv = ${getIdDitta()} ${inSeason} GROUP BY id_colore) c
    JOIN articoli a ON a.id_articolo = c.id_articolo AND a.id_az_mrv = c.id_az_mrv ${joins}
    ORDER BY c.des_colore, c.id_colore`);
  const priced = header ? await withMatrix(db, header, id_articolo, colours) : colours;
  return priced.filter(({ cod_esercizio }) => onlySeason || !season || !cod_esercizio || cod_esercizio === season); // the document's can be another one
}

/** Finds what a colour costs in a document on a day, also if it is no longer sold. */
export async function colourPriceOf(
  db: Sql, header: DocumentHeader, { article, colour, ...wanted }: { readonly article: string; readonly colour: string } & Pick<Valid, 'date' | 'unit'>,
): Promise<ColourPrice | undefined> {
  const { columns, joins } = priceOf(header, wanted);
  const [found] = await db.select<ColourPrice>(sql`
    SELECT c.id_colore ${columns} FROM (SELECT ${colour} AS id_colore) c JOIN articoli a ON a.id_articolo = ${article} AND a.id_az_mrv = ${getIdDitta()} ${joins}`);
  return found && (await withMatrix(db, header, article, [found]))[0];
}

/** The price of a colour: the customer's own or, if there is none, that of the list of the document or of the customer's. In each of them one for this colour comes before one for all. */
function priceOf(header: DocumentHeader, wanted: Pick<Valid, 'date' | 'unit'>): { columns: Query; joins: Query } {
  const { buyer } = header;
  const either = (source: (valid: Valid) => Query): Query => sql`${source(of(sql`p.id_colore = c.id_colore`))}, ${source(of(sql`p.id_colore IS NULL`))}`;
  const of = (colour: Query): Valid => ({ buyer, ...wanted, condition: sql`${colour} AND ifnull(p.id_divisione, '') = ''` });
  const [first, second, third] = discountsFor(header);
  return {
    columns: sql`,
      iif(own.id IS NULL, std.prezzo, own.prezzo) AS prezzo, iif(own.id IS NULL, std.cod_um, own.cod_um) AS cod_um, iif(own.id IS NULL, std.id_sconto, own.id_sconto) AS id_sconto,
      iif(own.id IS NULL, std.dt_inizio, own.dt_inizio) AS dt_inizio, iif(own.id IS NULL, std.dt_fine, own.dt_fine) AS dt_fine,
      own.id_soggetto, iif(own.id IS NULL, std.id_listino, NULL) AS id_listino,
      iif(own.id IS NULL, ${first}, own.sco1) AS sco1, iif(own.id IS NULL, ${second}, own.sco2) AS sco2, iif(own.id IS NULL, ${third}, own.sco3) AS sco3`,
    joins: sql`
      LEFT JOIN listini_art own ON own.id = coalesce(${either(ownPrice)})
      LEFT JOIN listini_art std ON std.id = coalesce(${either((valid) => listPrice(header.listDoc, valid))}, ${either(customerListPrice)})
      LEFT JOIN tab_scm class ON class.rowid = ${classDiscounts(buyer, wanted.date)}`,
  };
}

/** The discounts of a colour without a price of the customer's own: those of the customer, of the price list, or of the classes that both belong to. */
function discountsFor({ buyer, GESCO, r_sco1, r_sco2, r_sco3 }: DocumentHeader): readonly [Query, Query, Query] {
  const [first, second, third] = [percent(r_sco1), percent(r_sco2), percent(r_sco3)];
  if (!GESCO && [first, second, third].some(Number)) return [sql`${first}`, sql`${second}`, sql`${third}`];
  return buyer.listDiscounts ? [sql`std.sco1`, sql`std.sco2`, sql`std.sco3`] : [sql`class.sco1`, sql`class.sco2`, sql`class.sco3`];
}

/** The discount matrix replaces the discounts of price lists, as it does for the article itself. */
async function withMatrix<C extends Partial<ColourPrice>>(db: Sql, header: DocumentHeader, article: string, colours: readonly C[]): Promise<C[]> {
  const matrix = await matrixDiscounts(db, header, article);
  return colours.map((colour) => {
    const found = colour.id_soggetto ? undefined : matrix.find(({ id_listino_base: list }) => !list || String(list) === colour.id_listino);
    return found ? { ...colour, sco1: found.sco1, sco2: found.sco2, sco3: found.sco3 } : colour;
  });
}
