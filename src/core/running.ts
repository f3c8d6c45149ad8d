import { shared } from '#base/shared.ts';
import { keepAwake } from '#device/screen.ts';

const running = shared(false);

/** Whether a synchronisation is under way. */
export const getSyncRunning = (): boolean => running.value;

/** Says that a synchronisation begins or ends; the screen stays on meanwhile. */
export function setSyncRunning(on: boolean): void {
  running.value = on;
  keepAwake(on);
}
