import { checkmarkCircle, ellipseOutline, homeOutline, mapOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { today } from '#base/today.ts';
import { db } from '#database/db.ts';
import { act, attempt } from '#ui/act.ts';
import { panelHead } from '#ui/page-head.ts';
import { badge, empty, icon, listRow } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { SubjectData } from '../../subject.ts';
import { dayName } from '../rules/day.ts';
import { giri_changeVisitato, stopsOf, type Stop } from '../stops.ts';

declare global {
  interface Elements { giroVisiteSoggettoPanel: SubjectVisits }
}

/** The next visits to a customer, grouped by place. A tap marks a visit as made, or takes the mark away. */
@screen('giroVisiteSoggettoPanel')
export class SubjectVisits extends Screen<SubjectData> {
  override readonly panel = true;
  @state() private stops: readonly Stop[] | undefined;
  private day = today.value;

  override async initialize(): Promise<void> {
    const { id_sogg, id_destinatario } = this.params;
    this.stops = await stopsOf(db, id_sogg!, id_destinatario);
  }

  /** On another day the next visits are others. */
  protected override willUpdate(): void {
    if (this.day === today.value) return;
    this.day = today.value;
    void attempt(() => this.initialize());
  }

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Rub_GiriVisite'))}
      <div class="scroll read">
        ${this.stops?.map((stop, i, all) => html`
          ${stop.id_destinatario === all[i - 1]?.id_destinatario ? nothing : this.place(stop)}${this.stop(stop)}`)}
        ${this.stops?.length === 0 ? empty(mapOutline, text('mob.G_NoData')) : nothing}
      </div>`;
  }

  private place({ id_destinatario, rag_dest, rag_soc_ric, indirizzo, localita, provincia, cap }: Stop): TemplateResult {
    return html`
      <h3 class="section">
        <span>${id_destinatario ? html`${icon(homeOutline)} ${rag_dest}` : rag_soc_ric}<br />${[indirizzo, localita, provincia, cap].filter(Boolean).join(' - ')}</span>
      </h3>`;
  }

  private stop(stop: Stop): TemplateResult {
    const { prossima_data_mill, selezionato: visited, codice, ragsoc } = stop;
    return listRow({
      title: dayName(prossima_data_mill),
      lines: [[codice, ragsoc].filter(Boolean).join(' - ')],
      end: visited ? badge('good', checkmarkCircle, text('mob.G_Visitato')) : html`<span class="row-kind">${icon(ellipseOutline)}</span>`,
      faded: Boolean(visited),
      open: () => act(async () => {
        await giri_changeVisitato(db, stop, !visited);
        await this.initialize();
      }),
    });
  }
}
