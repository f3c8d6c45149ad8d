// Changes how much the document in progress has of an article, without opening the row.
import { big, rounded, type Amount } from '#base/amount.ts';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { idBar_DatiLettiDaCodice } from '#articles/barcodes/search.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import { idCat_caricaInfoArticolo } from '#catalogue/article-information.ts';
import { setting } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRRow } from '#database/rows.ts';
import { documentHeader } from '../header.ts';
import { entryUnit } from '../rules/entry-unit.ts';
import { hasVariants } from '../rules/list-entry.ts';
import { accepted, inPackagings, unitOfPackaging, withQuantity } from '../rules/row-quantities.ts';
import { NO_VAT } from '../rules/vat.ts';
import { rowsOfArticle } from './article-rows.ts';
import { rowDraft, type PlainDraft } from './draft.ts';
import { idO_openInsRiga } from './prepare.ts';
import { removeRow } from './remove.ts';
import { changeQuantity } from './returns.ts';
import { idO_apriRighePerArticolo } from './same-article.ts';
import { idO_salvaRigaNoTC } from './save-plain.ts';
import { plus } from './store.ts';

interface Typed {
  /** How much the user has typed: packagings, if there is one, or the unit of the document. */
  readonly quantity: Amount;
  /** The code of the packaging. */
  readonly packaging?: string | null;
}

/** Sets the quantity of an article without colours and sizes. 0 deletes its row. If there are several, the user must choose one: the answer is no. */
export async function idO_insCancRapido(db: Sql, article: PricedArticle, { quantity, packaging }: Typed): Promise<boolean> {
  const header = documentHeader.value!;
  const decimals = setting(!packaging && entryUnit(header, article) === 2 ? 'DECQU' : 'DECQT');
  const typed = accepted(header, rounded(big(quantity), Number(decimals))); // what follows from it is not rounded
  const [row, another] = await rowsOfArticle(db, article); // the list may be older than the last change
  if (another) return false;
  if (!big(typed).eq(0)) {
    await begin(db, article, row);
    await idO_eseguiInsRapidoNoTC(db, { quantity: typed, packaging });
  } else if (row) await removeRow(db, row.id_rigo_app);
  return true;
}

/** Makes the row of an article, or a new one, the row that is being written. */
async function begin(db: Sql, article: PricedArticle, row: DocumentiRRow | undefined): Promise<void> {
  if (row) await idO_apriRighePerArticolo(db, row.id_rigo_app);
  else await idO_openInsRiga(db, await idCat_caricaInfoArticolo(db, article));
}

/** Adds one more unit of an article that was scanned, also if it is packed. If the user has to decide something, the answer is no. */
export async function addScanned(db: Sql, article: PricedArticle): Promise<boolean> {
  if ((article.nr_righe ?? 0) > 1 || !Number(article.prezzo)) return false;
  const one = (quantity: Amount | null): Amount => plus(quantity, rounded(big(1)));
  if (!hasVariants(article)) {
    return idO_insCancRapido(db, article, { quantity: one((entryUnit(documentHeader.value!, article) === 2 ? article.qt2 : article.qta) ?? null) });
  }
  const [row] = await rowsOfArticle(db, article);
  if (!idBar_DatiLettiDaCodice.value.cod_alt || article.nr_righe && (!row || setting('GEADI') === 'S')) return false;
  await begin(db, article, row);
  await idO_eseguiInsRapidoNoTC(db, { quantity: one(row?.qta ?? null) });
  return true;
}

/** Saves the row that is being written with a quantity. */
export async function idO_eseguiInsRapidoNoTC(db: Sql, { quantity, packaging }: Typed): Promise<void> {
  const [header, draft] = [documentHeader.value!, rowDraft.value as PlainDraft];
  if (!draft.id_iva || draft.id_iva === NO_VAT) throw new Failure(text('mob.Doc_IVANonImpostataAlert'));
  const packed = packaging ? draft.confezioni.find(({ cod_conf }) => cod_conf === packaging) : undefined;
  if (packaging && !packed) throw new Failure(`${text('mob.G_ImpossibileCaricareDati')} (conf)`);
  const unit = packed ? unitOfPackaging(packed, draft) : entryUnit(header, { tp_qta: draft.tp_qta, coeff: draft.coeff_um });
  await changeQuantity(db, packed ? inPackagings(draft, packed.cod_conf, quantity) : withQuantity(draft, header, unit, quantity), unit);
  try {
    await idO_salvaRigaNoTC(db, { interactive: true });
  } catch (error) {
    if (!(error instanceof Failure)) throw error;
    throw new Failure(`${text('mob.Doc_InserimentoNonRiuscito')} : ${error.message}`, { cause: error });
  }
}
