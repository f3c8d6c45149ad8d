// For what a customer bought an article before.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow, DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import type { DocumentHeader } from '../header.ts';
import { hidesPrices } from '../rules/features.ts';

export interface Sale extends
  Pick<DocumentiRRow, 'id_rigo_app' | 'qta' | 'cod_um' | 'cod_um2' | 'tp_prezzo' | 'unitario' | 'p1' | 'p2' | 'p3' | 'p4' | 'p5' | 'p6' | 'tp_movimento'>,
  Pick<DocumentiRow, 'cod_doc' | 'nr_doc_erp' | 'suff' | 'ese_doc_erp' | 'dt_ord' | 'cod_div'> {
  readonly cod_colore: string | null;
  readonly des_colore: string | null;
}

interface Article {
  readonly id_articolo: string;
  readonly cod_art: string;
  readonly description: string;
}

/** A customer, or a prospect, of a company. A document may hide all prices. */
export type SoldTo = Pick<DocumentHeader, 'id_ditta' | 'id_sogg' | 'id_prosp'> & Partial<Pick<DocumentHeader, 'VIPRZ'>>;

/** Shows the rows with an article in a customer's documents that the ERP has. The newest comes first. */
export async function idOrd_getUltimiPrezziVendita(db: Sql, article: Article, buyer: SoldTo): Promise<void> {
  const { id_ditta, id_sogg, id_prosp } = buyer;
  const sales: Source<Sale> = {
    tables: ['documenti', 'documenti_r'],
    page: (offset, limit) => step('UPV - 1', db.select(sql`
      SELECT r.id_rigo_app, qta, cod_um, cod_um2, tp_prezzo, unitario, r.p1, r.p2, r.p3, r.p4, r.p5, r.p6, tp_movimento,
        cod_doc, nr_doc_erp, suff, ese_doc_erp, dt_ord, cod_div, cod_colore, des_colore
      FROM documenti d JOIN documenti_r r ON r.id_testa_app = d.id_app AND r.id_articolo = ${article.id_articolo}
      LEFT JOIN colori c ON c.id_az_mrv = d.id_ditta AND c.id_colore = r.id_colore
      WHERE d.id_ditta = ${id_ditta} AND ${id_prosp ? sql`d.id_prosp = ${id_prosp}` : sql`d.id_sogg = ${id_sogg}`} AND d.id_doc_erp <> ''
      ORDER BY dt_ord DESC, cod_doc, nr_doc_erp DESC, r.id_rigo_app LIMIT ${limit} OFFSET ${offset}`)),
  };
  await open('idUltimiPrezziVenditaPanel', { title: `${article.cod_art} - ${article.description}`, sales, hidesPrices: hidesPrices(buyer) });
}
