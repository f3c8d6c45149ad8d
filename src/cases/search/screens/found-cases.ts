import { folderOpenOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { caseRow } from '../../list/parts/case-row.ts';
import { shownCase, type Found, type OnlineCaseRow } from '../online.ts';

declare global {
  interface Elements { listaPraticheModal: FoundCases }
}

/** Lists cases that the server has found, and answers with the one that is tapped. */
@screen('listaPraticheModal')
export class FoundCases extends Screen<Found & { readonly titolo: string }, OnlineCaseRow> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { titolo, pratiche, max } = this.params;
    return html`
      ${panelHead(titolo)}
      <div class="scroll">
        <div>${pratiche.map((row) => caseRow(shownCase(row), { open: () => this.close(row), ofOthers: true }))}</div>
        ${pratiche.length === 0 ? empty(folderOpenOutline, text('mob.Pra_NessunaPraticaDisponibile')) : nothing}
        ${max ? html`<p class="nothing"><b>${text('mob.Pra_RisultLimitati')} ${max}</b></p>` : nothing}
      </div>`;
  }
}
