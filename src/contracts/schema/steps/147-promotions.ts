import { addColumns } from './add-columns.ts';

/** Commercial promotions. */
export default [
  ...addColumns('per_hlv_matrice', 'prom_commer VARCHAR(5)'),
];
