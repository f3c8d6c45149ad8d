import { addColumns } from './add-columns.ts';

/** The net amount of a quota's present contract. */
export default [
  ...addColumns('per_hlv_holval', 'imp_ctr_netto NUMERIC'),
];
