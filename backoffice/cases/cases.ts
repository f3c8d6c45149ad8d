// Service cases, which technicians work on.
import type { Area } from '../call.ts';
import { download } from './download.ts';
import { companies, workSettings } from './settings.ts';

export const cases: Area = { calls: [download, workSettings], companies };
