// The columns of a priced article. They come from the article `a` and from the rows that were found for it.
import { sql, type Query } from '#database/sql.ts';
import { packagings, type PackagingTerms } from '../packagings.ts';

export const articleColumns = sql`
  a.id_articolo, a.cod_art, a.descr_art, a.id_az_mrv, a.cod_iva, a.ctsc, a.tp_qta, a.cod_tp_taglia, a.sn_colore, a.sn_matricole, a.sn_lotti, a.sn_magazzino, a.whenlog_img,
  a.um_v, a.um2_v, a.um_a, a.um2_a, a.um_i, a.um2_i`;

/** The price of a document's row `r`, per first and per second unit. It was made for one of them, and the other one is null. */
function priceOfRow(r: Query): readonly [first: Query, second: Query] {
  const isPerSecond = sql`${r}.tp_prezzo = 'S' AND ${r}.cod_um2 <> ''`;
  return [sql`iif(${isPerSecond}, NULL, ${r}.unitario)`, sql`iif(${isPerSecond}, ${r}.unitario, NULL)`];
}

const [agreed, agreed2] = priceOfRow(sql`agreed`);
const [sold, sold2] = priceOfRow(sql`sale`);

/** The standard price, from the row `agreed` of a document or the row `std` of a price list. `class` has other discounts for the lists. */
export function standardColumns(byClass: boolean): Query {
  const replaced = byClass ? sql`std.id_listino IS NOT NULL` : sql`FALSE`;
  return sql`
    iif(coalesce(std.id, agreed.id_rigo_app) IS NULL, 'N', 'S') AS std_trovato, std.id_soggetto AS id_soggetto_std, std.id_listino AS id_listino_std,
    agreed.id_rigo_erp AS id_rigo_erp_prezzi,
    ifnull(std.prezzo, ${agreed}) AS prezzo_std, ifnull(std.cod_um, agreed.cod_um) AS cod_um_std,
    ifnull(std.valore_2, ${agreed2}) AS valore_2_std, coalesce(std.cod_um_2, agreed.cod_um2, a.um2_v) AS cod_um_2_std,
    std.id_sconto AS id_sconto_std, std.dt_inizio AS dt_inizio_std, std.dt_fine AS dt_fine_std,
    iif(${replaced}, class.sco1, ifnull(std.sco1, agreed.p1)) AS sco1_std,
    iif(${replaced}, class.sco2, ifnull(std.sco2, agreed.p2)) AS sco2_std,
    iif(${replaced}, class.sco3, ifnull(std.sco3, agreed.p3)) AS sco3_std, agreed.p4 AS sco4_std, agreed.p5 AS sco5_std, agreed.p6 AS sco6_std`;
}

export const promotionColumns = sql`
  promo.id_listino AS id_listino_promo, promo.prezzo AS prezzo_promo, promo.cod_um AS cod_um_promo, promo.valore_2 AS valore_2_promo,
  ifnull(promo.cod_um_2, a.um2_v) AS cod_um_2_promo, promo.id_sconto AS id_sconto_promo, promo.sco1 AS sco1_promo, promo.sco2 AS sco2_promo, promo.sco3 AS sco3_promo,
  promo.dt_inizio AS dt_inizio_promo, promo.dt_fine AS dt_fine_promo`;

export const saleColumns = sql`
  iif(sale.id_rigo_app IS NULL OR sale.tp_movimento IN ('O', 'B') OR iif(${sold2} IS NULL, sale.cod_um <> '' AND sale.cod_um <> a.um_v, sale.cod_um2 IS NOT a.um2_v), 'N', 'S') AS upv_trovato,
  ${sold} AS prezzo_upv, sale.cod_um AS cod_um_upv, ${sold2} AS valore_2_upv, iif(${sold2} IS NULL, NULL, sale.cod_um2) AS cod_um_2_upv,
  sale.p1 AS sco1_upv, sale.p2 AS sco2_upv, sale.p3 AS sco3_upv, sale.p4 AS sco4_upv, sale.p5 AS sco5_upv, sale.p6 AS sco6_upv,
  sale.id_iva AS id_iva_upv`;

/** What the rows of a document have of each article. Details are those of a single row. */
export const ordered = (document: number | null): Query => sql`(
  SELECT id_articolo, count(*) AS nr_righe, round(sum(qta), 6) AS qta, round(sum(qt2), 6) AS qt2,
    iif(count(*) = 1, id_rigo_app, NULL) AS id_rigo_app, iif(count(*) = 1, qta_base, NULL) AS qta_base, iif(count(*) = 1, cod_conf, NULL) AS cod_conf
  FROM documenti_r WHERE id_testa_app = ${document} GROUP BY id_articolo)`;

export const orderedColumns = sql`ordered.nr_righe, ordered.id_rigo_app, ordered.qta, ordered.qt2, ordered.qta_base, ordered.cod_conf`;

/** The packagings of an article as a JSON list. */
export const packagingList = (terms: PackagingTerms): Query => sql`(
  SELECT json_group_array(json_object('cod_conf', cod_conf, 'cod_um', cod_um, 'operatore', operatore, 'coefficiente', coefficiente,
    'tp_um_mov', tp_um_mov, 'id_soggetto', id_soggetto, 'sn_default', sn_default)) FROM (${packagings(sql`a.id_articolo`, terms)}))`;
