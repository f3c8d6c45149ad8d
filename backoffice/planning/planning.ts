import type { Area } from '../call.ts';

export const planning: Area = { companies: [{ modules: ['_PLAN', '_RISO'] }, {}] };
