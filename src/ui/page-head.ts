import { arrowBackOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { icon, iconButton, type Content } from './pieces.ts';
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

/** The button that leaves a page. Its name is another one where it closes the app. */
export const backButton = (name: string, id?: string): TemplateResult =>
  html`<button type="button" class="btn" id=${id ?? nothing} aria-label=${name} @click=${back}>${icon(arrowBackOutline)}</button>`;

/** The bar of a page: the back button, the title, and on the right further actions. */
export const pageHead = (title: Content, { about, end = nothing, start, ids = {} }: PageHead = {}): TemplateResult => html`
  <header class="bar" id=${ids.bar ?? nothing}>
    ${start ?? backButton(text('mob.Cohv_Indietro'), ids.back)}
    <h1 id=${ids.title ?? nothing}><span>${title}</span> ${secondLine(about)}</h1>
    ${end}
  </header>`;

/** The head of a panel, with a button that closes it. It is for panels without such a button at their foot. */
export const panelHead = (title: Content, { about, end = nothing }: Head = {}): TemplateResult => html`
  <header class="subject">
    ${iconButton(arrowBackOutline, text('mob.Cohv_Indietro'), back)}<h2>${title} ${secondLine(about)}</h2>${end}
  </header>`;
