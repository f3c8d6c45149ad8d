import { Capacitor } from '@capacitor/core';

/**
 * Loads what is otherwise loaded with its first use: documents, pictures and archives. On a phone this is a part of the app. A browser fetches it from the server,
 * and must do so while there is a network.
 */
export function loadInAdvance(): void {
  if (Capacitor.isNativePlatform()) return;
  requestIdleCallback(() => {
    for (const loading of [
      import('@cantoo/pdf-lib'), import('@cantoo/fontkit'), import('./print/draw.ts'), import('./print/fonts.ts').then(({ loadFaces }) => loadFaces()),
      import('cropperjs'), import('photoswipe'), import('fflate'),
    ]) loading.catch(() => {}); // the first use tries again
  }, { timeout: 10_000 });
}
