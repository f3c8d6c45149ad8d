// Adds the articles of one document to another one.
import { big, formatted, rounded } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idArt_estrazioneArticoli } from '#articles/query/list.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow, DocumentiRTgRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { vatCodesOf, type VatCode } from '../configuration.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { hasColours, type ColourDraft, type DocumentRowDraft, type Movement, type PlainDraft } from '../rows/draft.ts';
import { idO_openInsRiga, packagingTerms } from '../rows/prepare.ts';
import { idO_salvaRigaTC } from '../rows/save-colours.ts';
import { idO_salvaRigaNoTC, inPeriod } from '../rows/save-plain.ts';
import { vatAtPrice } from '../rows/vat.ts';
import { kindOf, vatIdOf } from '../rules/document.ts';
import { toSecond } from '../rules/row-quantities.ts';
import { byId, NO_VAT, type VatCodes } from '../rules/vat.ts';

const zero = rounded(big(0));

/** A row for the copy, with what is different in it. Without a draft there is none, and the remarks say why. */
interface Prepared {
  readonly code: string | null;
  readonly draft?: DocumentRowDraft;
  readonly remarks: readonly string[];
}

/** Prepares the articles of a document for a new one, at today's prices. */
export async function prepareRows(db: Sql, header: DocumentHeader, source: number): Promise<Prepared[]> {
  const codes = byId(await vatCodesOf(header.id_ditta));
  // Descriptions are not copied, and the ERP adds its charges itself.
  const rows = await db.select<DocumentiRRow>(sql`SELECT * FROM documenti_r WHERE id_testa_app = ${source} AND ifnull(tipo_r, '') NOT IN ('D', 'F') ORDER BY id_rigo_app`);
  const articles = await idArt_estrazioneArticoli(db, { document: header, ordered: true, ids: sql`SELECT id_articolo FROM documenti_r WHERE id_testa_app = ${source}`, limit: -1 });
  const byArticle = new Map(articles.map((article) => [article.id_articolo, article]));
  const drafts = new Map<PricedArticle, Promise<DocumentRowDraft>>(); // an article can have a row for each of its colours
  const open = (article: PricedArticle): Promise<DocumentRowDraft> => {
    if (!drafts.has(article)) drafts.set(article, idO_openInsRiga(db, header, article));
    return drafts.get(article)!;
  };
  return Promise.all(rows.map(async (row) => {
    if (kindOf(row) !== 'A') return { code: row.cod_art || row.des_artsos || row.note, remarks: [text('mob.Doc_RigaNonInserita')] }; // goods that only the ERP knows
    const [draft, remarks] = await prepareRow(db, header, { row, article: byArticle.get(row.id_articolo!), codes, open }).catch((error: Error) => [undefined, asRemarks(error)] as const);
    return { code: row.cod_art, remarks, ...draft && { draft } };
  }));
}

/** Adds prepared rows to an order. Returns what could not be taken over, each with the code of its article. */
export async function addRows(db: Sql, order: Order, rows: readonly Prepared[]): Promise<string[]> {
  const all: string[] = [];
  for (const { code, draft, remarks } of rows) {
    const refused = draft ? await saveRow(db, order, { ...draft, id_testa_app: order.value.id_app! }).catch(asRemarks) : [];
    all.push(...[...remarks, ...refused].map((remark) => `${code} : ${remark}`));
  }
  return all;
}

/** A row that is refused is left out. Any other error ends the copying. */
function asRemarks(error: Error): string[] {
  if (error instanceof Failure && !error.cause) return [error.message];
  throw error;
}

/** Saves a row, and returns what could not be ordered of it. */
async function saveRow(db: Sql, order: Order, draft: DocumentRowDraft): Promise<string[]> {
  if (!hasColours(draft)) {
    await idO_salvaRigaNoTC(db, order, draft, { interactive: false });
    return [];
  }
  const leftOut = await idO_salvaRigaTC(db, order, draft, { interactive: false });
  return leftOut.map(({ colore, qta, err }) => [
    text('mob.Doc_RigaNonInserita'), ...colore ? [colore] : [], `${text('mob.Doc_Qta')} ${formatted(qta, Number(setting('DECQT')))} : ${text(err === 0 ? 'mob.Doc_DecNonDisp' : 'mob.Doc_ArtNonOrd')}`,
  ].join(' - '));
}

interface Source {
  readonly row: DocumentiRRow;
  /** Undefined if the company no longer sells it. */
  readonly article: PricedArticle | undefined;
  readonly codes: VatCodes;
  /** Begins a row with an article. */
  open(article: PricedArticle): Promise<DocumentRowDraft>;
}

/** Prepares the copy of a row. It fails if there is no such row today; what is different in the copy is returned. */
async function prepareRow(db: Sql, header: DocumentHeader, { row, article, codes, open }: Source): Promise<Changed<DocumentRowDraft>> {
  if (!article) throw new Failure(text('mob.Doc_ArtNonInAnag'));
  const draft = { ...await open(article), des_artsos: row.des_artsos ?? '', note: row.note ?? '' };
  checkUnits(row, draft);
  const { id_iva } = await vatAtPrice(db, header, { ...article, id_iva: vatIdOf(row) });
  const [vat, changedVat] = vatOf(row, codes[id_iva ?? ''], codes[draft.id_iva ?? '']);
  const sizes = await db.select<DocumentiRTgRow>(sql`SELECT * FROM documenti_r_tg WHERE id_rigo_app = ${row.id_rigo_app}`);
  if (hasColours(draft)) return [withColour({ ...draft, ...vat }, row, sizes), changedVat];
  if (sizes.length > 0 || (row.id_colore || NO_COLOUR) !== NO_COLOUR) throw notOffered();
  const [warehouse, changedWarehouse] = warehouseOf(header, row);
  const [packaging, changedPackaging] = packagingOf(row, draft);
  const copy = await inPeriod(db, header, {
    ...draft, ...vat, ...warehouse, ...packaging, tp_movimento: (row.tp_movimento || 'N') as Movement, qta: row.qta ?? zero,
    qt2: Number(row.qt2) ? row.qt2! : toSecond(row.qta, draft) ?? zero,
  });
  return [copy, [...changedVat, ...changedWarehouse, ...changedPackaging, ...copy.dt_consegna === header.dt_cons ? [] : [text('mob.Doc_DtConsRicalcolata')]]];
}

type Changed<Part> = readonly [part: Part, remarks: readonly string[]];

const colourOf = ({ qtaColTag }: ColourDraft, { id_colore }: DocumentiRRow): ColourDraft['qtaColTag'][number] | undefined =>
  qtaColTag.find((entry) => entry.id_colore === (id_colore || NO_COLOUR));

/** A colour can have a price for another unit than its article. */
function checkUnits(row: DocumentiRRow, draft: DocumentRowDraft): void {
  const units = hasColours(draft)
    ? [[row.cod_um, colourOf(draft, row)?.cod_um || draft.cod_um]] as const
    : [[row.cod_um, draft.cod_um], [row.cod_um2, draft.cod_um2]] as const;
  const different = units.filter(([before, now]) => before && before !== now).map(([before, now]) => ` - ( ${before} / ${now ?? ''} )`);
  if (different.length > 0) throw new Failure(text('mob.Doc_UmNonCoerente') + different.join(''));
}

/** The VAT of the row or, if the company no longer has it, that of the article. */
function vatOf(row: DocumentiRRow, own: VatCode | undefined, usual: VatCode | undefined): Changed<Pick<PlainDraft, 'id_iva' | 'des_iva'>> {
  const code = own ?? usual;
  if (!code) throw new Failure(text('mob.Doc_IvaNonValidaNonTrovata'));
  const before = vatIdOf(row);
  return [{ id_iva: code.idi, des_iva: `${code.cdi} - ${code.dbi}` }, own || !before || before === NO_VAT ? [] : [`${text('mob.Doc_IvaModificata')} - ( ${before} )`]];
}

function warehouseOf({ depositi, cod_dep: usual }: DocumentHeader, { cod_dep }: DocumentiRRow): Changed<Partial<Pick<PlainDraft, 'cod_dep' | 'des_dep'>>> {
  const invalid = `${text('mob.Doc_DepNonValidoNonRiportato')} - ( ${cod_dep} )`;
  if (depositi.length === 0) return [{}, cod_dep && cod_dep.trim() !== usual ? [invalid] : []];
  if (!cod_dep) throw new Failure(text('mob.Doc_DepNonSelImpInserire'));
  const found = depositi.find(({ cod }) => cod === cod_dep.trim());
  if (!found) throw new Failure(invalid);
  return [{ cod_dep: found.cod, des_dep: found.desc }, []];
}

function packagingOf({ cod_conf, qta_base }: DocumentiRRow, { confezioni }: PlainDraft): Changed<Partial<PlainDraft>> {
  const packaging = confezioni.find((offered) => cod_conf && offered.cod_conf === cod_conf);
  if (packaging) return [{ ...packagingTerms(packaging), qta_conf: qta_base ?? zero }, []];
  return [{ ...packagingTerms(undefined), qta_conf: zero }, cod_conf ? [`${text('mob.Doc_ConfNonValida')} - ( ${cod_conf} )`] : []];
}

/** The article no longer has the colour or the size. */
const notOffered = (): Failure => new Failure(text('mob.Doc_InfoMancantiTagCol'));

/** The draft with the quantities of the row. It fails if the article no longer has this colour or one of these sizes. */
function withColour(draft: ColourDraft, row: DocumentiRRow, sizes: readonly DocumentiRTgRow[]): ColourDraft {
  const { qta, tp_movimento } = row;
  const colour = colourOf(draft, row);
  if (!colour || sizes.some((size) => Number(size.qta) && !(String(size.id_taglia) in colour.taglie))) throw notOffered();
  const quantityOf = (size: string) => (size === 'qta' ? qta : sizes.find(({ id_taglia }) => String(id_taglia) === size)?.qta) ?? zero;
  const taglie = Object.fromEntries(Object.entries(colour.taglie).map(([size, before]) => [size, { ...before, qta: quantityOf(size) }]));
  const filled = { ...colour, taglie, qtaTot: qta ?? zero, tp_movimento: (tp_movimento || 'N') as Movement };
  return { ...draft, qtaColTag: draft.qtaColTag.map((entry) => (entry === colour ? filled : entry)) };
}
