import { addColumns } from './add-columns.ts';

/** The branch of the bank, the smallest sum for a promotion, and notes on the price list. */
export default [
  ...addColumns('contratti_hlv', 'agenzia VARCHAR(50)', 'indir_banca VARCHAR(50)'),
  ...addColumns('per_hlv_matrice', 'delta_min_promo NUMERIC'),
  ...addColumns('per_hlv_holval', 'note_listino VARCHAR(100)'),
];
