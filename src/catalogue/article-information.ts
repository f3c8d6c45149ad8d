// Completes an article of a list with what its details and a new row of a document need.
import type { PricedArticle } from '#articles/priced-article.ts';
import { pricedColours, type PricedColour } from '#articles/query/colours.ts';
import type { Size } from '#articles/record.ts';
import { readSizes } from '#articles/variants.ts';
import { getCodiceDitta, getIdDitta } from '#core/company/company.ts';
import { hasSeasonalColours } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { ArtConvUmRow, ConfezioniRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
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
export interface ArticleColour extends Partial<PricedColour> {
  readonly id_colore: string;
  readonly cod_colore: string;
  readonly des_colore: string;
  /** Belongs to all colours of the article. */
  readonly var_col: string | null;
  readonly sn_sempre_ord: 'S' | 'N';
  /** The latest season that it is sold in. */
  readonly cod_esercizio: string | null;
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

async function coloursOf(db: Sql, article: PricedArticle, header?: DocumentHeader): Promise<ArticleColour[]> {
  const season = article.catalogue?.season;
  const onlySeason = hasSeasonalColours();
  // A document has the colours of its season. Without a document they are those of the catalogue's season or, if the colours change each season, all.
  const wanted = header ? header.cod_ese_stag : onlySeason ? null : season ?? null;
  const orAlways = onlySeason ? sql`` : sql`OR ifnull(cod_esercizio, '') = ''`;
  const inSeason = wanted || header ? sql`AND (cod_esercizio = ${wanted} ${orAlways})` : sql``;
  const found = await db.select<ArticleColour>(sql`
    SELECT id_colore, cod_colore, des_colore, var_col, sn_sempre_ord, max(cod_esercizio) AS cod_esercizio
    FROM vsg_art_colori WHERE id_articolo = ${article.id_articolo} AND id_az_mrv = ${getIdDitta()} ${inSeason} GROUP BY id_colore ORDER BY des_colore, id_colore`);
  const colours = found.filter(({ cod_esercizio }) => onlySeason || !season || !cod_esercizio || cod_esercizio === season); // the document's can be another one
  if (!header) return colours;
  const prices = new Map((await pricedColours(db, header, article, colours.map(({ id_colore }) => id_colore))).map((price) => [price.id_colore, price]));
  return colours.map((colour) => ({ ...prices.get(colour.id_colore), ...colour }));
}
