// Changes how much a document has of an article, without opening the row.
import { big, rounded, type Amount } from '#base/amount.ts';
import { dayOf } from '#base/dates.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { setting } from '#core/company/company.ts';
import { hasStockByDate } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import type { DocumentHeader, Order } from '../header.ts';
import { entryUnit } from '../rules/entry-unit.ts';
import { isPricedAtDelivery } from '../rules/features.ts';
import { hasVariants } from '../rules/list-entry.ts';
import { accepted, inPackagings, isIncomplete, unitOfPackaging, withQuantity, type Unit } from '../rules/row-quantities.ts';
import { NO_VAT } from '../rules/vat.ts';
import { rowsOfArticle } from './article-rows.ts';
import type { PlainDraft } from './draft.ts';
import { idO_apriRighePerArticolo } from './open-stored.ts';
import { idO_openInsRiga } from './prepare.ts';
import { removeRow } from './remove.ts';
import { checkReturn } from './returns.ts';
import { idO_salvaRigaNoTC } from './save-plain.ts';
import { plus } from './store.ts';

interface Typed {
  /** How much the user has typed: packagings, if there is one, or the unit of the document. */
  readonly quantity: Amount;
  /** The code of the packaging. */
  readonly packaging?: string | null;
}

/**
 * Sets the quantity of an article without colours and sizes, and returns its row. 0 deletes it. There is no answer if the user has to open the rows: because there are
 * several, or because the only one has another unit than the list.
 */
export async function idO_insCancRapido(db: Sql, order: Order, article: PricedArticle, { quantity, packaging }: Typed): Promise<PlainDraft | undefined> {
  const header = order.value;
  const unit = entryUnit(header, article);
  const decimals = setting(!packaging && unit === 2 ? 'DECQU' : 'DECQT');
  const typed = accepted(header, rounded(big(quantity), Number(decimals))); // what follows from it is not rounded
  const [row, another] = await rowsOfArticle(db, header, article); // the list may be older than the last change
  const hasOtherUnit = row?.cod_um && row.cod_um !== (article.cod_um || article.um_v);
  if (another || hasOtherUnit) return undefined;
  const draft = await begin(db, header, article, row);
  if (!big(typed).eq(0)) return idO_eseguiInsRapidoNoTC(db, order, draft, { quantity: typed, packaging, unit });
  if (row) await removeRow(db, order, row.id_rigo_app);
  return draft;
}

/** Opens the row of an article, or begins a new one. */
const begin = async (db: Sql, header: DocumentHeader, article: PricedArticle, row: DocumentiRRow | undefined): Promise<PlainDraft> => (row
  ? idO_apriRighePerArticolo(db, header, { row: row.id_rigo_app, reading: article.reading })
  : await idO_openInsRiga(db, header, article) as PlainDraft);

/** Adds one more unit of an article that was scanned, also if it is packed, and returns its row. If the user has to decide something, there is none. */
export async function addScanned(db: Sql, order: Order, article: PricedArticle): Promise<PlainDraft | undefined> {
  if ((article.nr_righe ?? 0) > 1 || !Number(article.prezzo)) return undefined;
  const one = (quantity: Amount | null): Amount => plus(quantity, rounded(big(1)));
  if (!hasVariants(article)) {
    return idO_insCancRapido(db, order, article, { quantity: one((entryUnit(order.value, article) === 2 ? article.qt2 : article.qta) ?? null) });
  }
  const [row] = await rowsOfArticle(db, order.value, article);
  if (!article.reading?.cod_alt || article.nr_righe && (!row || hasStockByDate())) return undefined;
  const draft = await begin(db, order.value, article, row);
  return isIncomplete(draft) ? undefined : idO_eseguiInsRapidoNoTC(db, order, draft, { quantity: one(row?.qta ?? null) });
}

/** Saves a row with a quantity, and returns it. Without a packaging the quantity is in the unit in which the list counts the article. */
async function idO_eseguiInsRapidoNoTC(db: Sql, order: Order, draft: PlainDraft, { quantity, packaging, unit: listed = 1 }: Typed & { readonly unit?: Unit }): Promise<PlainDraft> {
  const header = order.value;
  if (!draft.id_iva || draft.id_iva === NO_VAT) throw new Failure(text('mob.Doc_IVANonImpostataAlert'));
  const packed = packaging ? draft.confezioni.find(({ cod_conf }) => cod_conf === packaging) : undefined;
  if (packaging && !packed) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} (conf)`);
  const unit = packed ? unitOfPackaging(packed, draft) : listed;
  const expected = header.dt_cons || (isPricedAtDelivery(header) ? dayOf(header.dt_ord) : null); // the day whose price the list has shown
  const changed = packed ? inPackagings(draft, packed.cod_conf, quantity) : withQuantity(inPackagings(draft, '', quantity), header, unit, quantity);
  await checkReturn(db, header, changed, unit);
  try {
    await idO_salvaRigaNoTC(db, order, changed, { interactive: true, ...draft.nuovaRiga && { expected } });
    return changed;
  } catch (error) {
    if (!(error instanceof Failure)) throw error;
    throw new Failure(`${text('mob.Doc_InserimentoNonRiuscito')} : ${error.message}`, { cause: error });
  }
}
