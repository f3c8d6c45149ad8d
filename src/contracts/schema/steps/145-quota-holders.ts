import { addColumns } from './add-columns.ts';

/** The holder of a quota can differ from its owner. */
export default [
  ...addColumns('contratti_hlv_r', 'intestatario INTEGER'),
];
