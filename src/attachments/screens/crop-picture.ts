import type Cropper from 'cropperjs';
import { html, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import { text } from '#base/texts.ts';
import { act } from '#ui/act.ts';
import { Screen, screen } from '#ui/screen.ts';
import '../attachments.css';
import { drawn } from '../picture.ts';

declare global {
  interface Elements { cropPicture: CropPicture }
}

const handles = ['n', 'e', 's', 'w', 'ne', 'nw', 'se', 'sw'].map((side) => `<cropper-handle action="${side}-resize"></cropper-handle>`).join('');
const template = `
  <cropper-canvas>
    <cropper-image scalable translatable></cropper-image>
    <cropper-shade hidden></cropper-shade>
    <cropper-handle action="move" plain></cropper-handle>
    <cropper-selection initial-coverage="0.8" movable resizable>
      <cropper-grid role="grid" bordered covered></cropper-grid>
      <cropper-handle action="move" theme-color="transparent"></cropper-handle>
      ${handles}
    </cropper-selection>
  </cropper-canvas>`;

/** Lets the user choose the part of a picture that he wants to keep. It answers with this part in the same format and, if the device can draw it, resolution. */
@screen('cropPicture')
export class CropPicture extends Screen<{ readonly address: string; readonly type: string }, Blob> {
  override readonly panel = true;
  override readonly firm = true;
  private readonly picture = new Image();
  @state() private cropper: Cropper | undefined;
  private resized?: ResizeObserver;

  override async initialize(): Promise<void> {
    const { default: Tool } = await import('cropperjs');
    this.picture.src = this.params.address;
    await Promise.all([this.picture.decode(), this.updateComplete]);
    if (!this.isConnected) return;
    const container = this.querySelector('.crop')!;
    this.resized = new ResizeObserver(() => { // the frame is placed once, so it begins anew when the panel has appeared, and when the device is turned
      this.cropper?.destroy();
      this.cropper = container.clientHeight > 0 ? new Tool(this.picture, { template, container }) : undefined;
    });
    this.resized.observe(container);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.resized?.disconnect();
  }

  protected override render(): TemplateResult {
    return html`
      <header class="panel-head"><h2>${text('mob.All_Ritaglia')}</h2></header>
      <div class="crop"></div>
      <footer class="panel-foot">
        <button type="button" class="btn" @click=${() => this.close()}>${text('mob.G_Annulla')}</button>
        <button type="button" class="btn main" ?disabled=${!this.cropper} @click=${() => act(this.crop)}>${text('mob.G_Ok')}</button>
      </footer>`;
  }

  private readonly crop = async (): Promise<void> => {
    const [shown, chosen] = [this.cropper!.getCropperImage()!, this.cropper!.getCropperSelection()!].map((part) => part.getBoundingClientRect()) as [DOMRect, DOMRect];
    const { naturalWidth, naturalHeight } = this.picture;
    const scale = naturalWidth / shown.width;
    const within = (place: number, start: number, most: number): number => Math.min(most, Math.max(0, Math.round((place - start) * scale))); // the frame can be larger than the picture
    const [x, y] = [within(chosen.left, shown.left, naturalWidth - 1), within(chosen.top, shown.top, naturalHeight - 1)];
    const width = Math.max(1, within(chosen.right, shown.left, naturalWidth) - x);
    const height = Math.max(1, within(chosen.bottom, shown.top, naturalHeight) - y);
    const scaled = Math.min(1, 4096 / Math.sqrt(width * height)); // an iPhone with iOS 17 can draw no more pixels, and its photos have more
    const size = { width: Math.floor(width * scaled), height: Math.floor(height * scaled) };
    this.close(await drawn(this.picture, { x, y, width, height }, { ...size, type: this.params.type, quality: 1 }));
  };
}
