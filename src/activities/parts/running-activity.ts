import { playOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { icon } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';
import '../activities.css';
import { att_apriAttivitaInCorso } from '../activities.ts';
import { runningRow } from '../running.ts';

/** Is shown above every page while a row runs. A tap opens its activity. */
@customElement('running-activity')
export class RunningActivity extends View {
  /** Makes room for the banner above the screens. */
  protected override willUpdate(): void {
    this.toggleAttribute('running', runningRow() !== undefined);
  }

  protected override render(): TemplateResult | typeof nothing {
    if (!runningRow()) return nothing;
    return html`
      <button type="button" class="running" id="attivitaInCorsoBanner" @click=${() => act(() => att_apriAttivitaInCorso(db))}>
        ${icon(playOutline)}${text('mob.Att_InCorso')}
      </button>`;
  }
}
