import { addColumns } from './add-columns.ts';

/** Whether a total was typed by hand. */
export default [
  ...addColumns('contratti_hlv', 'perm_mod_sn VARCHAR(1)'),
];
