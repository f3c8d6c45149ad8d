import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { reason } from './act.ts';
import { awaited } from './mask.ts';
import { busy, failed, waiting } from './pieces.ts';
import { View } from './view.ts';

/** A part of a page that loads what it shows, as a rule from the server. Only this part waits for it, and after a failure the user can try again. */
export abstract class LoadingPart<T> extends View {
  /** What was loaded last. It stays while it is loaded again. */
  @state() protected content: T | undefined;
  @state() private failure = '';
  @state() private loading: object | undefined;

  /** Loads the content. Until this is done, `meanwhile` can show another one, for example what is stored on the device. */
  protected abstract load(meanwhile: (content: T) => void): Promise<T>;

  protected abstract draw(content: T): TemplateResult;

  protected show(content: T): void {
    this.content = content;
  }

  protected get isLoading(): boolean {
    return this.loading !== undefined;
  }

  override async initialize(): Promise<void> {
    const loading = {};
    const show = (content: T): void => { if (loading === this.loading) this.show(content); }; // otherwise it was loaded again in the meantime
    [this.loading, this.failure] = [loading, ''];
    try {
      show(await awaited(this.load(show)));
    } catch (error) {
      if (loading === this.loading) [this.content, this.failure] = [undefined, reason(error)];
    }
    if (loading === this.loading) this.loading = undefined;
  }

  protected override render(): TemplateResult {
    if (this.content !== undefined) return html`${busy(this.isLoading)}${this.draw(this.content)}`;
    if (this.isLoading) return html`<div class="soon">${waiting()}</div>`;
    return failed(text('mob.G_ErrCaricamentoDati'), () => this.initialize(), this.failure);
  }
}
