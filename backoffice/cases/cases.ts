// Service cases, which technicians work on.
import type { Area } from '../call.ts';
import { installations } from '../installations/installations.ts';
import { detail } from './detail.ts';
import { download } from './download.ts';
import { searches } from './search.ts';
import { companies, workSettings } from './settings.ts';
import { work } from './work.ts';

export const cases: Area = { calls: [detail, download, searches, work, workSettings, installations], companies };
