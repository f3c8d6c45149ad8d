import { arrowBackOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { iconButton, type Content } from './pieces.ts';
import { back } from './stack.ts';

interface Head {
  /** The second line: whom or what the page is about. */
  about?: Content | null;
  /** A badge, a sum, or buttons for what else can be done. */
  end?: Content;
}

interface PageHead extends Head {
  /** In the place of the way back: a wizard is left by a door. */
  start?: Content;
  ids?: { readonly bar?: string; readonly back?: string; readonly title?: string };
}

const secondLine = (about: Head['about']): Content => (about && about !== nothing ? html`<small>${about}</small>` : nothing);

/** The bar of a page: the way back, the title, and at the right what else can be done. */
export const pageHead = (title: Content, { about, end = nothing, start, ids = {} }: PageHead = {}): TemplateResult => html`
  <ion-header><ion-toolbar id=${ids.bar ?? nothing}>
    <ion-buttons slot="start">
      ${start ?? html`<ion-back-button id=${ids.back ?? nothing} aria-label=${text('mob.Cohv_Indietro')} default-href="#" text="" @click=${back}></ion-back-button>`}
    </ion-buttons>
    <ion-title id=${ids.title ?? nothing}><span>${title}</span> ${secondLine(about)}</ion-title>
    ${end === nothing ? nothing : html`<ion-buttons slot="end">${end}</ion-buttons>`}
  </ion-toolbar></ion-header>`;

/** The head of a panel that has no button to leave it at its foot. */
export const panelHead = (title: Content, { about, end = nothing }: Head = {}): TemplateResult => html`
  <header class="subject">
    ${iconButton(arrowBackOutline, text('mob.Cohv_Indietro'), back)}<h2>${title} ${secondLine(about)}</h2>${end}
  </header>`;
