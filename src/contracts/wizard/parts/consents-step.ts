import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { bind } from '#ui/bind.ts';
import { View } from '#ui/view.ts';
import { draft } from '../draft.ts';

/** As the customer reads them on paper. */
const consents = {
  informativa1: ['Consenso alla comunicazione', 'Sono consapevole che, in mancanza del presente consenso, non potrà essere dato seguito al contratto.'],
  informativa2: ['Consenso per finalità promozionali'],
  informativa3: ['Consenso per la comunicazione dei dati per lo scambio vacanze'],
} as const;

/** What the customer consents to. Without the first consent there is no contract. */
@customElement('consents-step')
export class ConsentsStep extends View {
  protected override render(): TemplateResult {
    return html`<div class="panel-body">
      ${(Object.keys(consents) as (keyof typeof consents)[]).map((field) => html`
        <div class="card"><div class="panel-body">
          ${consents[field].map((line) => html`<span>${line}</span>`)}
          <ion-toggle justify="space-between" ${bind(draft, field)}>
            <strong>${text(draft.value[field] === 'S' ? 'mob.Cohv_Consento' : 'mob.Cohv_NonConsento')}</strong>
          </ion-toggle>
        </div></div>`)}
    </div>`;
  }
}
