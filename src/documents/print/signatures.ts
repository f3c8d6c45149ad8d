// The signatures that are drawn on the device for a print.
import { open } from '#ui/stack.ts';
import { SIGNATURE } from './rules/template.ts';

const marked = `[${SIGNATURE}]`;
const parsed = (html: string): Document => new DOMParser().parseFromString(html, 'text/html');

/** The number of places for signatures in a page. */
export const placesIn = (html: string): number => parsed(html).querySelectorAll(marked).length;

/** Lets the customer sign a page in all its places. The answer is the signed page, or undefined if the user gives up. */
export async function signedOnDevice(html: string): Promise<string | undefined> {
  const images = await open('firmaPanel', { count: placesIn(html) });
  return images && PDF_applicaFirmeInTemplate(html, images);
}

/** Puts the pictures of signatures into a page. Each fills the element around its place. */
export function PDF_applicaFirmeInTemplate(html: string, images: readonly string[]): string {
  const page = parsed(html);
  for (const image of images) {
    const around = page.querySelector(marked)?.parentElement;
    if (!around) break;
    for (const place of around.querySelectorAll(marked)) place.remove();
    around.style.position = 'relative';
    around.insertAdjacentHTML('beforeend', `
      <span style="display: inline-block; height: 3em"></span>
      <img src="${image}" style="position: absolute; inset: 0; margin: auto; max-width: 100%; max-height: 100%">`);
  }
  return page.documentElement.outerHTML;
}
