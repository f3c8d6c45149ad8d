import { helpOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { shared } from '#base/shared.ts';
import { text } from '#base/texts.ts';
import { colourScheme } from '#core/configuration/stored.ts';
import { idDev_inviaReportApp } from '#core/support-report.ts';
import { db } from '#database/db.ts';
import { attempt } from '#ui/act.ts';
import '#ui/app-mask.ts';
import { icon } from '#ui/pieces.ts';
import '#ui/progress-bars.ts';
import { activeScreen } from '#ui/stack.ts';
import { View } from '#ui/view.ts';
import './notification-banner.ts';

/** True when the start takes so long that the user is offered a report for the support. */
export const isLate = shared(false);

/** The banner of a running activity. It is loaded after the first screen. */
const running = 'running-activity';

/** The parts that are always there: the place for the screens, the mask and the progress of long jobs. */
@customElement('app-frame')
export class AppFrame extends View {
  protected override willUpdate(): void {
    const { documentElement } = document;
    for (const [name, value] of [['lang', text('mob.G_Locale')], ['data-theme', colourScheme.value]] as const) {
      if (documentElement.getAttribute(name) !== value) documentElement.setAttribute(name, value); // setting the same again would cost a new style for all elements
    }
  }

  protected override firstUpdated(): void {
    void customElements.whenDefined(running).then(() => this.requestUpdate());
  }

  protected override render(): TemplateResult {
    return html`
      ${customElements.get(running) ? html`<running-activity></running-activity>` : nothing}
      <div class="ion-page" id="screens"></div>
      <app-mask></app-mask>
      <progress-bars></progress-bars>
      <notification-banner></notification-banner>
      ${isLate.value && !activeScreen.value
        ? html`
          <button type="button" id="button_report_startup" class="btn" aria-label=${text('mob.G_InviaReport')} @click=${this.report}>${icon(helpOutline)}</button>`
        : nothing}`;
  }

  private report(): void {
    void attempt(() => idDev_inviaReportApp(db)); // `act` does nothing while the mask is up
  }
}
