import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { cacheFolder } from '#device/files.ts';
import { listRow, picture } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { all_getEstensioneFile, all_getIconaFile, all_isImmagine } from '../rules/file-kinds.ts';
import type { FailedUpload } from '../upload.ts';

declare global {
  interface Elements { erroriAllegati: FailedUploads }
}

/** Lists the files that could not be sent, each with its reason. If they don't wait on the device, it answers with true when the user wants to send them again. */
@screen('erroriAllegati')
export class FailedUploads extends Screen<readonly FailedUpload[], boolean> {
  override readonly panel = true;
  override readonly low = true;
  override readonly firm = true;
  @state() private addresses: readonly (string | undefined)[] = [];

  override async initialize(): Promise<void> {
    this.addresses = await Promise.all(this.params.map(async ({ name, folder, path }) =>
      (all_isImmagine(all_getEstensioneFile(name)) ? folder.url(path).catch(() => undefined) : undefined)));
  }

  /** Whether the files exist nowhere else. */
  override unsaved(): boolean {
    return this.params.some(({ folder }) => folder === cacheFolder);
  }

  protected override render(): TemplateResult {
    const canRepeat = this.unsaved();
    return html`
      <header class="panel-head"><h2>${text('mob.G_Errori')}</h2></header>
      <div class="panel-body">
        <div class="card read">
          ${this.params.map(({ name, error }, i) => listRow({ start: picture(this.addresses[i], 'thumb', all_getIconaFile(name)), title: name, lines: [error] }))}
        </div>
      </div>
      <footer class="panel-foot">
        <button type="button" class="btn ${canRepeat ? '' : 'main'}" @click=${() => this.close()}>${text('mob.G_Ok')}</button>
        ${canRepeat ? html`<button type="button" class="btn main" @click=${() => this.close(true)}>${text('mob.G_Riprova')}</button>` : nothing}
      </footer>`;
  }
}
