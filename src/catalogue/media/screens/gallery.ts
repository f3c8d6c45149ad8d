import { imageOutline, syncOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { panelHead } from '#ui/page-head.ts';
import { empty, icon, picture } from '#ui/pieces.ts';
import '#ui/pictures.ts';
import { Screen, screen } from '#ui/screen.ts';
import { open } from '#ui/stack.ts';
import type { Medium } from '../gallery.ts';
import '../media.css';

declare global {
  interface Elements { idArtDetailGallery: Gallery }
}

/** Pictures, films and views from all sides, one after the other. A tap shows them in full. */
@screen('idArtDetailGallery')
export class Gallery extends Screen<{ readonly title: string; readonly media: readonly Medium[] }> {
  override readonly panel = true;
  /** A film can be played only while it is in front. */
  private readonly inFront = new IntersectionObserver((changes) => {
    for (const { target, isIntersecting } of changes) {
      const film = target as HTMLVideoElement;
      film.controls = isIntersecting;
      if (!isIntersecting) film.pause();
    }
  }, { threshold: 0.6 });

  protected override firstUpdated(): void {
    for (const film of this.querySelectorAll('video')) this.inFront.observe(film);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.inFront.disconnect();
  }

  protected override render(): TemplateResult {
    const { title, media } = this.params;
    return html`
      ${panelHead(title)}
      ${media.length > 0
        ? html`<div class="gallery">${media.map((medium) => html`<figure>${this.content(medium)}<figcaption>${medium.caption}</figcaption></figure>`)}</div>`
        : empty(imageOutline, text('mob.G_NoData'))}`;
  }

  private content({ kind, url, caption, frames = [] }: Medium): TemplateResult {
    if (kind === 'video') return html`<video src="${url!}#t=0.1" preload="auto" playsinline></video>`; // the first picture may be black
    const isView = kind === 'sequence';
    const show = (): Promise<void> => (isView ? open('img360', { title: this.params.title, frames }) : open('pictures', { pictures: [url!] }));
    return html`
      <button type="button" aria-label=${caption} ?disabled=${!url} @click=${show}>
        ${picture(url, '', isView ? syncOutline : imageOutline)}${isView && url ? icon(syncOutline) : nothing}
      </button>`;
  }
}
