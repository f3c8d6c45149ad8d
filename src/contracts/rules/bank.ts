import type { ContractData } from './contract.ts';

const TRANSFERS = ['BN', 'ODB'];

const ways = ({ righePag }: ContractData): string[] => (righePag ?? []).map(({ cod_tp_pag }) => (cod_tp_pag ?? '').toUpperCase());

/** Whether an instalment is a bank transfer, which the company can be allowed to collect. */
export const hasTransfers = (contract: ContractData): boolean => ways(contract).some((way) => TRANSFERS.includes(way));

/** Whether a bank account is needed: for a direct debit, or for transfers that the company collects. */
export const needsBankData = (contract: ContractData): boolean => contract.tipo_vendita === 'C'
  && (contract.taa_con_rid === 'S' || ways(contract).includes('RID') || (contract.risc_bonifico === 'S' && hasTransfers(contract)));
