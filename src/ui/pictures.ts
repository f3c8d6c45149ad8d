import type PhotoSwipe from 'photoswipe';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { Screen, screen } from './screen.ts';

declare global {
  interface Elements { pictures: Pictures }
}

interface Slide { src: string; width?: number; height?: number }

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
    const [{ default: Viewer }] = await Promise.all([import('photoswipe'), import('photoswipe/style.css')]);
    if (!this.isConnected) return; // the user has already left
    const viewer = new Viewer({
      dataSource: pictures.map((src): Slide => ({ src })), index, appendToEl: this, bgOpacity: 1, returnFocus: false,
      closeTitle: text('mob.Att_Chiudi'), arrowPrevTitle: text('mob.Cohv_Indietro'), arrowNextTitle: text('mob.Cohv_Avanti'), zoom: false,
      errorMsg: text('mob.G_ImpossibileCaricareDati'),
    });
    viewer.on('contentLoad', (event) => {
      const slide = event.content.data as Slide;
      if (slide.width) return;
      event.preventDefault(); // the viewer can only show pictures whose size it knows
      void measure(slide).then(() => viewer.refreshSlideContent(event.content.index));
    });
    viewer.on('destroy', () => this.close());
    viewer.init();
    this.viewer = viewer;
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.viewer?.destroy();
  }
}

/** Reads the size of a picture. One that can't be loaded gets a size, too, so that the viewer can show the error. */
async function measure(slide: Slide): Promise<void> {
  const image = Object.assign(new Image(), { src: slide.src });
  await image.decode().catch(() => {});
  Object.assign(slide, { width: image.naturalWidth || 300, height: image.naturalHeight || 300 });
}
