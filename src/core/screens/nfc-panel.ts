import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { readTags } from '#device/nfc.ts';
import { Screen, screen } from '#ui/screen.ts';
import { elaboraTagNfcLetto, type NfcTag } from '../nfc.ts';

declare global {
  interface Elements { NfcPanel: NfcPanel }
}

/** Waits until the user holds the device to a tag. */
@screen('NfcPanel')
export class NfcPanel extends Screen<void, NfcTag> {
  override readonly panel = true;
  override readonly low = true;
  private stop: (() => Promise<void>) | undefined;

  override async initialize(): Promise<void> {
    this.stop = await readTags((tag) => this.close(elaboraTagNfcLetto(tag)));
    if (!this.isConnected) await this.stop(); // the user has cancelled in the meantime
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    void this.stop?.();
  }

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.Att_ProntoScansione')}</h2></header>
      <footer class="panel-foot"><button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button></footer>`;
  }
}
