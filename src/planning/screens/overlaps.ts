import { calendarOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { back } from '#ui/stack.ts';
import type { Overlap } from '../edit.ts';

declare global {
  interface Elements { PlanningSovrapposizioni: Overlaps }
}

/** Lists the other events at the same time. It answers with true if the event is to be saved anyway. */
@screen('PlanningSovrapposizioni')
export class Overlaps extends Screen<readonly Overlap[], true> {
  override readonly panel = true;
  override readonly low = true;

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.Plan_Sovrapposizioni')}</h2></header>
      <div class="panel-body">
        <div>${text('mob.Plan_SovrapposizioniRilevate').replace('<br>', ' ')}</div>
        <div class="card read">
          ${this.params.map(({ titSov, sogSov, datiSov, dataSov, oraLav }) => listRow({
            kind: [calendarOutline, text('mob.Plan_Evento')],
            title: titSov ?? '',
            lines: [[sogSov?.trim(), datiSov].filter(Boolean).join(' - '), dataSov ?? '', oraLav ? `${text('mob.Plan_OrarioLavorativo')} : ${oraLav}` : ''],
          }))}
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${back}>${text('mob.Plan_Annulla')}</button>
        <button type="button" class="btn main" @click=${() => this.close(true)}>${text('mob.Plan_Conferma')}</button>
      </footer>`;
  }
}
