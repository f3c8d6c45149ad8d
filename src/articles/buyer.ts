// For whom articles are priced.
import type { Party } from '#contacts/subject.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ListiniRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

/** What follows from a price list. */
interface ListTerms {
  /** Empty for euros. */
  readonly currency: string;
  readonly vatIncluded: boolean;
  /** Whether the list has discounts of its own. If not, a customer gets those of the discount matrix. */
  readonly listDiscounts: boolean;
  /** "2" if prices are per second unit. In a document its type decides this. */
  readonly unit: '1' | '2';
}

/** It is read once, when a document or a catalogue is opened, and then stays as it is. */
export interface Buyer extends ListTerms {
  /** The customer whose prices count. A prospect has those of its reference customer. */
  readonly customer: string | null;
  readonly name: string | null;
  /** The class by which it gets discounts. */
  readonly ctsc: string;
  /** The VAT code that it has instead of those of the articles. */
  readonly vat: string | null;
  /** The first price list. */
  readonly list: string | null;
}

/** Whoever looks at a catalogue without a customer. */
export const everybody: Buyer = {
  customer: null, name: null, ctsc: '', vat: null, list: null, currency: '', vatIncluded: false, listDiscounts: false, unit: '1',
};

/** Reads what follows from a price list. */
export async function idCat_loadDivisaListino(db: Sql, list: string | null): Promise<ListTerms> {
  const [found] = await db.select<ListiniRow>(sql`
    SELECT * FROM listini WHERE id_listino = ${list} AND id_ditta = ${getIdDitta()} ORDER BY rowid DESC LIMIT 1`);
  const currency = found?.cod_divisa ?? '';
  return {
    currency: ['EU', 'EUR'].includes(currency) ? '' : currency, vatIncluded: found?.sn_iva === 'S', listDiscounts: found?.fl_scon === 'S', unit: found?.tpum === 'S' ? '2' : '1',
  };
}

/** Reads what the prices for a customer or prospect depend on. */
export async function idO_preparaListiniPerInsArt(db: Sql, { subject, terms }: Party): Promise<Buyer> {
  const customer = (subject.tipo === 'P' ? terms.idsgg : subject.id_sogg) || null;
  const [first] = await db.select<{ list: string }>(sql`
    SELECT id_listino AS list FROM sog_listini WHERE id_az_mrv = ${getIdDitta()} AND id_soggetto = ${customer} AND progressivo <> 0 ORDER BY progressivo LIMIT 1`);
  const list = first?.list ?? null;
  return { customer, name: subject.rag_soc_ric, ctsc: subject.ctsc ?? '', vat: terms.sogivid ?? null, list, ...await idCat_loadDivisaListino(db, list) };
}
