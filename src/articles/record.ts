// The articles of a company as the server sends them.
import { among, asCode, asFlag, asText, listOf, needed, orElse, recordOf, type Read } from '#base/reading.ts';

const size = recordOf({
  idt: needed(asCode),
  /** What the user reads. */
  ctg: needed(asCode),
  /** Its place among the others. */
  pos: asCode,
});
export type Size = Read<typeof size>;
export const sizes = listOf(size, 'idt');

const season = {
  /** Empty for every season. */
  ese: orElse(asCode, ''),
  /** "S" when it can always be ordered. */
  ordsn: asFlag,
};

/** A colour in which an article is sold in a season. */
const colour = recordOf({ idc: needed(asCode), icc: asCode, des: asText, ...season });

const fields = {
  ida: needed(asCode),
  /** Its code. */
  cda: asCode,
  /** Its name. */
  dar: asText,
  /** The units in which it is sold, bought and counted, each with a second one. */
  uve: asCode,
  uv2: asCode,
  uaq: asCode,
  ua2: asCode,
  uin: asCode,
  ui2: asCode,
  /** How it is counted: C, X, Z and L mean in packs. */
  tpq: asCode,
  iva: asCode,
  /** Its category for discounts. */
  ctsc: asCode,
  sn_magazzino: asFlag,
  /** "S" when it has lots. */
  sn_lotti: asFlag,
  /** "S" when it has serial numbers. */
  sn_matricole: asFlag,
  /** "N" when no screen shows it. */
  vsn: asFlag,
  /** The code of its size table … */
  ctpg: asCode,
  /** … and the sizes in this table. */
  tag: sizes,
  /** Belongs to all its colours. */
  vcol: asCode,
  car: listOf(colour, 'idc', 'ese'),
  /** The seasons of an article without colours. */
  artord: listOf(recordOf(season), 'ese'),
};
const article = recordOf(fields);
export type ArticleRecord = Read<typeof article>;
export const articles = listOf(article, 'ida');

/** What older servers send also says what has happened to the article: I added, M changed, C deleted. */
export const olderArticles = listOf(recordOf({ ...fields, tpm: among('I', 'M', 'C') }), 'ida');
