// Service cases, which technicians work on.
import type { Area } from '../call.ts';
import { detail } from './detail.ts';
import { download } from './download.ts';
import { companies, workSettings } from './settings.ts';

export const cases: Area = { calls: [detail, download, workSettings], companies };
