import { KeepAwake } from '@capacitor-community/keep-awake';
import { getOsType } from './identity.ts';

export const getDisplayWidth = (): number => innerWidth || screen.width;
export const getDisplayHeight = (): number => innerHeight || screen.height;

/** How the screen is held. On a phone the keyboard makes the window low but never wide, so only its width counts there. */
export function idDev_getOrient(): 'portrait' | 'landscape' {
  const side = getOsType() ? Math.min(screen.width, screen.height) : getDisplayHeight();
  return getDisplayWidth() <= side ? 'portrait' : 'landscape';
}

/** What the device's own bars and rounded corners take away at a side of the screen, in whole pixels. */
export const safeInset = (side: 'top' | 'bottom'): number =>
  Math.round(Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue(`--ion-safe-area-${side}`)) || 0);

/** Keeps the screen on, or lets it sleep again. */
export function keepAwake(on: boolean): void {
  (on ? KeepAwake.keepAwake() : KeepAwake.allowSleep()).catch(() => {}); // a browser may refuse, and the work goes on all the same
}
