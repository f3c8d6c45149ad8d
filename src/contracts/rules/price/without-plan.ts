import type { ContractData } from '../contract.ts';

/** The payment code of a plan that the user has made. */
export const PERSONAL = 'PERS';

/** The contract without its payment plan, which no longer fits after a change. The code of a plan that the user has made goes with it. */
export const withoutPlan = (contract: ContractData): ContractData =>
  ({ ...contract, righePag: null, ...(contract.cod_pag === PERSONAL && { cod_pag: null, des_pag: null }) });
