import DOMPurify from 'dompurify';
import { html, type TemplateResult } from 'lit';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';

/** Markup from the server as it is meant to look, without anything that runs. */
export const markup = (text: string): TemplateResult => html`${unsafeHTML(DOMPurify.sanitize(text))}`;
