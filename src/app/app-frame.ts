import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { colourScheme } from '#core/configuration/stored.ts';
import '#ui/app-mask.ts';
import '#ui/progress-bars.ts';
import { View } from '#ui/view.ts';

/** What is always there: the colours, the place of the screens, the mask and the progress of long jobs. */
@customElement('app-frame')
export class AppFrame extends View {
  protected override willUpdate(): void {
    document.documentElement.dataset.theme = colourScheme.value;
  }

  protected override render(): TemplateResult {
    return html`
      <div class="ion-page" id="screens"></div>
      <app-mask></app-mask>
      <progress-bars></progress-bars>`;
  }
}
