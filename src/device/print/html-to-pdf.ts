// Turns an HTML page into a PDF with real text. The browser lays it out in a frame, and its boxes and lines are written into the PDF.
// Pictures must be <img>: backgrounds are not drawn.
import { toBase64 } from '#base/base64.ts';
import { fontRules, loadFaces } from './fonts.ts';
import type { Layout } from './layout.ts';
import { pagesOf } from './pages.ts';
import { layoutOf } from './read.ts';

interface Parts {
  readonly html: string;
  /** Are repeated on each page. */
  readonly header?: string;
  readonly footer?: string;
  readonly title: string;
  /** Loads a picture from a web address: a page can show that of another server, but not read it. */
  readonly load: (address: string) => Promise<Blob>;
}

/** The blank edge of a page, in millimetres. */
const MARGIN = 12;

/** A picture that never arrives holds up the print only so long. */
const PATIENCE = 8000;

/** Makes an A4 PDF in portrait format. Scripts in the page don't run. */
export async function htmlToPdf({ html, header = '', footer = '', title, load }: Parts): Promise<Uint8Array> {
  const [{ concatTransformationMatrix, PDFDocument }, fontkit, { Drawing, MM, PAGE, POINT }, faces] = await Promise.all([
    import('@cantoo/pdf-lib'), import('@cantoo/fontkit'), import('./draw.ts'), loadFaces(),
  ]);
  const room = PAGE.width - 2 * MARGIN * MM;
  const frame = await framed(`<!doctype html><style>${fontRules(faces)}</style>${html.replace(/<!doctype[^>]*>/i, '')}`, room);
  try {
    const shown = frame.contentDocument!;
    const [head, foot] = [apart(shown, header), apart(shown, footer)];
    await ready(shown, load);
    const scale = fitted(frame, room, MARGIN * MM);
    const [edge, height] = [MARGIN * MM / scale, PAGE.height / scale];
    const [above, below] = [taken(head), taken(foot)];
    const main = layoutOf(shown.body);
    const free = height - 2 * edge - above.height - below.height;
    if (free < Math.min(main.height, height / 6)) return await htmlToPdf({ html: header + html + footer, title, load }); // hardly anything would fit on each page
    const pdf = await PDFDocument.create();
    pdf.registerFontkit(fontkit.default);
    pdf.setTitle(title);
    const drawing = new Drawing(pdf, faces);
    for (const { top, bottom, head } of pagesOf(main, free)) {
      const page = pdf.addPage([PAGE.width * POINT, PAGE.height * POINT]);
      page.pushOperators(concatTransformationMatrix(scale, 0, 0, scale, 0, PAGE.height * POINT * (1 - scale)));
      await drawing.draw(above, { page, left: edge, down: edge });
      await drawing.draw(below, { page, left: edge, down: height - edge - below.height });
      let down = edge + above.height;
      if (head) await drawing.draw(main, { page, left: edge, down: down - head.top, from: head.top, to: head.bottom });
      if (head) down += head.bottom - head.top;
      await drawing.draw(main, { page, left: edge, down: down - top, from: top, to: bottom });
    }
    return await pdf.save();
  } finally {
    frame.remove();
  }
}

const patiently = <T>(work: Promise<T>): Promise<unknown> => Promise.race([work, new Promise((resolve) => { setTimeout(resolve, PATIENCE); })]);

/** Opens a page in a hidden frame. */
async function framed(html: string, width: number): Promise<HTMLIFrameElement> {
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-same-origin');
  frame.style.cssText = `position: fixed; left: -9999px; top: 0; border: 0; width: ${width}px; height: 1000px`;
  frame.srcdoc = html;
  await patiently(new Promise((resolve) => {
    frame.onload = resolve;
    document.body.append(frame);
  }));
  frame.contentDocument!.body.style.cssText += '; margin: 0; display: flow-root';
  return frame;
}

/** Makes a frame as wide as its page, if that would be cut off by the edge of the paper, and returns how much smaller it has to be printed. */
function fitted(frame: HTMLIFrameElement, room: number, margin: number): number {
  const wanted = frame.contentDocument!.documentElement.scrollWidth;
  if (wanted <= room + margin) return 1;
  frame.style.width = `${wanted}px`;
  return room / wanted;
}

/** Lays out a page as it would be printed, with all its pictures. */
async function ready(page: Document, load: Parts['load']): Promise<void> {
  for (const part of Array.from(page.styleSheets).flatMap((sheet) => [sheet, ...rulesOf(sheet)])) if ('media' in part) usePrintRules(part as { media: MediaList });
  for (const drawing of page.querySelectorAll('svg')) drawing.replaceWith(pictureOf(drawing));
  await patiently(Promise.all([fontsOf(page), ...Array.from(page.images, (image) => loaded(image, load).catch(() => {}))]));
}

/** The browser may have a picture already, also without a network. But it can only read it if its server allows that. */
async function loaded(image: HTMLImageElement, load: Parts['load']): Promise<void> {
  image.crossOrigin = 'anonymous';
  await image.decode().catch(async () => {
    const picture = await load(image.src);
    image.src = `data:${picture.type};base64,${toBase64(new Uint8Array(await picture.arrayBuffer()))}`;
    await image.decode();
  });
}

/** The rules of a style sheet. Those of another server count, but can't be read. */
function rulesOf(sheet: CSSStyleSheet): CSSRule[] {
  try {
    return Array.from(sheet.cssRules);
  } catch {
    return [];
  }
}

/** Waits for the fonts that a page uses. The browser begins to load them when it lays the page out. */
function fontsOf(page: Document): Promise<unknown> {
  page.body.getBoundingClientRect();
  return page.fonts.ready;
}

function usePrintRules({ media }: { readonly media: MediaList }): void {
  const { mediaText } = media;
  media.mediaText = mediaText.includes('print') ? 'all' : mediaText.includes('screen') ? 'not all' : mediaText;
}

/** A drawing as a picture, three times as fine as the screen. */
function pictureOf(drawing: SVGSVGElement): HTMLImageElement {
  const { width, height } = drawing.getBoundingClientRect();
  if (!drawing.hasAttribute('viewBox')) drawing.setAttribute('viewBox', `0 0 ${width} ${height}`);
  for (const [name, value] of Object.entries({ xmlns: 'http://www.w3.org/2000/svg', width: width * 3, height: height * 3 })) drawing.setAttribute(name, String(value));
  const picture = drawing.ownerDocument.createElement('img');
  picture.style.cssText = `width: ${width}px; height: ${height}px`;
  picture.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
  return picture;
}

/** Puts a part that is repeated on each page over the page, which keeps its layout. */
function apart(page: Document, html: string): HTMLElement {
  const part = page.createElement('div');
  part.style.cssText = 'position: absolute; left: 0; top: 0; width: 100%';
  part.innerHTML = html;
  page.body.append(part);
  return part;
}

/** Reads such a part, and takes it away again. */
function taken(part: HTMLElement): Layout {
  const layout = layoutOf(part);
  part.remove();
  return layout;
}
