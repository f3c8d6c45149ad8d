import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { keepAwake } from '#device/screen.ts';
import { toldEnough } from './newer-app.ts';
import { tellUnreadable } from './server/unreadable.ts';

const running = shared(false);
/** The number of requests that run beside it. */
const beside = shared(0);

/** Whether the user can go on while it runs, because it runs behind a page. */
const behind = shared(false);

/** Whether a synchronisation is under way that the user has to wait for. Meanwhile the back button does nothing, and modules don't open. */
export const getSyncRunning = (): boolean => (running.value && !behind.value) || beside.value > 0;

/** Runs a synchronisation, one at a time. Meanwhile the screen stays on. */
export async function synchronising<T>(work: () => Promise<T>, isBehind = false): Promise<T> {
  if (running.value) throw new Failure(text('mob.G_SyncInCorso'));
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  toldEnough.value = '';
  running.value = true;
  behind.value = isBehind;
  keepAwake(true);
  try {
    return await work();
  } finally {
    running.value = behind.value = false;
    keepAwake(false);
    if (!isBehind) tellUnreadable();
  }
}

/** Runs a short request that stores what it receives. It counts as a synchronisation, but any number of them can run at the same time, and beside a long one. */
export async function besideSynchronising<T>(work: () => Promise<T>): Promise<T> {
  beside.value++;
  try {
    return await work();
  } finally {
    beside.value--;
  }
}
