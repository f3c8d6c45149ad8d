import { alertCircleOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { idDev_inviaReportApp } from '#core/support-report.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { empty } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';

declare global {
  interface Elements { startFailed: StartFailed }
}

/** Is shown instead of the first screen when the app can't start. It gives the reason, and buttons that may help. */
@screen('startFailed')
export class StartFailed extends Screen<string> {
  protected override render(): TemplateResult {
    return html`
      <header class="bar"><h1>Tolvaro</h1></header>
      <div class="scroll">${empty(alertCircleOutline, text('mob.G_StartFailed'), html`<span class="reason">${this.params}</span>`, html`
        <button type="button" class="btn main" @click=${() => location.reload()}>${text('mob.G_Riprova')}</button>
        <button type="button" class="btn" @click=${() => act(() => idDev_inviaReportApp(db))}>${text('mob.G_InviaReport')}</button>`)}
      </div>`;
  }
}
