import { Capacitor } from '@capacitor/core';
import { big, formatted, rounded } from '#base/amount.ts';
import { loadFaces } from './print/fonts.ts';

/**
 * Loads what is otherwise loaded with its first use. The first number that is formatted takes as long as drawing a whole list.
 * The libraries for documents, pictures and archives are a part of the app on a phone. A browser fetches them from the server, and must do so while there is a network.
 */
export function loadInAdvance(): void {
  setTimeout(() => {
    formatted(rounded(big(0)));
    if (Capacitor.isNativePlatform()) return;
    for (const loading of [
      import('@cantoo/pdf-lib'), import('@cantoo/fontkit'), import('./print/draw.ts'), loadFaces(),
      import('cropperjs'), import('photoswipe'), import('fflate'),
    ]) loading.catch(() => {}); // the first use tries again
  }, 1000);
}
