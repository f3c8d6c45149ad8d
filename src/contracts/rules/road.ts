// The steps of the wizard that a contract goes through, and when a step is complete.
import { big } from '#base/amount.ts';
import type { VsgAnasogRow } from '#database/rows.ts';
import { needsBankData } from './bank.ts';
import { hasReferral, type Completion } from './completion.ts';
import { isMandate, type ContractData, type QuotaRow } from './contract.ts';
import { pactOf } from './pact.ts';
import { isHolderBilled, photosOf } from './parties.ts';
import { areTradable, isPermutaRichiesta, type Setup } from './setup.ts';

/** From this step on the wizard shows documents that the customer signs. */
export const DOCUMENTS = 10;
export const LAST = 11;

/** The steps before them. A contract is stored with the number of its step. */
export const STEP = { quotas: 1, tradeIn: 2, summary: 3, plan: 4, holder: 5, payer: 6, authorisations: 7, consents: 8, resolution: 9 };

/** The steps of this contract. Two of them are for trade-ins, a mandate has no payments and no consents, and a holder who gets the invoices is asked for once. */
export function roadOf(contract: ContractData, setup: Setup): readonly number[] {
  const omitted = [
    ...(isMandate(contract) ? [STEP.plan, STEP.consents, STEP.resolution]
      : contract.righeVen.length > 0 || isPermutaRichiesta(contract, setup) ? [] : [STEP.tradeIn, STEP.resolution]),
    ...(isHolderBilled(contract) ? [STEP.payer] : []),
  ];
  return Array.from({ length: LAST }, (_, i) => i + 1).filter((step) => !omitted.includes(step));
}

/** For each step when it is complete. The others always are. */
const complete: Readonly<Record<number, (contract: ContractData, setup: Setup) => boolean>> = {
  [STEP.quotas]: (contract, setup) => Boolean(contract.operazione) && (isMandate(contract) || contract.righeAcq.length > 0 || isPermutaRichiesta(contract, setup)),
  [STEP.tradeIn]: (contract, setup) => (contract.righeVen.length > 0 || !isPermutaRichiesta(contract, setup)) && (isMandate(contract) || contract.righeAcq.length > 0)
    && areTradable(contract, setup),
  [STEP.summary]: (contract) => isMandate(contract) || Boolean(contract.cod_pag),
  [STEP.holder]: (contract, setup) => Boolean(contract.id_intest) && isKnown(contract.dati_intest, setup) && hasResidence(contract, setup)
    && photosOf(contract, 'INT').length > 0,
  [STEP.payer]: (contract, setup) => Boolean(contract.id_sogfat) && isKnown(contract.dati_sogfat, setup) && photosOf(contract, 'FAT').length > 0,
  [STEP.authorisations]: (contract) => hasPact(contract)
    && (!needsBankData(contract) || [contract.iban, contract.dban, contract.agenzia, contract.indir_banca].every(Boolean)),
  [STEP.consents]: (contract) => contract.informativa1 === 'S',
  [STEP.resolution]: (contract) => contract.righeVen.every(isResolved),
};

const isComplete = (step: number, contract: ContractData, setup: Setup): boolean => complete[step]?.(contract, setup) ?? true;

/** Whether the user can go on from the present step. The last one asks for more than the contract has. */
export const checkNextAbilitato = (contract: ContractData, setup: Setup, completion: Completion): boolean =>
  (contract.step === LAST ? hasReferral(completion) : isComplete(contract.step ?? 1, contract, setup));

/** The first step that is not complete, or that of the documents if they can be made. A complete step may lack something later, when the address book has changed. */
export const firstIncomplete = (contract: ContractData, setup: Setup): number =>
  roadOf(contract, setup).find((step) => step === DOCUMENTS || !isComplete(step, contract, setup))!;

/** Whether the address book has everything about a party that the documents need. */
function isKnown(party: VsgAnasogRow | undefined, { hasProvince }: Setup): boolean {
  const { cod_fisc, indirizzo, provincia, nazione, localita, cap, tel, tel2, email, email2 } = party ?? {};
  return [cod_fisc, indirizzo, provincia || !hasProvince(nazione), localita, cap, tel || tel2, email || email2].every(Boolean);
}

const hasResidence = ({ indir_resid_intest, localit_resid_intest, CAP_resid_intest, prov_resid_intest, dati_intest }: ContractData, { hasProvince }: Setup): boolean =>
  [indir_resid_intest, localit_resid_intest, CAP_resid_intest, prov_resid_intest || !hasProvince(dati_intest?.nazione)].every(Boolean);

/** A pact to buy back some of the quotas names at least one. */
const hasPact = (contract: ContractData): boolean => pactOf(contract) !== 'P' || contract.righeAcq.some((row) => row.patto_riacq === 'S');

/** Whether it is known which earlier contract a quota belongs to. */
const isResolved = ({ num_contr_perm, tot_contr_perm, risol_contr_perm, data_contr_perm }: QuotaRow): boolean =>
  Boolean(num_contr_perm && risol_contr_perm && data_contr_perm) && !big(tot_contr_perm ?? null).eq(0);
