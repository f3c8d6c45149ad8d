import type { ContractData } from '../contract.ts';

/** The payment code of a plan that the user has made. */
export const PERSONAL = 'PERS';

/** The contract without its payment plan, which no longer fits after a change. */
export const withoutPlan = (contract: ContractData): ContractData => ({ ...contract, righePag: null });
