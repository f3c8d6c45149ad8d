// Prepares a new row of a document.
import { big, rounded, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import { packagingsFor, type OfferedPackaging } from '#articles/packagings.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { usualPackaging } from '#articles/rules/packaging.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { idCat_caricaInfoArticolo, type CompleteArticle } from '#catalogue/article-information.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentHeader } from '../header.ts';
import { priceOf, repriced, rowPriceOf } from '../rules/row-prices.ts';
import { withQuantity } from '../rules/row-quantities.ts';
import { coloursOfRow } from './colour-entries.ts';
import { idO_calcolaDtConsegnaNuovaRiga } from './delivery.ts';
import type { ColourDraft, ColourEntry, DocumentRowDraft, PlainDraft } from './draft.ts';
import { costsOtherwise, pricedOn, priceInPlainRow } from './reprice.ts';
import { newVat } from './vat.ts';

const zero = rounded(big(0));

/**
 * Begins a row with an article, with the price of the list that it was chosen in or, if it is delivered on another day, that of this day. A barcode can say which
 * colour, size and quantity is meant.
 */
export async function idO_openInsRiga(db: Sql, header: DocumentHeader, listed: PricedArticle): Promise<DocumentRowDraft> {
  const found = await idCat_caricaInfoArticolo(db, listed, header);
  const article = { ...found, ...found.reading?.cod_alt && found.colori.find(isMeant(found.reading)) }; // each colour has its own price
  if (article.sn_colore === 'S' && !article.colori.length && !article.reading?.id_colore) throw new Failure(text('mob.Doc_InfoMancantiTagCol')); // none in this season
  const common = newRow(header, article, await newVat(db, header, article));
  const colours = article.taglie.length || article.colori.length ? await coloursOfRow(db, header, article) : undefined;
  if (colours && !article.reading?.cod_alt) return { ...common, ...colours };
  const draft = colours ? variantRow(header, article, common, colours.qtaColTag) : await plainRow(db, header, article, common);
  const delivered = costsOtherwise(header, article, draft.dt_consegna) && await pricedOn(db, header, draft, draft.dt_consegna);
  return delivered && Number(priceOf(delivered)) ? delivered : draft; // nothing may be known of the prices then
}

type Common = Omit<ColourDraft, 'qtaColTag' | 'colDefault' | 'opened'>;

const newRow = ({ id_app, id_mrv }: DocumentHeader, article: CompleteArticle, vat: Pick<Common, 'id_iva' | 'des_iva'>): Common => ({
  id_rigo_app: null, id_testa_app: id_app!, id_testa_mrv: id_mrv, ...vat,
  id_articolo: article.id_articolo, cod_art: article.cod_art ?? '', des_art: article.descr_art ?? '', des_artsos: '', note: '',
  cod_um: !article.colori.length && article.cod_um || article.um_v, qta: zero, unitario: article.prezzo ?? zero, nuovaRiga: true,
});

/** The quantity that a barcode says. */
export const quantityRead = ({ qta }: BarcodeReading = {}): Amount => rounded(big(Number(qta) || 0), 6);

export const packagingTerms = (packaging: OfferedPackaging | undefined): Pick<PlainDraft, 'cod_conf' | 'des_conf' | 'coeff_conf' | 'oper_conf'> => ({
  cod_conf: packaging?.cod_conf ?? '', des_conf: packaging?.des_conf ?? '', coeff_conf: packaging?.coefficiente ?? rounded(big(1)),
  oper_conf: packaging?.operatore === '/' ? '/' : '*',
});

async function plainRow(db: Sql, header: DocumentHeader, article: CompleteArticle, common: Common): Promise<PlainDraft> {
  const { operatore, coeff, um2_v, tp_qta } = article;
  const confezioni = await packagingsFor(db, header, article);
  const row = repriced({
    ...common, ...single(header, article), tp_qta: tp_qta ?? '', ...await idO_calcolaDtConsegnaNuovaRiga(db, header, { article: article.id_articolo }),
    cod_um2: um2_v || null, operatore_um: operatore, coeff_um: um2_v ? coeff : null, confezioni, ...packagingTerms(usualPackaging(confezioni)),
  }, rowPriceOf(article));
  return Number(row.qta) ? withQuantity(row, header, 1, row.qta) : row; // a quantity that was scanned counts like a typed one
}

/** What rows for one article in one colour and size have in common. */
const single = ({ cod_dep }: DocumentHeader, { reading, um_v }: PricedArticle) => ({
  um_v, cod_um2: null, qta: quantityRead(reading), qt2: zero, operatore_um: '*', coeff_um: null, tp_qta: '', tp_movimento: 'N',
  cod_dep: cod_dep || null, des_dep: '', confezioni: [], ...packagingTerms(undefined), qta_conf: zero,
} as const);

/** Whether a colour is the one that a barcode says. */
const isMeant = ({ id_colore, cod_colore }: BarcodeReading) => (colour: Pick<ColourEntry, 'id_colore' | 'cod_colore'>): boolean =>
  (id_colore ? colour.id_colore === id_colore : colour.cod_colore === cod_colore);

/** The row for the colour and size that a barcode says. Without a colour it costs what the article does. */
function variantRow(header: DocumentHeader, article: CompleteArticle, common: Common, entries: readonly ColourEntry[]): PlainDraft {
  const { cod_colore, id_tag, cod_tag, n_tag } = article.reading!;
  const id_colore = article.reading!.id_colore || (article.sn_colore === 'S' ? null : NO_COLOUR);
  const size = article.taglie.find(({ idt, ctg, pos }) => (id_tag ? idt === id_tag : cod_tag ? ctg === cod_tag : Number(pos) === Number(n_tag)));
  const colour = entries.find(isMeant({ ...article.reading, id_colore }));
  return repriced({
    ...common, ...single(header, article), dt_consegna: null,
    ...colour && {
      cod_um: colour.cod_um || common.cod_um, des_colore: colour.des_colore, bloccato: colour.bloccato!, tp_movimento: colour.tp_movimento, dt_consegna: colour.dt_cons ?? null,
      consegne: colour.consegne!, sn_sempre_ord: colour.sn_sempre_ord ?? 'S',
    },
    id_colore, cod_colore: cod_colore ?? '', sn_colore: article.sn_colore === 'S' ? 'S' : 'N', cod_tp_taglia: article.cod_tp_taglia,
    id_taglia: id_tag ?? size?.idt ?? null, cod_taglia: cod_tag ?? size?.ctg ?? null,
  }, { ...rowPriceOf(article), ...colour && colour.id_colore !== NO_COLOUR && priceInPlainRow(colour), promo_attiva: article.promo_attiva });
}
