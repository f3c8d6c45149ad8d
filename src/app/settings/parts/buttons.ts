import { html, type TemplateResult } from 'lit';
import { text, type TextKey } from '#base/texts.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';

export const button = (id: string, label: TextKey, work: () => Promise<unknown>, look = ''): TemplateResult =>
  html`<button type="button" id=${id} class="btn ${look}" @click=${() => act(work)}>${text(label)}</button>`;

/** An entry in a list of buttons. Without `work` it is disabled. */
export const entry = (id: string, svg: string, label: TextKey, work?: () => Promise<unknown>): TemplateResult =>
  html`<button type="button" id=${id} class="option" ?disabled=${!work} @click=${() => work && act(work)}>${text(label)}${icon(svg)}</button>`;
