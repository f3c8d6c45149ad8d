import DOMPurify from 'dompurify';
import { html, type TemplateResult } from 'lit';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { openInBrowser } from '#device/browser.ts';
import { attempt } from './act.ts';

const rules = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea'],
  FORBID_ATTR: ['class', 'id', 'name'], // such names are used by the app
};

/** Markup from the server without scripts and forms. */
export const cleaned = (text: string): string => DOMPurify.sanitize(text, rules);

/** Shows markup from the server. Its boxes stay inside this one, and its links open in the browser. */
export const markup = (text: string): TemplateResult => html`<div class="markup" @click=${follow}>${unsafeHTML(cleaned(text))}</div>`;

function follow(event: Event): void {
  const address = (event.target as Element).closest('[href]')?.getAttribute('href')?.trim(); // as written: the browser would complete it with the app's own address
  if (address === undefined || /^(mailto|tel):/i.test(address)) return; // other apps open these
  event.preventDefault(); // otherwise the page would replace the app
  void attempt(() => openInBrowser(address));
}
