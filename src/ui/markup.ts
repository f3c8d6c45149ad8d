import DOMPurify from 'dompurify';
import { html, type TemplateResult } from 'lit';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';
import { openInBrowser } from '#device/browser.ts';
import { attempt } from './act.ts';

const rules = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea'],
  FORBID_ATTR: ['class', 'id', 'name'], // what they name belongs to the app
};

/** Markup from the server as it is meant to look, without anything that runs or is sent. Its boxes stay within this one, and its links open in the browser. */
export const markup = (text: string): TemplateResult => html`<div class="markup" @click=${follow}>${unsafeHTML(DOMPurify.sanitize(text, rules))}</div>`;

function follow(event: Event): void {
  const link = (event.target as Element).closest<HTMLAnchorElement>('[href]');
  if (!link || /^(mailto|tel):/i.test(link.href)) return; // other apps open these
  event.preventDefault(); // the page would take the place of the app
  void attempt(() => openInBrowser(link.href));
}
