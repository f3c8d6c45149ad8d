import { arrowBackOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { getOsType } from '#device/identity.ts';
import { icon } from '#ui/pieces.ts';
import { back } from '#ui/stack.ts';

/** A button that closes the app, in the place of the back button. Only Android allows this. */
export const exitButton = (id: string): TemplateResult | typeof nothing => (getOsType() === 'Android'
  ? html`<ion-buttons slot="start"><ion-button id=${id} aria-label=${text('mob.G_ExitTitle')} @click=${back}>${icon(arrowBackOutline)}</ion-button></ion-buttons>`
  : nothing);
