// The articles of a company as the server sends them.
import type { Size } from './rules/sizes.ts';

export interface ArticleRecord {
  readonly ida: string;
  /** Its code. */
  readonly cda?: string;
  /** Its name. */
  readonly dar?: string;
  /** The units in which it is sold, bought and counted, each with a second one. */
  readonly uve?: string;
  readonly uv2?: string;
  readonly uaq?: string;
  readonly ua2?: string;
  readonly uin?: string;
  readonly ui2?: string;
  /** How it is counted: C, X, Z and L mean in packs. */
  readonly tpq?: string;
  readonly iva?: string;
  /** Its category for discounts. */
  readonly ctsc?: string;
  readonly sn_magazzino?: string;
  /** "S" when it has lots. */
  readonly sn_lotti?: string;
  /** "S" when it has serial numbers. */
  readonly sn_matricole?: string;
  /** "N" when no screen shows it. */
  readonly vsn?: string;
  /** The code of its size table … */
  readonly ctpg?: string;
  /** … and the sizes in this table. */
  readonly tag?: readonly Size[];
  /** Belongs to all its colours. */
  readonly vcol?: string;
  readonly car?: readonly ColourRecord[];
  /** The seasons of an article without colours. */
  readonly artord?: readonly SeasonRecord[];
}

interface SeasonRecord {
  /** The season. */
  readonly ese?: string;
  /** "S" when it can always be ordered. */
  readonly ordsn?: string;
}

/** A colour in which an article is sold in a season. */
export interface ColourRecord extends SeasonRecord {
  readonly idc: string;
  readonly icc?: string;
  readonly des?: string;
}
