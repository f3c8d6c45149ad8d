import { addColumns } from './add-columns.ts';

/** The present contract of each quota. */
export default [
  ...addColumns('per_hlv_holval',
    'suffisso_doc VARCHAR(10)', 'dt_stipula INTEGER', 'imponib_ctr NUMERIC', 'sn_ctr_pagato VARCHAR(1)', 'imp_ctr NUMERIC', 'cod_stato VARCHAR(5)'),
];
