// For whom prices are shown.
import { shared } from '#base/shared.ts';

/** The customer, its first price list and what follows from the list. They are set and cleared together. */
export interface CatalogPriceContext {
  readonly customer: string | null;
  readonly name: string | null;
  readonly list: string | null;
  /** Empty for euros. */
  readonly currency: string;
  readonly vatIncluded: boolean;
  /** Whether the list has discounts of its own. If not, a customer gets those of the discount matrix. */
  readonly listDiscounts: boolean;
}

export const nobody: CatalogPriceContext = { customer: null, name: null, list: null, currency: '', vatIncluded: false, listDiscounts: false };

export const priceContext = shared(nobody);
