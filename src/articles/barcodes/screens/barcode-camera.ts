import { html, type TemplateResult } from 'lit';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { scan } from '#device/scanner.ts';
import { Screen, screen } from '#ui/screen.ts';

declare global {
  interface Elements { barcodeCamera: BarcodeCamera }
}

/** Shows what the camera sees until it reads a barcode, which is the answer. */
@screen('barcodeCamera')
export class BarcodeCamera extends Screen<void, string> {
  override readonly panel = true;
  override readonly low = true;
  private readonly left = new AbortController();

  override async initialize(): Promise<void> {
    await this.updateComplete;
    try {
      this.close(await scan(this.querySelector('video')!, this.left.signal));
    } catch (error) {
      if (this.left.signal.aborted) return;
      this.close();
      throw error instanceof Failure ? error : new Failure(text('mob.Doc_LetturaBarcodeNonRiuscita'), { cause: error });
    }
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.left.abort();
  }

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.Att_ProntoScansione')}</h2></header>
      <video class="camera" muted playsinline></video>
      <footer class="panel-foot"><button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button></footer>`;
  }
}
