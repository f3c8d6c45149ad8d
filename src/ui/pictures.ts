import type PhotoSwipe from 'photoswipe';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { Screen, screen } from './screen.ts';

declare global {
  interface Elements { pictures: Pictures }
}

/** Shows pictures in full screen, to turn over and zoom: `open('pictures', { pictures: addresses, at: 2 })`. */
@screen('pictures')
export class Pictures extends Screen<{ readonly pictures: readonly string[]; readonly at?: number }> {
  private viewer?: PhotoSwipe;

  override get heading(): string {
    return text('mob.G_Immagini');
  }

  protected override render(): TemplateResult {
    return html``; // the viewer draws everything
  }

  override async initialize(): Promise<void> {
    const { pictures, at: index = 0 } = this.params;
    const slides = Promise.all(pictures.map(measured)); // the viewer can only show pictures whose size it knows
    const [{ default: Viewer }, dataSource] = await Promise.all([import('photoswipe'), slides, import('photoswipe/style.css')]);
    if (!this.isConnected) return; // the user has already left
    const viewer = new Viewer({
      dataSource, index, appendToEl: this, bgOpacity: 1, returnFocus: false,
      showHideAnimationType: 'none', // a picture turned over while the viewer fades in would stay empty
      closeTitle: text('mob.G_Close'), arrowPrevTitle: text('mob.Cohv_Indietro'), arrowNextTitle: text('mob.Cohv_Avanti'), zoom: false,
      errorMsg: text('mob.G_ImpossibileCaricareDati'),
      getViewportSizeFn: () => ({ x: this.clientWidth, y: this.clientHeight }), // a running activity leaves less than the whole window
    });
    viewer.on('destroy', () => this.close());
    viewer.init();
    viewer.element!.ariaLabel = this.heading;
    this.viewer = viewer;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.viewer?.destroy();
  }
}

/** A picture with its size. One that can't be loaded gets a size, too, so that the viewer can show the error. */
async function measured(src: string): Promise<{ src: string; width: number; height: number }> {
  const image = Object.assign(new Image(), { src });
  await image.decode().catch(() => {});
  return { src, width: image.naturalWidth || 300, height: image.naturalHeight || 300 };
}
