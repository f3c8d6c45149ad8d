import { addColumns } from './add-columns.ts';

/** The pact can concern single quotas. */
export default [
  ...addColumns('contratti_hlv_r', 'patto_riacq VARCHAR(1)'),
];
