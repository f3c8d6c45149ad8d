// Asks the server for the stock of articles.
import type { Reader } from '#base/reading.ts';
import type { Settings } from '#core/setting-codes.ts';
import { callServer } from '#core/server/calls.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';

/** Whether a company delivers in periods of ten days. */
export const idSyncMaga_checkDecadiByDitta = ({ GEDEC }: Settings): boolean => GEDEC?.trim() === 'S';

/** Whether a company has stock or delivers in periods of ten days. */
export const idSyncMaga_isAppAttivaMaga = (settings: Settings): boolean => Boolean(settings.ESIST) || idSyncMaga_checkDecadiByDitta(settings);

/** The accounts that the delivery tables of a company refer to, each after a comma. */
async function idSMaga_getCodiciCampiContabiliDecadi(db: Sql, company: number): Promise<string> {
  const own = sql`cod_ditta = (SELECT cod_ditta FROM aziende WHERE id_az_mrv = ${company}) AND trim(cod_campo_cont) <> ''`;
  const accounts = await db.select<{ account: string }>(sql`
    SELECT trim(cod_campo_cont) AS account FROM tab_decadi WHERE ${own} UNION SELECT trim(cod_campo_cont) FROM ord_tp_dec WHERE ${own}`);
  return accounts.map(({ account }) => `,${account}`).join('');
}

/** The accounts of a company, as the server wants them: that of the stock on hand, the same with that of what will be available, and those for deliveries. */
export async function accountsOf(db: Sql, company: number) {
  const ccnt = await idExt_getValoreCfgPropByCodice(db, 'ESIST', company);
  const future = await idExt_getValoreCfgPropByCodice(db, 'CCFDA', company);
  return { ccnt, ccntArray: [...new Set([ccnt, future])].filter(Boolean), ccntDec: await idSMaga_getCodiciCampiContabiliDecadi(db, company) };
}

interface Payload { readonly aziende: string; readonly gedec: string | boolean; readonly [field: string]: unknown }

/** Calls the server about the stock of a company. */
export const askForStock = <T>(db: Sql, payload: Payload, reader: Reader<T>): Promise<T> =>
  callServer(db, 'res/mobile/RestMobile/getMagDisp', payload, 'magdisp', reader);
