import { KeepAwake } from '@capacitor-community/keep-awake';
import { getOsType } from './identity.ts';

export const getDisplayWidth = (): number => innerWidth || screen.width;
export const getDisplayHeight = (): number => innerHeight || screen.height;

/** The orientation of the screen. On a phone only the width of the window is compared, because the keyboard reduces the height. */
export function idDev_getOrient(): 'portrait' | 'landscape' {
  const side = getOsType() ? Math.min(screen.width, screen.height) : getDisplayHeight();
  return getDisplayWidth() <= side ? 'portrait' : 'landscape';
}

let working = 0;
let switched: Promise<unknown> = Promise.resolve();

/** Keeps the screen on, or lets it sleep again. */
function keepOn(on: boolean): void {
  switched = switched.then(() => (on ? KeepAwake.keepAwake() : KeepAwake.allowSleep())).catch(() => {}); // a browser may refuse; the work continues all the same
}

/** Keeps the screen on during some work: an iPhone that falls asleep breaks off what it is sending. */
export async function awake<T>(work: () => Promise<T>): Promise<T> {
  if (working++ === 0) keepOn(true);
  try {
    return await work();
  } finally {
    if (--working === 0) keepOn(false);
  }
}
