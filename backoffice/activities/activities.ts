import type { Area } from '../call.ts';

export const activities: Area = { companies: [{ modules: ['_CONS'] }, {}] };
