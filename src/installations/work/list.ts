// Reads what was reported on a part of an installation, or on a case as a whole.
import { rounded, type Amount } from '#base/amount.ts';
import { less } from '#base/discounts.ts';
import type { CaseKey } from '#cases/case.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { PraticheArtRow } from '#database/rows.ts';
import { oneOf, sql, type Query } from '#database/sql.ts';
import type { WorkPlace } from './place.ts';
import { classOf, idImp_getTipiRicambioAbilitati, type RowType } from './rules/row-types.ts';

/** The tables that the lists are read from. */
export const workTables = ['pratiche_art', 'documenti_r', 'articoli'];

/** A stored row of work, with the names of its article and of who has done the work. */
export interface StoredWork extends PraticheArtRow {
  readonly tipo_rigo: RowType | null;
  /** Null if the company has no such article any more. */
  readonly cod_art: string | null;
  readonly descr_art: string | null;
  readonly nome_utente: string | null;
  readonly cognome_utente: string | null;
  /** The sales documents that were made from it, as a JSON list. */
  readonly documents: string;
}

/** A row of the agreement that was not used yet. */
export interface AgreedWork extends Pick<StoredWork, 'cod_art' | 'descr_art' | 'des_art_sost' | 'um' | 'cod_deposito' | 'p1' | 'p2' | 'p3' | 'p4' | 'p5' | 'p6'> {
  readonly id_articolo: string;
  readonly tipo_rigo: RowType;
  readonly id_rigo_erp: number | null;
  readonly qta: number | null;
  readonly importo: Amount | null;
  readonly id_iva: number | null;
  readonly imp_netto_rigo: Amount;
}

export type ListedWork = StoredWork | AgreedWork;

export const isStored = (row: ListedWork): row is StoredWork => 'id_pratica_art_app' in row;

export interface WorkSection { readonly type: RowType | 'ACCORDO'; readonly rows: readonly ListedWork[] }

/**
 * All work of a place: first what was agreed with the customer, if anything was, and then the types of rows that can be reported there. Work that uses the agreement is
 * listed with it, or with its type if the agreement is no longer shown.
 */
export async function readWork(db: Sql, place: WorkPlace): Promise<WorkSection[]> {
  const { types } = idImp_getTipiRicambioAbilitati(place.settings, place.node);
  const agreed = place.settings.TPRIM === 'U' ? await idImp_caricaAccordo(db, place) : [];
  const withAgreement = new Set(agreed.filter(isStored).map(({ id_pratica_art_app }) => id_pratica_art_app));
  const others = (await workOf(db, place.head, ofPlace(place))).filter(({ id_pratica_art_app }) => !withAgreement.has(id_pratica_art_app));
  const sections = types.map((type) => ({ type, rows: others.filter(({ tipo_rigo }) => tipo_rigo === type) }));
  return [...(agreed.length > 0 ? [{ type: 'ACCORDO', rows: agreed } as const] : []), ...sections];
}

const ofPlace = ({ node }: WorkPlace): Query => sql`w.id_pratica_imp_r IS ${node}`;

/** All work on a case, or that for which a condition is true. */
export function workOf(db: Sql, { id_pratica_t, id_ditta }: CaseKey, condition = sql`TRUE`): Promise<StoredWork[]> {
  const isMine = sql`w.id_utente = ${Number(setting('id_utente'))}`;
  return db.select(sql`
    SELECT w.*, a.cod_art, a.descr_art, iif(${isMine}, ${setting('nomeUtente')}, u.rag_soc_1) AS nome_utente, iif(${isMine}, ${setting('cognomeUtente')}, u.rag_soc_2) AS cognome_utente,
      (SELECT json_group_array(concat_ws(' ', cod_doc, nr_doc)) FROM pratiche_art_doc d WHERE d.id_pratica_art = w.id_pratica_art) AS documents
    FROM pratiche_art w
    LEFT JOIN articoli a ON a.id_articolo = CAST(w.id_articolo AS TEXT) AND a.id_az_mrv = ${id_ditta}
    LEFT JOIN anasog u ON u.tipo = 'U' AND u.id_az_mrv = ${id_ditta} AND u.id_qel = w.id_utente
    WHERE w.id_pratica_t = ${id_pratica_t} AND sn_eliminato = 'N' AND ${condition} ORDER BY id_pratica_art_app`);
}

/** The rows of the agreement that belong to an enabled type. Each is replaced by the work that uses it here. */
async function idImp_caricaAccordo(db: Sql, place: WorkPlace): Promise<ListedWork[]> {
  const { head, settings, node, agreement } = place;
  const { types } = idImp_getTipiRicambioAbilitati(settings, node);
  if (!agreement || types.length === 0) return [];
  const typeOf = types.map((type): Query => {
    const { code, values } = classOf(settings, type);
    return sql`WHEN EXISTS (
      SELECT 1 FROM attributi WHERE area = 'art' AND id_az_mrv = ${head.id_ditta} AND id_oggetto = r.id_articolo AND cod_cls = ${code} AND codice IN ${oneOf(values)}) THEN ${type}`;
  }).reduce((all, one) => sql`${all} ${one}`);
  const agreed = await db.select<Omit<AgreedWork, 'imp_netto_rigo'>>(sql`
    SELECT r.id_articolo, a.cod_art, a.descr_art, des_artsos AS des_art_sost, tipo_rigo, cod_dep AS cod_deposito, id_rigo_erp, unitario AS importo,
      coalesce(nullif(iif(is_second, cod_um2, cod_um), ''), um_v) AS um, iif(is_second, qt2, qta) AS qta, -- of the unit that the price is for
      CAST(id_iva AS INTEGER) AS id_iva, p1, p2, p3, p4, p5, p6
    FROM (SELECT *, CASE ${typeOf} END AS tipo_rigo, ifnull(tp_prezzo = 'S' AND cod_um2 <> '', 0) AS is_second FROM documenti_r r WHERE id_testa_app = ${agreement.id_app}) r
    LEFT JOIN articoli a ON a.id_articolo = r.id_articolo AND a.id_az_mrv = ${head.id_ditta}
    WHERE tipo_rigo IS NOT NULL ORDER BY id_rigo_app`);
  const used = await workOf(db, head, sql`${ofPlace(place)} AND rif_id_doc_r IN ${oneOf(agreed.flatMap(({ id_rigo_erp }) => id_rigo_erp ?? []))}`);
  return agreed.flatMap((row): ListedWork[] => {
    const work = used.filter(({ rif_id_doc_r }) => rif_id_doc_r === row.id_rigo_erp);
    return work.length > 0 ? work : [{ ...row, imp_netto_rigo: netOf(row) }];
  });
}

/** Here all six discounts count. */
const netOf = ({ qta, importo, p1, p2, p3, p4, p5, p6 }: Omit<AgreedWork, 'imp_netto_rigo'>): Amount =>
  rounded(less(importo, [p1, p2, p3, p4, p5, p6]).times(qta ?? 0));
