// An open catalogue.
import type { Signal } from '@preact/signals-core';
import type { Buyer } from '#articles/buyer.ts';
import type { Options } from '#ui/fields/select-field.ts';
import type { ClassOfCatalogue } from './record.ts';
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
