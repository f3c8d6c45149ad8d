import { checkmarkOutline, closeOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { state } from 'lit/decorators.js';
import SignaturePad, { type PointGroup } from 'signature_pad';
import { text } from '#base/texts.ts';
import { idDev_getOrient } from '#device/screen.ts';
import { idOrd_openConfirm } from '#ui/dialogs.ts';
import { icon, iconButton, steps } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import { isSecondTap } from '#ui/second-tap.ts';
import { back, isTablet } from '#ui/stack.ts';
import { inkBox, scaled } from '../rules/ink.ts';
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
  /** What is drawn now, and how large the pad was then. */
  @state() private drawn: { readonly strokes: readonly PointGroup[]; readonly width: number; readonly height: number } = { strokes: [], width: 1, height: 1 };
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
        <button type="button" class="btn main" ?disabled=${!this.drawn.strokes.length} @click=${() => this.confirm(count)}>${icon(checkmarkOutline)}${text('mob.G_Conferma')}</button>
      </header>
      ${count > 1 ? steps(label, number, count) : label ? html`<p class="section"><strong>${label}</strong></p>` : nothing}
      <div class="panel-body"><span class="row-line">${text('mob.G_FirmaSpazioSotto')}</span><canvas class="pad"></canvas></div>`;
  }

  protected override firstUpdated(): void {
    const canvas = this.querySelector('canvas')!;
    this.pad = new SignaturePad(canvas);
    this.pad.addEventListener('beginStroke', (event) => { if (isSecondTap()) event.preventDefault(); }); // it would leave a dot beside the signature
    this.pad.addEventListener('endStroke', () => {
      this.drawn = { strokes: this.pad.toData(), width: canvas.clientWidth, height: canvas.clientHeight };
    });
    this.resized.observe(canvas);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.resized.disconnect();
  }

  /** A phone that is turned has an empty pad again, because its new one has another shape. Otherwise the strokes get the size of the new pad. */
  private resize(canvas: HTMLCanvasElement): void {
    const now = idDev_getOrient();
    if (!isTablet() && now !== this.orientation) this.clear();
    this.orientation = now;
    const { clientWidth, clientHeight } = canvas;
    Object.assign(canvas, { width: clientWidth * devicePixelRatio, height: clientHeight * devicePixelRatio });
    canvas.getContext('2d')!.scale(devicePixelRatio, devicePixelRatio);
    const { strokes, width, height } = this.drawn; // not what the pad shows: it would get smaller with each turn
    this.pad.fromData(scaled(strokes, Math.min(clientWidth / width, clientHeight / height)));
  }

  private clear(): void {
    this.pad.clear();
    this.drawn = { ...this.drawn, strokes: [] };
  }

  private confirm(count: number): void {
    const picture = cutOut(this.querySelector('canvas')!);
    if (picture) this.signed = [...this.signed, picture];
    if (this.signed.length === count) this.close(this.signed);
    else this.clear();
  }
}

/** The drawn part of a canvas as a picture, if there is one. */
function cutOut(canvas: HTMLCanvasElement): string | undefined {
  const box = inkBox(canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height));
  if (!box) return undefined;
  const part = Object.assign(document.createElement('canvas'), { width: box.width, height: box.height });
  part.getContext('2d')!.drawImage(canvas, -box.x, -box.y);
  return part.toDataURL('image/png');
}
