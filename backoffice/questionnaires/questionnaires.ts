import type { Area } from '../call.ts';

const rights = { ammqu: 'S', qvcom: 'S', qcona: 'S' };

export const questionnaires: Area = { companies: [{ ...rights, modules: ['_QUES'] }, rights] };
