import { arrowBackOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { getOsType } from '#device/identity.ts';
import { icon } from '#ui/pieces.ts';
import { back } from '#ui/stack.ts';

/** The back button of a first screen leaves the app, which only Android allows. */
export const exitButton = (id: string): TemplateResult | typeof nothing => (getOsType() === 'Android'
  ? html`<ion-buttons slot="start"><ion-button id=${id} aria-label=${text('mob.G_ExitTitle')} @click=${back}>${icon(arrowBackOutline)}</ion-button></ion-buttons>`
  : nothing);
