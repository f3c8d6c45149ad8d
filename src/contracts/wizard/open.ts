import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import { idContHlv_caricaJsonAnagrafiche } from '../download/people.ts';
import { USUAL_PLACE, type ContractData } from '../rules/contract.ts';
import { DOCUMENTS } from '../rules/road.ts';
import { loadContract } from '../saved/load.ts';
import { sellerOf } from '../saved/seller.ts';
import { setupOf } from '../saved/setup.ts';
import { setup } from './draft.ts';
import { tellLost } from './lost-quotas.ts';
import { stepToComplete } from './steps.ts';

/** Opens the wizard for a new contract or mandate, with the answers that most customers give. */
export async function openNewContract(db: Sql, tipo_vendita: ContractData['tipo_vendita']): Promise<void> {
  const seller = await sellerOf(db);
  const usual = tipo_vendita === 'C' ? 'S' : 'N';
  await start(db, {
    ...seller, tipo_vendita, step: 1, righeAcq: [], righeVen: [], luogo: seller.CANTHV || USUAL_PLACE,
    informativa1: 'S', informativa2: usual, informativa3: usual, taa_con_rid: usual, risc_bonifico: usual, patto_riacq: 'N', promo_SN: 'N', perm_mod_sn: 'N',
  });
}

/** Opens the wizard for a stored contract, at the step at which it was saved. One that lacks something by now opens where it gets this, and the user is told which quotas are gone. */
export async function openContract(db: Sql, id: number): Promise<void> {
  const contract = await loadContract(db, id);
  if (contract.id_intest && !contract.dati_intest) throw new Failure(text('mob.Cohv_IntestatarioNonInAnagrafica'));
  if (contract.id_sogfat && !contract.dati_sogfat) throw new Failure(text('mob.Cohv_SogFatNonInAnagrafica'));
  await tellLost(db, [...contract.righeAcq, ...contract.righeVen], id);
  await start(db, contract);
}

async function start(db: Sql, contract: ContractData): Promise<void> {
  await idContHlv_caricaJsonAnagrafiche();
  setup.value = await setupOf(db);
  await open('idEditContrHlv', contract.step! < DOCUMENTS ? { ...contract, step: Math.min(contract.step!, await stepToComplete(db, contract)) } : contract);
}
