import { asCode, listOf, needed, recordOf } from '#base/reading.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { idExt_getValoreCfgPropByCodice } from '../settings.ts';
import { listFromServer } from './calls.ts';
import { deviceNumber } from './tokens.ts';

/** Asks the server for the number of this device, if it has none yet. */
export async function idL_richiediAbilitazione(db: Sql): Promise<void> {
  if (deviceNumber.value || !idDev_checkNetwork()) return;
  const abiuser = await idExt_getValoreCfgPropByCodice(db, 'user');
  const [reply] = await listFromServer(db, 'IsAbilitatoNavigazione', { abiuser }, 'isabilitato', listOf(recordOf({ num: needed(asCode) })));
  deviceNumber.value ||= reply?.num ?? '';
}
