import { newspaperOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { customElement } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { pageAt } from '#core/server/download.ts';
import { LoadingPart } from '#ui/loading-part.ts';
import { markup } from '#ui/markup.ts';
import { empty } from '#ui/pieces.ts';

const address = import.meta.env.VITE_NEWS_ADDRESS as string | undefined;

/** The news of this version, from the information server of the app's maker. */
@customElement('settings-news')
export class SettingsNews extends LoadingPart<string> {
  protected override async load(): Promise<string> {
    if (!address) return '';
    const page = new URL(address, location.href); // during development it is beside the app
    page.searchParams.set('t', String(Date.now()));
    return pageAt(page.href);
  }

  protected override draw(page: string): TemplateResult {
    return page ? html`<div class="news">${markup(page)}</div>` : empty(newspaperOutline, text('mob.G_NoData'));
  }
}
