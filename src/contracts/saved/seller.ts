import { getUTEFI } from '#core/company/modules.ts';
import { idExt_getValoreCfgPropByCodice } from '#core/settings.ts';
import type { Sql } from '#database/database.ts';
import type { ContractData } from '../rules/contract.ts';

/** What a contract takes over from the one who sells: the code of the agent, and the town of the site if there is one. */
export async function sellerOf(db: Sql): Promise<Pick<ContractData, 'cod_agente' | 'CANTHV'>> {
  const [kind, agent] = (getUTEFI() ?? '').split('_');
  return { cod_agente: kind === 'AGE' ? agent : undefined, CANTHV: (await idExt_getValoreCfgPropByCodice(db, 'CANTHV')).split('_')[1] || null };
}
