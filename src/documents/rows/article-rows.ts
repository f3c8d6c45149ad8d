import { step } from '#base/failure.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '../header.ts';

/** The rows of a document with an article. After a barcode these are only those of the colour and size that it says, with the quantity of this size. */
export function rowsOfArticle(db: Sql, { id_app }: DocumentHeader, { id_articolo, cod_tp_taglia, sn_colore, reading = {} }: PricedArticle): Promise<DocumentiRRow[]> {
  const { cod_alt, id_colore = null, id_tag = null } = reading;
  const [colour, size] = [cod_alt && sn_colore === 'S', cod_alt && cod_tp_taglia];
  return step('DOCR 2', db.select(sql`
    SELECT r.* ${size ? sql`, t.qta` : sql``} FROM documenti_r r ${size ? sql`JOIN documenti_r_tg t ON t.id_rigo_app = r.id_rigo_app AND t.id_taglia = ${id_tag}` : sql``}
    WHERE id_testa_app = ${id_app} AND id_articolo = ${id_articolo} ${colour ? sql`AND id_colore = ${id_colore}` : sql``}
    ORDER BY r.id_rigo_app`));
}
