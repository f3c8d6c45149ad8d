import { big } from '#base/amount.ts';
import type { ContractData } from './contract.ts';

/** Whether the user is asked for a commercial promotion: there is one, and the sale is large enough. */
export const offersPromotion = ({ prom_commer, totDelta, delta_min_promo }: ContractData): boolean =>
  Boolean(prom_commer) && prom_commer !== 'N' && big(totDelta ?? null).gte(big(delta_min_promo ?? null));

/** Whether the promotion is printed. The answer is kept while the sale is too small. */
export const getsPromotion = (contract: ContractData): boolean => contract.promo_SN === 'S' && offersPromotion(contract);
