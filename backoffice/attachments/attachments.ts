import type { Area } from '../call.ts';

export const attachments: Area = { companies: [{ modules: ['_CAAL'] }, {}] };
