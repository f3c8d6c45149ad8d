// An open catalogue.
import type { Signal } from '@preact/signals-core';
import type { Buyer } from '#articles/buyer.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { CatalogueNode } from './rules/nodes.ts';

export interface Catalogue {
  /** Its root node. */
  readonly root: number;
  /** For whom it is opened. Without a customer the prices are those of a list. */
  readonly buyer: Buyer;
  /** The time when prices must be valid; now, if there is none. */
  readonly date: number | null;
  readonly title: string;
  /** Its season. While it is open, the colours of other seasons are left out. */
  readonly season: string;
  /** The nodes at its top. */
  readonly nodes: readonly CatalogueNode[];
  /** The classes by which its articles can be filtered. */
  readonly filters: readonly ClassOfCatalogue[];
  /** The values that were read for them so far, by the codes of the classes. */
  readonly values: Signal<Readonly<Record<string, Options>>>;
  /** The classes that the details of its articles show. */
  readonly details: readonly ClassOfCatalogue[];
  /** Whether the articles that are listed now have pictures, and whether those that a filter finds will have some. */
  readonly withPictures: boolean;
  readonly findsPictures: boolean;
}

/** A class of articles, as the file of a catalogue names it. */
export interface ClassOfCatalogue {
  /** The code of the class. */
  readonly cdt: string;
  /** The letter of its kind. */
  readonly tpcls?: string;
  /** Its title. Without one `des` is the title. */
  readonly dlt?: string | null;
  readonly des?: string | null;
  /** "G": articles are filtered by it. "D": the details of articles show it. */
  readonly tip?: string;
  /** Its place in the details. */
  readonly ord?: number | string;
  /** If one of these is set, the details show only this value: its id, its text, its number or its date. */
  readonly idcls?: string | null;
  readonly valc?: string | null;
  readonly valn?: number | string | null;
  readonly vald?: number | string | null;
  /** Markup that stands in place of the value. */
  readonly htm?: string | null;
  /** The file name of an icon. */
  readonly ico?: string | null;
  /** "S" if the value is shown as a picture. */
  readonly img?: string | null;
}
