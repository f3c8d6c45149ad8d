import { checkmarkOutline, closeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import SignaturePad from 'signature_pad';
import { text } from '#base/texts.ts';
import { idDev_getOrient } from '#device/screen.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { icon, iconButton, steps } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { back, isTablet } from '#ui/stack.ts';
import { inkBox } from '../rules/ink.ts';
import '../signature.css';

declare global {
  interface Elements { firmaPanel: SignaturePanel }
}

interface Wanted {
  /** What each signature is for. */
  readonly labels?: readonly string[];
  /** The number of signatures, if it is not that of the labels. */
  readonly count?: number;
}

/** Collects signatures, one after the other. It answers with their pictures as data URLs, or with undefined if the user gives up. */
@screen('firmaPanel')
export class SignaturePanel extends Screen<Wanted, readonly string[]> {
  override readonly panel = true;
  override readonly firm = true;
  @state() private signed: readonly string[] = [];
  @state() private hasInk = false;
  private pad!: SignaturePad;
  private orientation = idDev_getOrient();
  private readonly resized = new ResizeObserver(([entry]) => this.resize(entry!.target as HTMLCanvasElement));

  override mayLeave(): Promise<boolean> {
    return idOrd_openConfirm('', text('mob.G_ConfermaUscita'));
  }

  protected override render(): TemplateResult {
    const { labels = [], count = labels.length || 1 } = this.params;
    const [label, number] = [labels[this.signed.length] ?? '', this.signed.length + 1];
    return html`
      <header class="subject">
        ${iconButton(closeOutline, text('mob.Doc_Annulla'), back)}
        <h2>${text('mob.G_Firma')}</h2>
        <button type="button" class="btn main" ?disabled=${!this.hasInk} @click=${() => this.confirm(count)}>${icon(checkmarkOutline)}${text('mob.G_Conferma')}</button>
      </header>
      ${count > 1 ? steps(label, number, count) : label ? html`<p class="section"><strong>${label}</strong></p>` : nothing}
      <div class="panel-body"><span class="row-line">${text('mob.G_FirmaSpazioSotto')}</span><canvas class="pad"></canvas></div>`;
  }

  protected override firstUpdated(): void {
    const canvas = this.querySelector('canvas')!;
    this.pad = new SignaturePad(canvas);
    this.pad.addEventListener('endStroke', () => { this.hasInk = !this.pad.isEmpty(); });
    this.resized.observe(canvas);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.resized.disconnect();
  }

  /** A phone that is turned has an empty pad again, because its new one has another shape. Otherwise the strokes stay. */
  private resize(canvas: HTMLCanvasElement): void {
    const [strokes, now] = [this.pad.toData(), idDev_getOrient()];
    const isTurned = !isTablet() && now !== this.orientation;
    this.orientation = now;
    Object.assign(canvas, { width: canvas.clientWidth * devicePixelRatio, height: canvas.clientHeight * devicePixelRatio });
    canvas.getContext('2d')!.scale(devicePixelRatio, devicePixelRatio);
    this.pad.fromData(isTurned ? [] : strokes);
    this.hasInk = !this.pad.isEmpty();
  }

  private clear(): void {
    this.pad.clear();
    this.hasInk = false;
  }

  private confirm(count: number): void {
    this.signed = [...this.signed, cutOut(this.querySelector('canvas')!)];
    if (this.signed.length === count) this.close(this.signed);
    else this.clear();
  }
}

/** The drawn part of a canvas as a picture. */
function cutOut(canvas: HTMLCanvasElement): string {
  const { x, y, width, height } = inkBox(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
  const part = Object.assign(document.createElement('canvas'), { width, height });
  part.getContext('2d')!.drawImage(canvas, -x, -y);
  return part.toDataURL('image/png');
}
