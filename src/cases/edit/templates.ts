// What a new case can begin with.
import { step } from '#base/failure.ts';
import { asNumber, asText, listOf, needed, recordOf, type Read } from '#base/reading.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import type { PratichePrecompilateRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';

/** The templates of the current company, all or those of one type. */
export const idPra_getPratichePrecompilate = (db: Sql, type?: string): Promise<PratichePrecompilateRow[]> => step('0', db.select(sql`
  SELECT * FROM pratiche_precompilate WHERE id_ditta = ${getIdDitta()} ${type ? sql`AND tipo = ${type}` : sql``} ORDER BY rowid`), 'mob.Pra_ImpEstrarrePrecomp');

const installation = recordOf({ id_impianto_t: needed(asNumber), des_impianto: asText });
export type Installation = Read<typeof installation>;

/** The installations of a customer of the current company, which only the server knows. */
export async function idPra_caricaImpiantiSoggetto(db: Sql, customer: string): Promise<readonly Installation[]> {
  const { impianti = [] } = await callServer(
    db, 'res/mobile/Impianti/getImpiantiByIdSoggetto', { aziende: getIdDitta(), idSoggetto: customer }, 'imp_sog', recordOf({ impianti: listOf(installation, 'id_impianto_t') }));
  return impianti;
}
