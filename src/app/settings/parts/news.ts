import { newspaperOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { customElement, state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { pageAt } from '#core/server/download.ts';
import { markup } from '#ui/markup.ts';
import { empty } from '#ui/pieces.ts';
import { View } from '#ui/view.ts';

const address = import.meta.env.VITE_NEWS_ADDRESS as string | undefined;

/** The news of this version, from the information server of the app's maker. */
@customElement('settings-news')
export class SettingsNews extends View {
  @state() private page: string | undefined;

  override async initialize(): Promise<void> {
    this.page = address ? await pageAt(new URL(`${address}?t=${Date.now()}`, location.href).href).catch((error) => { console.warn(error); return ''; }) : '';
  }

  protected override render(): TemplateResult {
    if (this.page === '') return empty(newspaperOutline, text('mob.G_NoData'));
    return html`<div class="news">${markup(this.page ?? '')}</div>`;
  }
}
