// All upgrade steps, in a file of its own: a start that has nothing to upgrade doesn't load them.
import type { Step, Steps } from './upgrade.ts';

const files = Object.entries(import.meta.glob<Step>(['./steps/[0-9]*.ts', '!**/*.test.ts'], { eager: true }));

/** By version; most versions change nothing and have none. */
export const steps: Steps = Object.fromEntries(files.map(([path, step]) => [parseInt(path.slice('./steps/'.length)), step]));
