import type { Area } from '../call.ts';

const rights = { apnpr: 'S', apepr: 'S', dispo: 'S' };

export const cases: Area = {
  companies: [{
    ...rights, modules: ['_PRCR', '_APPC'],
    precompilate: [], tipi_pra: ['A'],
    coll_relaz: [{ id_pra_coll_relaz: 1, descriz_verso_1: 'genera', descriz_verso_2: 'generata da' }],
  }, rights],
};
