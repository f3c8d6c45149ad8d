/*
 * Shows the closing message in the font, colour and size that closingOf let through, with one
 * button that closes the panel.
 */
import { html, type TemplateResult } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { text } from '#base/texts.ts';
import { markup } from '#ui/markup.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Closing } from '../rules/compilation.ts';

declare global {
  interface Elements { closingMessage: ClosingMessage }
}

/** What a questionnaire says at its end. This depends on the score. */
@screen('closingMessage')
export class ClosingMessage extends Screen<Closing> {
  override readonly panel = true;
  override readonly low = true;

  protected override render(): TemplateResult {
    const { message, font, colour, size } = this.params;
    // Without a size the spread adds nothing, and styleMap leaves out a font or colour that is
    // null. A size of "24" gives 24px with a line height of 1.3.
    const look = { 'font-family': font, color: colour, ...size && { 'font-size': `${size}px`, 'line-height': '1.3' } };
    return html`
      <header class="panel-head"><h2>${text('mob.Qst_Questionario')}</h2></header>
      <div class="panel-body"><div style=${styleMap(look)}>${markup(message)}</div></div>
      <footer class="panel-foot"><button type="button" class="btn main" @click=${() => this.close()}>${text('mob.G_Ok')}</button></footer>`;
  }
}
