// Reads the lines of a text as the browser has broken them.
import type { Colour, Font, Layout } from './layout.ts';

/** What has been read of a page. */
export interface Reading extends Layout {
  /** What is added to the coordinates of the window. */
  readonly x: number;
  readonly y: number;
  /** Measures texts in the fonts of the page. */
  readonly pen: CanvasRenderingContext2D;
  colour(css: string): readonly [colour: Colour, opaque: number];
}

export interface Decoration { readonly line: string; readonly colour: Colour }

interface Run { text: string; readonly left: number; right: number; readonly top: number; readonly bottom: number }

/** Adds the lines of a text node to what the reader has found. */
export function readText(reader: Reading, node: Text, style: CSSStyleDeclaration, decorations: readonly Decoration[]): void {
  const size = Number.parseFloat(style.fontSize);
  reader.pen.font = style.font;
  const { fontBoundingBoxAscent: ascent, fontBoundingBoxDescent: descent } = reader.pen.measureText('x');
  for (const { text, left, right, top, bottom } of runsOf(reader, node, style)) {
    const baseline = top + (bottom - top - ascent - descent) / 2 + ascent;
    reader.items.push({
      kind: 'text', text: transformed(text.trimEnd(), style.textTransform), left, width: right - left, top, bottom, baseline, size,
      font: fontOf(style), colour: reader.colour(style.color)[0], spacing: Number.parseFloat(style.letterSpacing) || 0,
    });
    for (const { line, colour } of decorations) {
      const y = baseline + size * (line === 'underline' ? .11 : -.28);
      reader.items.push({ kind: 'box', left, width: right - left, top: y, bottom: y + Math.max(.7, size / 16), radius: 0, fill: colour });
    }
    reader.whole.push([top, bottom]);
  }
}

/** The words of a text, joined to one run for each line. In justified text each word is a run, because the gaps differ. */
function runsOf(reader: Reading, node: Text, { whiteSpace, textAlign }: CSSStyleDeclaration): Run[] {
  const runs: Run[] = [];
  const add = (text: string, rect: DOMRect, isWord: boolean): void => {
    const [left, right, top, bottom] = [rect.left + reader.x, rect.right + reader.x, rect.top + reader.y, rect.bottom + reader.y];
    const last = runs.at(-1);
    if (last && !(isWord && textAlign === 'justify') && Math.abs(last.top - top) < 2 && left >= last.right - 1) {
      last.text += (isWord && left - last.right > .5 ? ' ' : '') + text;
      last.right = right;
    } else runs.push({ text, left, right, top, bottom });
  };
  const range = node.ownerDocument.createRange();
  const rects = (from: number, to: number): DOMRect[] => {
    range.setStart(node, from);
    range.setEnd(node, to);
    return Array.from(range.getClientRects()).filter(({ width }) => width > 0);
  };
  for (const { 0: word, index } of node.data.matchAll(whiteSpace.startsWith('pre') ? /[^\n]+/g : /[^ \t\n\r\f]+/g)) {
    const parts = rects(index, index + word.length);
    if (parts.length === 1) add(word, parts[0]!, true);
    else if (parts.length > 1) for (let i = 0; i < word.length; i++) { // the word is broken over two lines
      const [part] = rects(index + i, index + i + 1);
      if (part) add(word[i]!, part, i === 0);
    }
  }
  return runs;
}

function transformed(text: string, how: string): string {
  switch (how) {
    case 'uppercase': return text.toUpperCase();
    case 'lowercase': return text.toLowerCase();
    case 'capitalize': return text.replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
    default: return text;
  }
}

export function fontOf({ fontFamily, fontWeight, fontStyle }: CSSStyleDeclaration): Font {
  const names = fontFamily.toLowerCase();
  const family = /mono|courier/.test(names) ? 'mono' : /(^|[^-])serif|times|georgia/.test(names) && !names.includes('sans') ? 'serif' : 'sans';
  return { family, bold: Number(fontWeight) >= 600, italic: fontStyle !== 'normal' };
}
