import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { deviceInfo } from '#device/identity.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { WS_GET } from './calls.ts';
import { deviceNumber } from './tokens.ts';

/** Asks the server for the number of this device, unless there is one. */
export async function idL_richiediAbilitazione(db: Sql): Promise<void> {
  if (deviceNumber.value || !idDev_checkNetwork()) return;
  const rows = await db.select<{ valore: string }>(sql`SELECT valore FROM cfg_prop WHERE codice = 'user' ORDER BY id`);
  const payload = { abiuser: rows.at(-1)?.valore, ...deviceInfo() };
  const replies = await WS_GET<{ num?: string }>(db, 'IsAbilitatoNavigazione', payload, 'isabilitato');
  deviceNumber.value ||= String(replies.find(({ num }) => num)?.num ?? '');
}
