// All upgrade steps. They have a file of their own, so that a start without an upgrade doesn't load them.
import type { Step, Steps } from './upgrade.ts';

const files = Object.entries(import.meta.glob<Step>(['./steps/[0-9]*.ts', '!**/*.test.ts'], { eager: true }));

/** The steps by version. Most versions change nothing and have no step. */
export const steps: Steps = Object.fromEntries(files.map(([path, step]) => [parseInt(path.slice('./steps/'.length)), step]));
