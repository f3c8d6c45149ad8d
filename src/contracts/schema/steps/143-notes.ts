import { addColumns } from './add-columns.ts';

/** The summary that is sent with a contract. */
export default [
  ...addColumns('contratti_hlv', 'note_riepilogative VARCHAR(2000)'),
];
