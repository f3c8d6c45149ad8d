import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { keepAwake } from '#device/screen.ts';
import { toldEnough } from './newer-app.ts';
import { tellUnreadable } from './server/unreadable.ts';

const running = shared(false);

/** Whether a synchronisation is under way that the user has to wait for. Meanwhile the back button does nothing, and modules don't open. */
export const getSyncRunning = (): boolean => running.value;

/** Runs a synchronisation, one at a time. Meanwhile the screen stays on. */
export async function synchronising<T>(work: () => Promise<T>): Promise<T> {
  if (running.value) throw new Failure(text('mob.G_SyncInCorso'));
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  toldEnough.value = '';
  running.value = true;
  keepAwake(true);
  try {
    return await work();
  } finally {
    running.value = false;
    keepAwake(false);
    tellUnreadable();
  }
}
