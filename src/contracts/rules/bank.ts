import { isMandate, type ContractData, type PaymentPlanRow } from './contract.ts';

/** How an instalment is paid. Some companies write the codes in small letters. */
export const wayOf = ({ cod_tp_pag }: PaymentPlanRow): string => (cod_tp_pag ?? '').toUpperCase();

/** Whether an instalment is a bank transfer, which the company can be allowed to collect. */
export const isTransfer = (row: PaymentPlanRow): boolean => ['BN', 'ODB'].includes(wayOf(row));

export const hasTransfers = ({ righePag }: ContractData): boolean => (righePag ?? []).some(isTransfer);

/** Whether an instalment is a direct debit. */
export const hasDebits = ({ righePag }: ContractData): boolean => (righePag ?? []).some((row) => wayOf(row) === 'RID');

/** Whether a bank account is needed: for a direct debit, or for transfers that the company collects. */
export const needsBankData = (contract: ContractData): boolean => !isMandate(contract)
  && (contract.taa_con_rid === 'S' || hasDebits(contract) || (contract.risc_bonifico === 'S' && hasTransfers(contract)));
