import type { Options } from '#ui/fields/select-field.ts';

/** The ways to pay an instalment. */
export const idContHlv_optionsTpPag: Options = [
  ['AS', 'Assegno'], ['BN', 'Bonifico'], ['RD', 'Rimessa Diretta'], ['RID', 'SDD SEPA'], ['ODB', 'Ordine Pagamento Revocabile'],
];
