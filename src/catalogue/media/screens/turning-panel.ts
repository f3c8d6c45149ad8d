import { html, type TemplateResult } from 'lit';
import { panelHead } from '#ui/page-head.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/turning-view.ts';

declare global {
  interface Elements { img360: TurningPanel }
}

/** An article from all sides. */
@screen('img360')
export class TurningPanel extends Screen<{ readonly title: string; readonly frames: readonly string[] }> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { title, frames } = this.params;
    return html`${panelHead(title)}<turning-view id="pdtViewer" .frames=${frames} .options=${['draggable', 'buttons', 'keys']}></turning-view>`;
  }
}
