import { addColumns } from './add-columns.ts';

/** The contracts that the customer gives back for a new one. */
export default [
  ...addColumns('contratti_hlv_r',
    'num_contr_perm VARCHAR(50)', 'tot_contr_perm NUMERIC', 'risol_contr_perm VARCHAR(1)', 'data_contr_perm INTEGER', 'prezzo_abbattuto NUMERIC'),
  ...addColumns('per_hlv_matrice', 'sco_max_cant DECIMAL'),
];
