// What a laid out page consists of. All lengths are CSS pixels from the top left corner of the page.

/** Red, green and blue from 0 to 1. */
export type Colour = readonly [number, number, number];

interface Placed { readonly top: number; readonly bottom: number; readonly left: number; readonly width: number }

/** A part of a line in one font. */
export interface Text extends Placed {
  readonly kind: 'text';
  readonly text: string;
  readonly baseline: number;
  readonly size: number;
  readonly font: Font;
  readonly colour: Colour;
  readonly spacing: number;
}

export interface Font { readonly family: 'sans' | 'serif' | 'mono'; readonly bold: boolean; readonly italic: boolean }

/** A filled rectangle, a frame, or both. */
export interface Box extends Placed {
  readonly kind: 'box';
  readonly radius: number;
  readonly fill?: Colour | undefined;
  readonly frame?: Line | undefined;
}

export interface Line { readonly colour: Colour; readonly width: number; readonly dashed: boolean }

export interface Picture extends Placed { readonly kind: 'picture'; readonly image: HTMLImageElement }

export type Item = Text | Box | Picture;

/** A page of any height, and where it may be cut. */
export interface Layout {
  /** In the order in which they are drawn. */
  readonly items: Item[];
  readonly height: number;
  /** What must not be cut, from its top to its bottom. */
  readonly whole: (readonly [top: number, bottom: number])[];
  /** Where a new page begins. */
  readonly breaks: number[];
  /** The heads of tables, which are repeated on each page until the end of the table. */
  readonly heads: { readonly top: number; readonly bottom: number; readonly end: number }[];
}
