// The price lists of a company, without their prices.
import { step } from '#base/failure.ts';
import { lastOfEach } from '#base/last-of-each.ts';
import { asCode, asFlag, asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { callServer, listFromServer } from '#core/server/calls.ts';
import type { ServerError } from '#core/server/request.ts';
import type { Sql } from '#database/database.ts';
import { insert } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';

/** A price list as the server sends it. */
export const priceList = recordOf({
  idl: needed(asNumber),
  cod: asCode,
  des: asText,
  tp: asCode,
  /** "S" when the prices include VAT. */
  iva: asFlag,
  /** "S" when the list has discounts of its own. */
  fl_scon: asFlag,
  /** Missing for euros. */
  div: asCode,
  /** "S" when the prices are per second unit. */
  tpum: asCode,
});
const priceLists = listOf(priceList, 'idl');
export type PriceList = Read<typeof priceList>;

/** Downloads the price lists that the customers and catalogues of a company use. Returns their ids. */
export async function idOrd_syncInfoListini(db: Sql, company: number): Promise<string[]> {
  const used = await step('syncInfoLis', db.select<{ id: string | null }>(sql`
    SELECT id_listino AS id FROM sog_listini WHERE id_az_mrv = ${company} UNION SELECT id_listino FROM catalogo_listini WHERE id_az_mrv = ${company}`));
  const ids = used.flatMap(({ id }) => id || []);
  if (ids.length > 0) await step('Art - 7', idO_inserisciListini(db, company, await step('Art - 6', ask(db, company, ids))));
  return ids;
}

async function ask(db: Sql, company: number, ids: readonly string[]): Promise<readonly PriceList[]> {
  const aziende = String(company);
  try {
    return (await callServer(db, 'res/mobile/RestMobile/getListini', { aziende, idl: ids.join() }, 'listini', recordOf({ listini: priceLists }))).listini ?? [];
  } catch (error) {
    if ((error as ServerError).status !== 404) throw error;
    const lists = ids.map((idl) => listFromServer(db, 'GetListini', { aziende, opec: 'getListino', idl }, 'listini', priceLists)); // an older server
    return (await Promise.all(lists)).flat();
  }
}

/** Stores price lists and replaces those with the same ids. When a list comes twice, the last one counts. */
export async function idO_inserisciListini(db: Sql, company: number, sent: readonly PriceList[]): Promise<void> {
  const lists = lastOfEach(sent, ({ idl }) => idl);
  await db.transaction(async (db) => {
    await db.run(sql`DELETE FROM listini WHERE id_ditta = ${company} AND id_listino IN ${oneOf(lists.map(({ idl }) => idl))}`);
    await insert(db, 'listini', lists.map(({ idl, cod, des, tp, iva, fl_scon, div, tpum = '1' }) => ({
      id_listino: idl, id_ditta: company, cod_listino: cod, des_listino: des, tipo_listino: tp, sn_iva: iva, fl_scon, cod_divisa: div, tpum,
    })));
  });
}
