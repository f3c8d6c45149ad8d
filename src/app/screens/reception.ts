import { idCardOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { openInApp, pageClosed } from '#device/browser.ts';
import { act } from '#ui/act.ts';
import { pageHead } from '#ui/page-head.ts';
import { empty } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import { homeModule } from '../home.ts';
import { isFramed, openFromPage, receptionAddress, serverOrigin } from '../reception.ts';

declare global {
  interface Elements { idWebViewPage: Reception }
}

/** What the page can ask the app to do. */
interface Request { readonly operazione?: string; readonly url?: string; readonly windowName?: string }

/**
 * The reception page of the server. As a home screen it fills the whole screen, otherwise a bar leads back to the desktop. Where the page opens over the app,
 * this screen is what the user finds when he closes it.
 */
@screen('idWebViewPage')
export class Reception extends Screen {
  @state() private address = '';

  override initialize(): Promise<void> {
    return act(async () => {
      try {
        const page = await receptionAddress(db);
        if (isFramed()) this.address = page;
        else await this.visit(page);
      } catch (error) {
        void open('idMain');
        this.close();
        throw error;
      }
    });
  }

  private async visit(page: string): Promise<void> {
    if (!homeModule()) void pageClosed().then(() => this.close());
    await openInApp(page);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    addEventListener('message', this.answer);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    removeEventListener('message', this.answer);
  }

  private readonly answer = ({ origin, data }: MessageEvent<Request | null>): void => {
    if (origin !== serverOrigin() || data?.operazione !== 'open') return;
    void act(() => openFromPage(String(data.url), data.windowName));
  };

  protected override render(): TemplateResult {
    return html`
      ${homeModule() ? nothing : pageHead(text('mob.Cohv_Accoglienza'))}
      ${this.address ? html`<iframe class="whole" title=${text('mob.Cohv_Accoglienza')} src=${this.address}></iframe>` : nothing}
      ${isFramed() ? nothing : html`<div class="scroll">${empty(idCardOutline, text('mob.Cohv_Accoglienza'), '', html`
        <button type="button" class="btn main" @click=${this.initialize}>${text('mob.G_Open')}</button>`)}</div>`}`;
  }
}
