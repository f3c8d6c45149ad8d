import { html, nothing, type TemplateResult } from 'lit';
import type { Content } from './pieces.ts';
import { back } from './stack.ts';

/** The bar of a page: the way back, the title, and at the right what else can be done. */
export const pageHead = (title: string, ids: { bar?: string; back?: string; title?: string } = {}, end: Content = nothing): TemplateResult => html`
  <ion-header><ion-toolbar id=${ids.bar ?? nothing}>
    <ion-buttons slot="start"><ion-back-button id=${ids.back ?? nothing} default-href="#" text="" @click=${back}></ion-back-button></ion-buttons>
    <ion-title id=${ids.title ?? nothing}><span>${title}</span></ion-title>
    ${end === nothing ? nothing : html`<ion-buttons slot="end">${end}</ion-buttons>`}
  </ion-toolbar></ion-header>`;
