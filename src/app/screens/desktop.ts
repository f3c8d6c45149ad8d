import { html, type TemplateResult } from 'lit';
import { Screen, screen } from '#ui/screen.ts';

declare global {
  interface Elements { idMain: Desktop }
}

/** The home screen. */
@screen('idMain')
export class Desktop extends Screen {
  protected override render(): TemplateResult {
    return html`
      <ion-header><ion-toolbar id="idMainToolbar"><ion-title>Tolvaro</ion-title></ion-toolbar></ion-header>
      <ion-content></ion-content>`;
  }
}
