import { asCode, listOf, needed, recordOf } from '#base/reading.ts';
import { stored } from '#base/shared.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { listFromServer } from './calls.ts';
import { deviceNumber } from './tokens.ts';

/** Whether the number was only found in the data of an older app. */
const isFound = stored('foundMobDevice', false);

/** Asks the server for the number of this device, unless it has already given one. */
export async function idL_richiediAbilitazione(db: Sql): Promise<void> {
  const before = deviceNumber.value;
  if (before && !isFound.value || !idDev_checkNetwork()) return;
  const abiuser = await idExt_getValoreCfgPropByCodice(db, 'user');
  const [reply] = await listFromServer(db, 'IsAbilitatoNavigazione', { abiuser }, 'isabilitato', listOf(recordOf({ num: needed(asCode) })));
  if (!reply) return;
  if (deviceNumber.value === before) deviceNumber.value = reply.num; // otherwise the user has logged in meanwhile
  isFound.value = false;
}

/**
 * Finds the number in what an older app has made on this device, so that the user can work before the server is asked. The documents that were downloaded have
 * the numbers of other devices: this one's is in those that were changed or not yet sent here, and in contracts, which are never downloaded.
 */
export async function findDeviceNumber(db: Sql): Promise<void> {
  if (deviceNumber.value) return;
  const contracts = await db.select(sql`SELECT name FROM sqlite_schema WHERE name = 'contratti_hlv'`);
  const [own] = await db.select<{ number: number }>(sql`
    SELECT CAST(number AS INTEGER) AS number FROM (
      SELECT id_mob_mod AS number, whenlog, id_app FROM documenti
      UNION ALL SELECT id_mob_crea, whenlog, id_app FROM documenti WHERE id_mrv IS NULL AND ifnull(id_doc_erp, '') = ''
      ${contracts.length > 0 ? sql`UNION ALL SELECT id_mob_crea, whenlog, id_app FROM contratti_hlv` : sql``}
    ) WHERE CAST(number AS INTEGER) > 0 ORDER BY whenlog DESC, id_app DESC LIMIT 1`);
  if (!own) return;
  isFound.value = true;
  deviceNumber.value = String(own.number);
}
