import { KeepAwake } from '@capacitor-community/keep-awake';
import { getOsType } from './identity.ts';

export const getDisplayWidth = (): number => innerWidth || screen.width;
export const getDisplayHeight = (): number => innerHeight || screen.height;

/** The orientation of the screen. On a phone only the width of the window is compared, because the keyboard reduces the height. */
export function idDev_getOrient(): 'portrait' | 'landscape' {
  const side = getOsType() ? Math.min(screen.width, screen.height) : getDisplayHeight();
  return getDisplayWidth() <= side ? 'portrait' : 'landscape';
}

/** Keeps the screen on, or lets it sleep again. */
export function keepAwake(on: boolean): void {
  (on ? KeepAwake.keepAwake() : KeepAwake.allowSleep()).catch(() => {}); // a browser may refuse; the work continues all the same
}
