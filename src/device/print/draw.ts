// Draws what was read of a page into a PDF. The browser counts down from the top in CSS pixels, a PDF up from the bottom in points.
import {
  appendBezierCurve, beginText, closePath, endText, fill, lineTo, moveTo, PDFName, popGraphicsState, pushGraphicsState, setCharacterSpacing, setCharacterSqueeze, setDashPattern,
  setFillingRgbColor, setFontAndSize, setLineWidth, setStrokingRgbColor, setTextMatrix, showText, StandardFonts, stroke,
  type PDFDocument, type PDFFont, type PDFImage, type PDFOperator, type PDFPage,
} from '@cantoo/pdf-lib';
import { bytesOf, type Faces } from './fonts.ts';
import type { Box, Font, Layout, Picture, Text } from './layout.ts';

/** A millimetre in CSS pixels, and a CSS pixel in points. */
export const MM = 96 / 25.4;
export const POINT = .75;
export const PAGE = { width: 210 * MM, height: 297 * MM };

/** The letters that the fonts of every PDF have. */
const western = /^[\x20-\x7e\xa0-\xff€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]*$/;

const standard = {
  serif: [StandardFonts.TimesRoman, StandardFonts.TimesRomanBold, StandardFonts.TimesRomanItalic, StandardFonts.TimesRomanBoldItalic],
  mono: [StandardFonts.Courier, StandardFonts.CourierBold, StandardFonts.CourierOblique, StandardFonts.CourierBoldOblique],
};

/** Where a part of a layout lies on its page. */
interface Place { readonly page: PDFPage; readonly left: number; readonly down: number; readonly from?: number; readonly to?: number }

export class Drawing {
  private readonly fonts = new Map<string, Promise<PDFFont>>();
  private readonly images = new Map<string, Promise<PDFImage | undefined>>();

  constructor(private readonly pdf: PDFDocument, private readonly faces: Faces) {}

  /** Draws the items of a layout that lie between two heights, so much further down than they are in the layout. */
  async draw({ items }: Layout, { page, left, down, from = 0, to = Infinity }: Place): Promise<void> {
    const x = (value: number): number => (value + left) * POINT;
    const y = (value: number): number => (PAGE.height - value - down) * POINT;
    for (const item of items) {
      if (item.kind === 'box') {
        const [top, bottom] = [Math.max(item.top, from), Math.min(item.bottom, to)];
        if (bottom - top > .01) page.pushOperators(...box({ ...item, top, bottom }, x, y));
      } else if (item.top >= from - .5 && item.top < to - .5) {
        if (item.kind === 'text') await this.text(page, item, x(item.left), y(item.baseline));
        else await this.picture(page, item, x(item.left), y(item.bottom));
      }
    }
  }

  /** Writes a text as wide as it is on the page, whatever the font. */
  private async text(page: PDFPage, { text, width, size: pixels, font: wanted, colour, spacing: gap }: Text, x: number, y: number): Promise<void> {
    const font = await this.font(wanted, text);
    const [size, spacing] = [pixels * POINT, gap * POINT];
    const natural = font.widthOfTextAtSize(text, size) + spacing * text.length;
    const name = PDFName.of(font.name);
    page.node.setFontDictionary(name, font.ref);
    page.pushOperators(
      beginText(), setFillingRgbColor(...colour), setFontAndSize(name, size), setCharacterSpacing(spacing),
      setCharacterSqueeze(width && natural ? width * POINT / natural * 100 : 100), setTextMatrix(1, 0, 0, 1, x, y), showText(font.encodeText(text)), endText(),
    );
  }

  private font(font: Font, text: string): Promise<PDFFont> {
    const { family, bold, italic } = font;
    const isStandard = family !== 'sans' && western.test(text);
    const key = [isStandard ? family : '', bold, italic].join();
    const found = this.fonts.get(key)
      ?? (isStandard ? this.pdf.embedFont(standard[family][Number(bold) + 2 * Number(italic)]!) : this.pdf.embedFont(bytesOf(this.faces, font), { subset: true }));
    this.fonts.set(key, found);
    return found;
  }

  /** A picture that can't be read is left out: its server doesn't allow it. */
  private async picture(page: PDFPage, { image, width, top, bottom }: Picture, x: number, y: number): Promise<void> {
    const found = this.images.get(image.src) ?? this.embed(image).catch(() => undefined);
    this.images.set(image.src, found);
    const embedded = await found;
    if (embedded) page.drawImage(embedded, { x, y, width: width * POINT, height: (bottom - top) * POINT });
  }

  /** Also a picture whose address names another type than it has, because the browser shows it, too. */
  private async embed(image: HTMLImageElement): Promise<PDFImage> {
    const asNamed = /^data:image\/jpe?g/.test(image.src) ? this.pdf.embedJpg(image.src) : this.pdf.embedPng(image.src);
    return asNamed.catch(() => this.pdf.embedPng(pngOf(image)));
  }
}

function pngOf(image: HTMLImageElement): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: image.naturalWidth, height: image.naturalHeight });
  canvas.getContext('2d')!.drawImage(image, 0, 0);
  return canvas.toDataURL('image/png');
}

function box({ left, width, top, bottom, radius, fill: colour, frame }: Box, x: (value: number) => number, y: (value: number) => number): PDFOperator[] {
  const inset = frame ? frame.width / 2 : 0;
  const path = outline([x(left + inset), x(left + width - inset)], [y(top + inset), y(bottom - inset)], Math.max(0, radius - inset) * POINT);
  return [
    ...(colour ? [setFillingRgbColor(...colour), ...path, fill()] : []),
    ...(frame ? [
      pushGraphicsState(), setStrokingRgbColor(...frame.colour), setLineWidth(frame.width * POINT), ...(frame.dashed ? [setDashPattern([2, 2], 0)] : []),
      ...path, stroke(), popGraphicsState(),
    ] : []),
  ];
}

/** A rectangle, with round corners if it has a radius. */
function outline([left, right]: readonly [number, number], [top, bottom]: readonly [number, number], radius: number): PDFOperator[] {
  if (!radius) return [moveTo(left, top), lineTo(right, top), lineTo(right, bottom), lineTo(left, bottom), closePath()];
  const bend = radius * .45;
  return [
    moveTo(left + radius, top), lineTo(right - radius, top), appendBezierCurve(right - bend, top, right, top - bend, right, top - radius),
    lineTo(right, bottom + radius), appendBezierCurve(right, bottom + bend, right - bend, bottom, right - radius, bottom),
    lineTo(left + radius, bottom), appendBezierCurve(left + bend, bottom, left, bottom + bend, left, bottom + radius),
    lineTo(left, top - radius), appendBezierCurve(left, top - bend, left + bend, top, left + radius, top), closePath(),
  ];
}
