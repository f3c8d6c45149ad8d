import { Failure } from '#base/failure.ts';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { awake } from '#device/screen.ts';
import { toldEnough } from './newer-app.ts';
import { idL_richiediAbilitazione } from './server/device-number.ts';
import { tellUnreadable } from './server/unreadable.ts';

const running = shared(false);

/** Whether a synchronisation is under way that the user has to wait for. Meanwhile the back button does nothing, and modules don't open. */
export const getSyncRunning = (): boolean => running.value;

/** Runs a synchronisation, one at a time. Meanwhile the screen stays on. A device without a number gets it first, because the server tells what it has counted by it. */
export async function synchronising<T>(db: Sql, work: () => Promise<T>): Promise<T> {
  if (running.value) throw new Failure(text('mob.G_SyncInCorso'));
  if (!idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  toldEnough.value = '';
  running.value = true;
  try {
    return await awake(async () => {
      await idL_richiediAbilitazione(db).catch(console.warn);
      return work();
    });
  } finally {
    running.value = false;
    tellUnreadable();
  }
}
