// The price lists of a company, without their prices.
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { callServer, listFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';

/** A price list as the server sends it. */
export interface PriceList {
  readonly idl: string;
  readonly cod?: string;
  readonly des?: string;
  readonly tp?: string;
  /** "S" when the prices include VAT. */
  readonly iva?: string;
  /** "S" when the list has discounts of its own. */
  readonly fl_scon?: string;
  /** Empty for euros. */
  readonly div?: string;
  readonly tpum?: string;
}

/** Downloads the price lists that the customers and catalogues of a company use. */
export async function idOrd_syncInfoListini(db: Sql, company: number): Promise<void> {
  const used = await step('syncInfoLis', db.select<{ id: string | null }>(sql`
    SELECT id_listino AS id FROM sog_listini WHERE id_az_mrv = ${company} UNION SELECT id_listino FROM catalogo_listini WHERE id_az_mrv = ${company}`));
  const ids = used.flatMap(({ id }) => id || []);
  if (ids.length > 0) await step('Art - 7', idO_inserisciListini(db, company, await step('Art - 6', ask(db, company, ids))));
}

async function ask(db: Sql, company: number, ids: readonly string[]): Promise<readonly PriceList[]> {
  const aziende = String(company);
  try {
    return (await callServer<{ listini: PriceList[] }>(db, 'res/mobile/RestMobile/getListini', { aziende, idl: ids.join() }, 'listini')).listini ?? [];
  } catch (error) {
    if ((error as ServerError).status !== 404) throw error;
    const lists = ids.map((idl) => listFromServer<PriceList>(db, 'GetListini', { aziende, opec: 'getListino', idl }, 'listini')); // an older server
    return (await Promise.all(lists)).flat();
  }
}

/** Stores price lists and replaces those with the same ids. When a list comes twice, the last one counts. */
export async function idO_inserisciListini(db: Sql, company: number, sent: readonly PriceList[]): Promise<void> {
  const lists = lastOfEach(sent, ({ idl }) => String(idl));
  await db.transaction(async (db) => {
    await db.runMany('DELETE FROM listini WHERE id_listino = ? AND id_ditta = ?', lists.map(({ idl }) => [idl, company]));
    await db.runMany(`
      INSERT INTO listini (id_listino, id_ditta, cod_listino, des_listino, tipo_listino, sn_iva, fl_scon, cod_divisa, tpum)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`, lists.map(({ idl, cod, des, tp, iva, fl_scon, div, tpum }) =>
      [idl, company, cod ?? null, des ?? null, tp ?? null, iva ?? null, fl_scon || null, div ?? null, tpum || '1']));
  });
}

/** Removes the prices that were agreed with some customers alone. */
export const removePricesOf = (db: Sql, company: number, customers: readonly string[]): Promise<number> =>
  db.run(sql`DELETE FROM listini_art WHERE id_az_mrv = ${company} AND id_soggetto IN ${oneOf(customers)}`);
