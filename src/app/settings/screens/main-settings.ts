import { informationCircleOutline, languageOutline, newspaperOutline, serverOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text, type TextKey } from '#base/texts.ts';
import { hasNews } from '#core/company/modules.ts';
import { pageHead } from '#ui/page-head.ts';
import { icon } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../parts/connection.ts';
import '../parts/info.ts';
import '../parts/language.ts';
import '../parts/news.ts';

declare global {
  interface Elements { mainSettings: MainSettings }
}

interface Tab { readonly icon: string; readonly label: TextKey; readonly content: TemplateResult }

const tabs = {
  connection: { icon: serverOutline, label: 'mob.G_Con', content: html`<settings-connection></settings-connection>` },
  info: { icon: informationCircleOutline, label: 'mob.G_Info', content: html`<settings-info></settings-info>` },
  language: { icon: languageOutline, label: 'mob.G_Lingue', content: html`<settings-language></settings-language>` },
  news: { icon: newspaperOutline, label: 'mob.G_Novita', content: html`<settings-news></settings-news>` },
} satisfies Record<string, Tab>;
type TabName = keyof typeof tabs;

/** The settings of the app on this device, and information about it. */
@screen('mainSettings')
export class MainSettings extends Screen {
  @state() private shown: TabName = 'connection';

  protected override render(): TemplateResult {
    return html`
      ${pageHead(text('mob.G_Sett'), { ids: { title: 'idLabelSettings' } })}
      <div class="scroll">${tabs[this.shown].content}</div>
      <footer class="foot tabs">${(Object.keys(tabs) as TabName[]).filter((name) => name !== 'news' || hasNews()).map((name) => this.tab(name))}</footer>`;
  }

  private tab(name: TabName): TemplateResult {
    const tab: Tab = tabs[name];
    return html`
      <button type="button" class="tab" aria-pressed=${name === this.shown} @click=${() => { this.shown = name; }}>${icon(tab.icon)}${text(tab.label)}</button>`;
  }
}
