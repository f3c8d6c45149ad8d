// The pact by which the company buys quotas back: none ("N"), for all quotas ("T") or for some of them ("P").
import type { ContractData, QuotaRow } from './contract.ts';

/** The pact of a contract. The answer is kept while the company has no form for one. */
export const pactOf = ({ cod_patto_riacq, patto_riacq }: ContractData): string => (cod_patto_riacq && patto_riacq) || 'N';

/** Takes the user's choice. For a pact about some quotas he then ticks them; a single quota is meant anyway. */
export function withPact(contract: ContractData, patto_riacq: string): ContractData {
  if (patto_riacq === 'N') return { ...contract, patto_riacq };
  const included = patto_riacq === 'T' || contract.righeAcq.length === 1 ? 'S' : 'N';
  return { ...contract, patto_riacq, righeAcq: contract.righeAcq.map((row) => ({ ...row, patto_riacq: included })) };
}

export const withQuotaInPact = (contract: ContractData, quota: QuotaRow, isIncluded: boolean): ContractData =>
  ({ ...contract, righeAcq: contract.righeAcq.map((row) => (row === quota ? { ...row, patto_riacq: isIncluded ? 'S' : 'N' } : row)) });
