import { addColumns } from './add-columns.ts';

/** Whether the customer wants the promotion. */
export default [
  ...addColumns('contratti_hlv', 'promo_SN VARCHAR(5)'),
];
