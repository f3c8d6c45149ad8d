// The VAT of a row. A code is for prices that include it, or for those that don't, so it depends on the price list.
import { step } from '#base/failure.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { vatCodesOf } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { byId, idO_adattaIdIvaPerTipo, rowVat, type VatCodes } from '../rules/vat.ts';
import type { PlainDraft } from './draft.ts';

type Vat = Pick<PlainDraft, 'id_iva' | 'des_iva'>;

/** The VAT of a new row with an article. */
export async function newVat(db: Sql, header: DocumentHeader, article: PricedArticle): Promise<Vat> {
  const codes = byId(await vatCodesOf(header.id_ditta));
  const code = article.cod_iva === null ? null : String(article.cod_iva);
  const id_iva = rowVat(codes, { header, article: code, customer: header.buyer.vat, vatIncluded: await vatIncluded(db, codes, article) });
  return { id_iva, des_iva: codes[id_iva ?? '']?.dei ?? '' };
}

/** The VAT of a row whose price has changed: the same rate, but for the prices of the new list. */
export async function vatAtPrice(db: Sql, { id_ditta }: DocumentHeader, row: Priced & Pick<Vat, 'id_iva'>): Promise<Pick<Vat, 'id_iva'>> {
  const { id_iva } = row;
  const codes = byId(await vatCodesOf(id_ditta));
  return { id_iva: id_iva && idO_adattaIdIvaPerTipo(codes, id_iva, await vatIncluded(db, codes, row)) };
}

type Priced = Partial<Pick<PricedArticle, 'promo_attiva' | 'id_soggetto_std' | 'id_listino_std' | 'id_listino_promo' | 'AHUPV' | 'id_iva_upv'>>;

/** Whether a price includes VAT: "S" or "N", if it is known. That of the last sale is as it was sold, and all others are as in their list. */
async function vatIncluded(db: Sql, codes: VatCodes, price: Priced): Promise<string | null | undefined> {
  const { promo_attiva, id_soggetto_std, id_listino_std = null, id_listino_promo = null, AHUPV, id_iva_upv } = price;
  if (AHUPV === 'S' && id_iva_upv) return { 0: 'N', 1: 'S' }[codes[id_iva_upv]?.tpi ?? ''];
  const list = promo_attiva ? sql`${id_listino_promo}` : id_soggetto_std
    ? sql`(SELECT id_listino FROM sog_listini WHERE id_az_mrv = ${getIdDitta()} AND id_soggetto = ${id_soggetto_std} AND progressivo = 0 LIMIT 1)`
    : sql`${id_listino_std}`;
  const [found] = await step('IVA', db.select<{ sn_iva: string | null }>(sql`
    SELECT sn_iva FROM listini WHERE id_ditta = ${getIdDitta()} AND id_listino = ${list} ORDER BY rowid DESC LIMIT 1`));
  return found?.sn_iva;
}
