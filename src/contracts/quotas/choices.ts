// What the user can choose from when he looks for quotas.
import { step } from '#base/failure.ts';
import { getCodiceDitta, getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { Choices } from '../rules/quota-filter.ts';

/** The hotels with their codes. */
const hotels = async (db: Sql): Promise<Options> =>
  (await db.select<{ cod: string; desc: string }>(sql`SELECT cod, desc FROM per_hlv_hotel ORDER BY desc, cod`))
    .map(({ cod, desc }) => [cod, `${cod} - ${desc}`]);

/** All hotels, and the buildings, types of suites and numbers of beds of one hotel or of all. */
export async function idContrHlv_calcolaStrutTipoPosti(db: Sql, hotel: string): Promise<Choices> {
  const company = getIdDitta();
  const there = (suite: Query): Query => (hotel
    ? sql`${suite} IN (SELECT id_oggetto FROM attributi WHERE id_az_mrv = ${company} AND area = 'art' AND cod_cls = 'HOTEL' AND codice = ${hotel})`
    : sql`TRUE`);
  const values = async (code: string): Promise<Options> => (await db.select<{ codice: string; descrizione: string }>(sql`
    SELECT codice, max(descrizione) AS descrizione FROM attributi
    WHERE id_az_mrv = ${company} AND area = 'art' AND cod_cls = ${code} AND codice <> '' AND ${there(sql`id_oggetto`)}
    GROUP BY codice ORDER BY 2, 1`)).map(({ codice, descrizione }) => [codice, descrizione]);
  const beds = async (): Promise<Options> => (await db.select<{ beds: number }>(sql`
    SELECT DISTINCT moltiplicatore AS beds FROM art_conv_um WHERE cod_ditta = ${getCodiceDitta()} AND um_a = 'PL' AND ${there(sql`id_articolo`)} ORDER BY 1`))
    .map(({ beds }) => [beds, String(beds)]);
  const [all, buildings, types, places] = await step('CN 2', Promise.all([hotels(db), values('PROD'), values('TIPO'), beds()]));
  return { hotels: all, buildings, types, beds: places };
}
