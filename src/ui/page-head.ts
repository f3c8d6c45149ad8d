import { arrowBackOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { iconButton, type Content } from './pieces.ts';
import { back } from './stack.ts';

interface Head {
  /** The second line: the person or thing that the page is about. */
  about?: Content | null;
  /** A badge, a sum, or buttons for further actions. */
  end?: Content;
}

interface PageHead extends Head {
  /** Replaces the back button: a wizard has a button that leaves it. */
  start?: Content;
  ids?: { readonly bar?: string; readonly back?: string; readonly title?: string };
}

const secondLine = (about: Head['about']): Content => (about && about !== nothing ? html`<small>${about}</small>` : nothing);

/** The bar of a page: the back button, the title, and on the right further actions. */
export const pageHead = (title: Content, { about, end = nothing, start, ids = {} }: PageHead = {}): TemplateResult => html`
  <ion-header><ion-toolbar id=${ids.bar ?? nothing}>
    <ion-buttons slot="start">
      ${start ?? html`<ion-back-button id=${ids.back ?? nothing} aria-label=${text('mob.Cohv_Indietro')} default-href="#" text="" @click=${back}></ion-back-button>`}
    </ion-buttons>
    <ion-title id=${ids.title ?? nothing}><span>${title}</span> ${secondLine(about)}</ion-title>
    ${end === nothing ? nothing : html`<ion-buttons slot="end">${end}</ion-buttons>`}
  </ion-toolbar></ion-header>`;

/** The head of a panel, with a button that closes it. It is for panels without such a button at their foot. */
export const panelHead = (title: Content, { about, end = nothing }: Head = {}): TemplateResult => html`
  <header class="subject">
    ${iconButton(arrowBackOutline, text('mob.Cohv_Indietro'), back)}<h2>${title} ${secondLine(about)}</h2>${end}
  </header>`;
