// The keyboard of a phone covers half of the screen. The app's page becomes lower by itself, and so does that of most browsers.
import { Capacitor } from '@capacitor/core';

/** Browsers on iPhones put the keyboard over the page, so the page is fitted into what is left. */
function fit(): void {
  const { height, offsetTop, scale } = visualViewport!;
  const isCovered = scale === 1 && innerHeight - height > 1;
  document.body.style.cssText = isCovered ? `top: ${offsetTop}px; height: ${height}px; --ion-safe-area-bottom: 0px` : '';
}
if (!Capacitor.isNativePlatform()) for (const change of ['resize', 'scroll']) visualViewport!.addEventListener(change, fit);
