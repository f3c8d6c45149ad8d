// Finds an article for a document by a barcode.
import { big } from '#base/amount.ts';
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { idP_isDOCPR } from '#core/company/rights.ts';
import { asksForNewestStock } from '#core/company/selling.ts';
import type { Sql } from '#database/database.ts';
import { sql } from '#database/sql.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { usualFilter } from '../list/filter.ts';
import type { PricedArticle } from '../priced-article.ts';
import { idArt_estrazioneArticoli } from '../query/list.ts';
import { idSMaga_checkIfDispOnline } from '../stock/pause.ts';
import { idArt_estraiColore, idArt_estraiTaglia } from '../variants.ts';
import { articleWith, type Match } from './find.ts';
import type { BarcodeReading } from './rules/reading.ts';

/** Finds the article with a barcode, its price, and what else the barcode says. An article without a price can be added only by users who may change prices. */
export async function idBar_cercaBarcode(db: Sql, header: DocumentHeader, code: string): Promise<PricedArticle> {
  const match = await step('idBarcode', articleWith(db, { code, customer: header.id_sogg || '0' }));
  if (!match) throw new Failure(text('mob.G_BarcodeNonValido'));
  const reading = await step('idBarcode', complete(db, match));
  const isNewest = asksForNewestStock() && idSMaga_checkIfDispOnline(); // then the stored stock doesn't decide
  const [article] = await step('idBarcode', idArt_estrazioneArticoli(db, {
    document: header, ids: sql`${match.article.id_articolo}`, onlyAvailable: usualFilter().onlyAvailable === 'S' && !isNewest,
  }));
  if (!article) throw new Failure(text('mob.Doc_ArticoloNonTrovato'));
  if (big(article.prezzo).eq(0) && !idP_isDOCPR()) throw new Failure(text('mob.Doc_ImpossInsArtNoPrezzo'));
  return { ...article, reading };
}

/** Adds what the barcode doesn't say itself: it may have only the position of a size, or only the code of a colour. */
async function complete(db: Sql, { article: { cod_tp_taglia: type, sn_colore }, reading }: Match): Promise<BarcodeReading> {
  const { id_tag, cod_tag, n_tag, cod_colore } = reading;
  const size = type ? await idArt_estraiTaglia(getIdDitta(), type, { idt: id_tag, ctg: cod_tag, pos: n_tag }) : undefined;
  const colour = sn_colore === 'S' ? await idArt_estraiColore(db, getIdDitta(), { cod_colore }) ?? { id_colore: null, cod_colore: null, des_colore: null } : undefined;
  return { ...reading, t_tag: type, ...size && { id_tag: size.idt, cod_tag: size.ctg, n_tag: size.pos }, ...colour };
}
