import { html, nothing, type TemplateResult } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { live } from 'lit/directives/live.js';
import { timeText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { asksForNewestStock } from '#core/company/selling.ts';
import { View } from '#ui/view.ts';
import { endPause, idSMaga_alertDispOnlineFallita, idSMaga_checkIfDispOnline, pauseLeft } from '../pause.ts';

/** The switch for requests for the newest stock, in filters of articles. During a pause it says when they continue. */
@customElement('online-stock')
export class OnlineStock extends View {
  /** Without a network the user is not asked whether to pause. */
  @property({ type: Boolean }) quiet = false;
  private tick = 0;

  override async initialize(): Promise<void> {
    if (!this.quiet && asksForNewestStock() && pauseLeft() === 0 && !idSMaga_checkIfDispOnline()) await idSMaga_alertDispOnlineFallita(true);
  }

  protected override updated(): void {
    super.updated();
    clearTimeout(this.tick);
    if (pauseLeft() > 0) this.tick = window.setTimeout(() => this.requestUpdate(), 1000);
  }

  protected override render(): TemplateResult | typeof nothing {
    if (!asksForNewestStock()) return nothing;
    const left = pauseLeft();
    return html`
      <ion-toggle id="checkDispOnline" justify="space-between" .checked=${live(idSMaga_checkIfDispOnline())} @ionChange=${this.switch}>
        ${text('mob.Doc_RecDispOnline')}
      </ion-toggle>
      <div id="labelCountDown" class="row-line" ?hidden=${left === 0}>
        ${text('mob.Doc_AggDispRiattTra')} ${timeText(Math.ceil(left / 1000)) /* seconds in place of minutes: 04:59 */}
      </div>`;
  }

  private async switch({ target }: Event): Promise<void> {
    if ((target as HTMLIonToggleElement).checked) endPause();
    else await idSMaga_alertDispOnlineFallita(false);
    this.requestUpdate();
  }
}
