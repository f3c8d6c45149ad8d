// Prepares a new row of a document.
import { big, rounded, type Amount } from '#base/amount.ts';
import { idO_ricavaScontiSecondoGESCO } from '#base/discounts.ts';
import { step } from '#base/failure.ts';
import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import { packagingsFor, type OfferedPackaging } from '#articles/packagings.ts';
import type { Candidates, PricedArticle } from '#articles/priced-article.ts';
import { usualPackaging } from '#articles/rules/packaging.ts';
import { NO_COLOUR } from '#articles/rules/sizes.ts';
import { idCat_caricaInfoArticolo, type CompleteArticle } from '#catalogue/article-information.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import { vatCodesOf } from '../configuration.ts';
import type { DocumentHeader } from '../header.ts';
import { byId, rowVat } from '../rules/vat.ts';
import { coloursOfRow } from './colour-entries.ts';
import { hasPeriods } from './delivery.ts';
import type { ColourDraft, ColourEntry, DocumentRowDraft, PlainDraft } from './draft.ts';

const zero = rounded(big(0));

/** Begins a row with an article, with the price of the list that it was chosen in. A barcode can say which colour, size and quantity is meant. */
export async function idO_openInsRiga(db: Sql, header: DocumentHeader, listed: PricedArticle): Promise<DocumentRowDraft> {
  const article = await idCat_caricaInfoArticolo(db, listed, header);
  const common = newRow(header, article, await vatOf(db, header, article));
  if (!article.taglie.length && !article.colori.length) return plainRow(db, header, article, common);
  const colours = await coloursOfRow(db, header, article);
  return article.reading?.cod_alt ? variantRow(header, article, common, colours.qtaColTag) : { ...common, ...colours };
}

type Common = Omit<ColourDraft, 'qtaColTag' | 'colDefault' | 'opened'>;

const newRow = ({ id_app, id_mrv }: DocumentHeader, article: CompleteArticle, vat: Pick<Common, 'id_iva' | 'des_iva'>): Common => ({
  id_rigo_app: null, id_testa_app: id_app!, id_testa_mrv: id_mrv, ...vat,
  id_articolo: article.id_articolo, cod_art: article.cod_art ?? '', des_art: article.descr_art ?? '', des_artsos: '', note: '',
  cod_um: article.um_v, qta: zero, unitario: article.prezzo ?? zero, nuovaRiga: true,
});

/** The VAT of a new row, with or without which its price is given. */
async function vatOf(db: Sql, header: DocumentHeader, { cod_iva, promo_attiva, id_soggetto_std, id_listino_std, id_listino_promo }: CompleteArticle) {
  const codes = byId(await vatCodesOf(header.id_ditta));
  const list = promo_attiva ? sql`${id_listino_promo}` : id_soggetto_std
    ? sql`(SELECT id_listino FROM sog_listini WHERE id_az_mrv = ${getIdDitta()} AND id_soggetto = ${id_soggetto_std} AND progressivo = 0 LIMIT 1)`
    : sql`${id_listino_std}`;
  const [found] = await step('IVA', db.select<{ sn_iva: string | null }>(sql`
    SELECT sn_iva FROM listini WHERE id_ditta = ${getIdDitta()} AND id_listino = ${list} ORDER BY rowid DESC LIMIT 1`));
  const id_iva = rowVat(codes, { header, article: cod_iva === null ? null : String(cod_iva), customer: header.buyer.vat, vatIncluded: found?.sn_iva });
  return { id_iva, des_iva: codes[id_iva ?? '']?.dei ?? '' };
}

const candidatesOf = (article: CompleteArticle): Candidates =>
  Object.fromEntries(Object.entries(article).filter(([name]) => /_(std|upv|promo|trovato)$/.test(name))) as unknown as Candidates;

/** The quantity that a barcode says. */
export const quantityRead = ({ qta }: BarcodeReading = {}): Amount => rounded(big(Number(qta) || 0), 6);

export const packagingTerms = (packaging: OfferedPackaging | undefined): Pick<PlainDraft, 'cod_conf' | 'des_conf' | 'coeff_conf' | 'oper_conf'> => ({
  cod_conf: packaging?.cod_conf ?? '', des_conf: packaging?.des_conf ?? '', coeff_conf: packaging?.coefficiente ?? rounded(big(1)),
  oper_conf: packaging?.operatore === '/' ? '/' : '*',
});

async function plainRow(db: Sql, header: DocumentHeader, article: CompleteArticle, common: Common): Promise<PlainDraft> {
  const { sco1: p1, sco2: p2, sco3: p3, sco4: p4, sco5: p5, sco6: p6, operatore, coeff, um2_v, valore_2, tp_qta, promo_attiva } = article;
  const confezioni = await packagingsFor(db, header, article);
  return {
    ...common, ...single(header, article), ...candidatesOf(article), p1, p2, p3, p4, p5, p6, promo_attiva, tp_qta: tp_qta ?? '',
    dt_consegna: hasPeriods(header) ? null : header.dt_cons || null,
    cod_um2: um2_v || null, unitario2: valore_2 ?? zero, operatore_um: operatore, coeff_um: um2_v ? coeff : null,
    tp_prezzo: header.buyer.unit === '2' && um2_v && valore_2 && coeff ? 'S' : 'P',
    confezioni, ...packagingTerms(usualPackaging(confezioni)),
  };
}

/** What rows for one article in one colour and size have in common. */
const single = ({ cod_dep }: DocumentHeader, { reading }: PricedArticle) => ({
  cod_um2: null, qta: quantityRead(reading), qt2: zero, unitario2: zero, operatore_um: '*', coeff_um: null, tp_prezzo: 'P', tp_qta: '', tp_movimento: 'N',
  cod_dep: cod_dep || null, des_dep: '', confezioni: [], ...packagingTerms(undefined), qta_conf: zero, promo_attiva: false,
} as const);

/** The row for the colour and size that a barcode says. Without such a colour it costs what the article does. */
function variantRow(header: DocumentHeader, article: CompleteArticle, common: Common, entries: readonly ColourEntry[]): PlainDraft {
  const { id_colore = null, cod_colore, id_tag, cod_tag, n_tag } = article.reading!;
  const size = article.taglie.find(({ idt, ctg, pos }) => (id_tag ? idt === id_tag : cod_tag ? ctg === cod_tag : Number(pos) === Number(n_tag)));
  const colour = id_colore || cod_colore ? entries.find((entry) => (id_colore ? entry.id_colore === id_colore : entry.cod_colore === cod_colore)) : entries[0];
  return {
    ...common, ...single(header, article), ...candidatesOf(article), dt_consegna: null, ...priceOf(header, article, colour),
    ...colour && {
      des_colore: colour.des_colore, bloccato: colour.bloccato!, tp_movimento: colour.tp_movimento, dt_consegna: colour.dt_cons ?? null,
      consegne: colour.consegne!, sn_sempre_ord: colour.sn_sempre_ord ?? 'S',
    },
    id_colore: id_colore || (article.colori.length ? null : NO_COLOUR), cod_colore: cod_colore ?? '', sn_colore: article.sn_colore === 'S' ? 'S' : 'N', cod_tp_taglia: article.cod_tp_taglia,
    id_taglia: id_tag ?? size?.idt ?? null, cod_taglia: cod_tag ?? size?.ctg ?? null,
  };
}

/** The price of a colour. As in other plain rows the customer's discounts are joined to it, unless it is the customer's own price. */
function priceOf({ GESCO, r_sco1, r_sco2, r_sco3 }: DocumentHeader, article: CompleteArticle, colour: ColourEntry | undefined) {
  const { prezzo, sco1, sco2, sco3 } = colour ?? article;
  const isOwn = article.colori.find(({ id_colore }) => id_colore === colour?.id_colore)?.id_soggetto && GESCO !== 1 && GESCO !== 2;
  const { sconti, unitario } = idO_ricavaScontiSecondoGESCO({ list: [sco1, sco2, sco3], customer: [r_sco1, r_sco2, r_sco3], price: prezzo, rule: isOwn ? 3 : GESCO });
  const [p1, p2, p3, p4, p5, p6] = Array.from({ length: 6 }, (_, i) => sconti[i] ?? zero) as [Amount, Amount, Amount, Amount, Amount, Amount];
  return { unitario, p1, p2, p3, p4, p5, p6 };
}
