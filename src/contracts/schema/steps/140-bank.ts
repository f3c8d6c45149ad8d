import { addColumns } from './add-columns.ts';

/** Bank data, and the pact to buy a quota back. */
export default [
  ...addColumns('contratti_hlv', 'iban VARCHAR(50)', 'dban VARCHAR(100)', 'swift VARCHAR(25)', 'patto_riacq VARCHAR(1)'),
];
