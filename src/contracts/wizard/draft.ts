// The contract that is open in the wizard. Every step changes it here.
import { shared } from '#base/shared.ts';
import type { ContractData } from '../rules/contract.ts';
import { priced } from '../rules/price/pricing.ts';
import type { Setup } from '../rules/setup.ts';

export const draft = shared<ContractData>({ tipo_vendita: 'C', righeAcq: [], righeVen: [] });

/** What the back office allows for it. */
export const setup = shared<Setup>({ matrix: [], payments: [], hotels: [], operations: [], documents: [], countries: [], provinces: [], hasProvince: () => true });

export const change = (fields: Partial<ContractData>): void => { draft.value = { ...draft.value, ...fields }; };

/** Takes a change that can concern what the contract costs. */
export const reprice = (contract: ContractData): void => { draft.value = priced(contract, setup.value); };
