// Finds the article that a barcode belongs to.
import { getIdDitta, setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { ArticoliRow, CfgBcodeRow } from '#database/rows.ts';
import { sql, type Query } from '#database/sql.ts';
import { cut, type BarcodeReading } from './rules/reading.ts';

type Article = Pick<ArticoliRow, 'id_articolo' | 'cod_tp_taglia' | 'sn_colore'>;

/** An article, and what its barcode says. */
export interface Match { readonly article: Article; readonly reading: BarcodeReading }

/** A barcode, and the customer that uses it. Customers can have codes of their own. */
interface Code { readonly code: string; readonly customer: string }

/** Finds an article by its barcode. A company has either layouts of its own or only the alternative codes of its articles. */
export async function articleWith(db: Sql, { code, customer }: Code): Promise<Match | undefined> {
  const whole = { code: code.trim(), customer }; // scanners can add a line break
  if (setting('BCODE') !== 'S') return withAlternativeCode(db, whole, forCustomer(customer));
  const layouts = await db.select<CfgBcodeRow>(sql`
    SELECT * FROM cfg_bcode WHERE id_az_mrv = ${getIdDitta()} AND lungh IN (${code.length}, 0) ORDER BY n_priorita, s_cfg_bcode`);
  for (const layout of layouts) {
    if (takesWholeCode(layout)) return withWholeCode(db, whole, layout.txt_parametri ?? '');
    const reading = cut(layout, code);
    const found = reading.cod_alt ? await withAlternativeCode(db, { customer, code: reading.cod_alt }, forCustomer(customer)) : undefined;
    if (found && (!reading.t_tag || reading.t_tag === found.article.cod_tp_taglia)) return { ...found, reading: { ...reading, ...found.reading } };
  }
  return undefined;
}

/** The last layout of a company can be one that doesn't cut the barcode. It has this priority, and is for every length. */
const takesWholeCode = ({ lungh, n_priorita }: CfgBcodeRow): boolean => lungh === 0 && n_priorita === 999;

/** The whole code is that of an article ("A") or an alternative code of one type ("AI": I). */
async function withWholeCode(db: Sql, wanted: Code, kind: string): Promise<Match | undefined> {
  if (/^A[IEUDG]$/.test(kind)) return withAlternativeCode(db, wanted, sql`tipo = ${kind[1]!}`);
  if (kind !== 'A') return undefined;
  const article = await articleWhere(db, sql`cod_art = ${wanted.code}`);
  return article && { article, reading: {} };
}

/** Codes that the customer uses, and those for everybody. */
const forCustomer = (customer: string): Query => sql`(id_soggetto = ${customer} OR id_soggetto IS NULL)`;

/** Of several codes that match, the type decides, and then the customer's own code comes first. Withdrawn codes can stay, so the newest one counts. */
async function withAlternativeCode(db: Sql, { code, customer }: Code, condition: Query): Promise<Match | undefined> {
  const [found] = await db.select<BarcodeReading & { readonly id_articolo: string }>(sql`
    SELECT id_articolo, cod_alternativo AS cod_alt, id_colore, id_taglia AS id_tag, cod_taglia AS cod_tag,
      (SELECT cod_colore FROM colori c WHERE c.id_colore = alt.id_colore AND c.id_az_mrv = alt.id_az_mrv) AS cod_colore
    FROM art_alt alt WHERE id_az_mrv = ${getIdDitta()} AND cod_alternativo = ${code} AND ${condition}
    ORDER BY CASE tipo WHEN 'U' THEN 1 WHEN 'S' THEN 2 WHEN 'I' THEN 3 WHEN 'E' THEN 4 END, id_soggetto IS NOT ${customer}, id_soggetto IS NOT NULL, rowid DESC LIMIT 1`);
  if (!found) return undefined;
  const { id_articolo, ...reading } = found;
  const article = await articleWhere(db, sql`id_articolo = ${id_articolo}`);
  return article && { article, reading };
}

/** An article that users see. */
const articleWhere = async (db: Sql, condition: Query): Promise<Article | undefined> => (await db.select<Article>(sql`
  SELECT id_articolo, cod_tp_taglia, sn_colore FROM vsg_articoli WHERE id_az_mrv = ${getIdDitta()} AND ${condition} ORDER BY id_articolo LIMIT 1`))[0];
