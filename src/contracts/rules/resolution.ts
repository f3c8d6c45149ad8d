// The earlier contracts whose quotas are traded in, and which are therefore resolved.
import type { ContractData, QuotaRow } from './contract.ts';

export type Terms = Pick<QuotaRow, 'risol_contr_perm' | 'tot_contr_perm' | 'data_contr_perm'>;

/** Takes what the user enters about the earlier contract of a quota. It holds for all quotas with the number of this contract. */
export const withTerms = (contract: ContractData, index: number, terms: Partial<Terms>): ContractData => {
  const { num_contr_perm } = contract.righeVen[index]!;
  const isMeant = (row: QuotaRow, i: number): boolean => i === index || Boolean(num_contr_perm && row.num_contr_perm === num_contr_perm);
  return { ...contract, righeVen: contract.righeVen.map((row, i) => (isMeant(row, i) ? { ...row, ...terms } : row)) };
};

/** Takes the number of a quota's earlier contract. If another quota has it, what is known about this contract is taken over. */
export function withContractNumber(contract: ContractData, index: number, num_contr_perm: string): ContractData {
  const known = contract.righeVen.find((row, i) => i !== index && row.num_contr_perm === num_contr_perm);
  const { risol_contr_perm, tot_contr_perm, data_contr_perm } = known ?? {};
  const changed = { num_contr_perm, ...(num_contr_perm && known && { risol_contr_perm, tot_contr_perm, data_contr_perm }) } as Partial<QuotaRow>;
  return { ...contract, righeVen: contract.righeVen.map((row, i) => (i === index ? { ...row, ...changed } : row)) };
}
