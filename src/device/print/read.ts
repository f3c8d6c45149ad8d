// Reads the boxes, texts and pictures of a page that the browser has laid out.
import type { Box, Colour, Item, Layout, Line } from './layout.ts';
import { fontOf, readText, type Decoration, type Reading } from './read-text.ts';

const newPage = /^(page|always|left|right)$/;
const px = (length: string): number => Number.parseFloat(length) || 0;

/** Reads an element with everything in it. */
export function layoutOf(root: HTMLElement): Layout {
  const { left, top, height } = root.getBoundingClientRect();
  const reader = new Reader(root.ownerDocument.defaultView!, -left, -top, height);
  reader.read(root, []);
  return reader;
}

class Reader implements Reading {
  readonly items: Item[] = [];
  readonly whole: (readonly [number, number])[] = [];
  readonly breaks: number[] = [];
  readonly heads: Layout['heads'] = [];
  readonly pen: CanvasRenderingContext2D;
  private readonly colours = new Map<string, readonly [Colour, number]>();

  constructor(readonly view: Window, readonly x: number, readonly y: number, readonly height: number) {
    this.pen = view.document.createElement('canvas').getContext('2d', { willReadFrequently: true })!;
  }

  /** A CSS colour on white paper, and how opaque it is. */
  colour(css: string): readonly [Colour, number] {
    const known = this.colours.get(css);
    if (known) return known;
    Object.assign(this.pen.canvas, { width: 1, height: 1 });
    this.pen.fillStyle = css;
    this.pen.fillRect(0, 0, 1, 1);
    const [red, green, blue, alpha] = this.pen.getImageData(0, 0, 1, 1).data as unknown as [number, number, number, number];
    const opaque = alpha / 255;
    const onWhite = (part: number): number => (part * opaque + 255 * (1 - opaque)) / 255;
    const found = [[onWhite(red), onWhite(green), onWhite(blue)], opaque] as const;
    this.colours.set(css, found);
    return found;
  }

  read(element: HTMLElement, decorations: readonly Decoration[]): void {
    const style = this.view.getComputedStyle(element);
    if (style.display === 'none' || style.visibility === 'hidden' || Number(style.opacity) === 0) return;
    this.noteCuts(element, style);
    if (style.display !== 'inline' || this.colour(style.backgroundColor)[1] > 0) this.items.push(...this.boxes(element, style));
    if (element.tagName === 'IMG') return this.readPicture(element as HTMLImageElement);
    if (style.display === 'list-item' && style.listStyleType !== 'none') this.items.push(this.marker(element, style));
    const lines = style.textDecorationLine === 'none' ? [] : style.textDecorationLine.split(' ');
    const all = [...decorations, ...lines.map((line) => ({ line, colour: this.colour(style.textDecorationColor)[0] }))];
    for (const node of element.childNodes) {
      if (node.nodeType === Node.TEXT_NODE) readText(this, node as Text, style, all);
      else if (node.nodeType === Node.ELEMENT_NODE) this.read(node as HTMLElement, all);
    }
  }

  private placeOf(element: Element) {
    const { left, top, bottom, width } = element.getBoundingClientRect();
    return { left: left + this.x, top: top + this.y, bottom: bottom + this.y, width };
  }

  /** Notes where pages may be cut around an element. */
  private noteCuts(element: HTMLElement, { breakBefore, breakAfter, breakInside }: CSSStyleDeclaration): void {
    const { top, bottom } = this.placeOf(element);
    if (newPage.test(breakBefore)) this.breaks.push(top);
    if (newPage.test(breakAfter)) this.breaks.push(bottom);
    if (['TR', 'IMG'].includes(element.tagName) || breakInside.startsWith('avoid')) this.whole.push([top, bottom]);
    const isHead = element.tagName === 'THEAD';
    if (isHead) this.heads.push({ top, bottom, end: this.placeOf(element.closest('table')!).bottom });
    if (isHead || breakAfter.startsWith('avoid') || /^H[1-6]$/.test(element.tagName)) this.whole.push([top, bottom + 24]); // with a line of what follows
  }

  /** The background and the border of an element. A border that is the same on all sides can be round. */
  private boxes(element: HTMLElement, style: CSSStyleDeclaration): Box[] {
    const place = this.placeOf(element);
    const [background, opaque] = this.colour(style.backgroundColor);
    const sides = (['Top', 'Right', 'Bottom', 'Left'] as const).map((side): Line => {
      const [kind, width] = [style[`border${side}Style`], px(style[`border${side}Width`])];
      return { colour: this.colour(style[`border${side}Color`])[0], width: ['none', 'hidden'].includes(kind) ? 0 : width, dashed: /dot|dash/.test(kind) };
    });
    const frame = sides[0]!.width > 0 && sides.every((side) => JSON.stringify(side) === JSON.stringify(sides[0])) ? sides[0] : undefined;
    const fill = opaque > 0 ? background : undefined;
    const gap = /^T[DH]$/.test(element.tagName) && !frame && element.nextElementSibling ? 1 : 0; // otherwise there is a fine line between two cells
    const radius = Math.min(px(style.borderTopLeftRadius), place.width / 2, (place.bottom - place.top) / 2);
    return [
      ...(fill || frame ? [{ kind: 'box' as const, ...place, width: place.width + gap, radius, fill, frame }] : []),
      ...(frame ? [] : sides.flatMap((line, side) => (line.width ? border(place, line, side) : []))),
    ];
  }

  private readPicture(image: HTMLImageElement): void {
    const place = this.placeOf(image);
    if (place.width && place.bottom > place.top && image.naturalWidth) this.items.push({ kind: 'picture', ...place, image });
  }

  /** The point or the number of a list entry. */
  private marker(element: HTMLElement, style: CSSStyleDeclaration): Item {
    const { left, top } = this.placeOf(element);
    const list = element.parentElement as HTMLOListElement;
    const size = px(style.fontSize);
    const height = px(style.lineHeight) || size * 1.15;
    const text = style.listStyleType.includes('decimal') ? `${Array.from(list.children).indexOf(element) + (list.start || 1)}.` : '•';
    return {
      kind: 'text', text, left: left - size * (text === '•' ? .9 : .4 + text.length * .5), width: 0, top, bottom: top + height, baseline: top + height * .8,
      size, font: fontOf(style), colour: this.colour(style.color)[0], spacing: 0,
    };
  }
}

/** One side of a border as filled boxes: one, or many small ones if it is dashed. */
function border({ left, top, bottom, width }: { left: number; top: number; bottom: number; width: number }, line: Line, side: number): Box[] {
  const thick = line.width;
  const [x, y, length, end] = [
    [left, top, width, top + thick], [left + width - thick, top, thick, bottom], [left, bottom - thick, width, bottom], [left, top, thick, bottom],
  ][side] as [number, number, number, number];
  const box = (from: number, long: number): Box => ({ kind: 'box', left: from, top: y, bottom: end, width: long, radius: 0, fill: line.colour });
  if (!line.dashed || length <= thick) return [box(x, length)];
  return Array.from({ length: Math.ceil(length / thick / 2) }, (_, i) => box(x + i * thick * 2, Math.min(thick, length - i * thick * 2)));
}
