import type { BarcodeReading } from '#articles/barcodes/rules/reading.ts';
import type { PricedArticle } from '#articles/priced-article.ts';
import type { Sql } from '#database/database.ts';
import { open } from '#ui/stack.ts';
import type { Order } from '../header.ts';
import { hasColours, type DocumentRowDraft } from './draft.ts';
import { idO_openInsRiga } from './prepare.ts';

/** Opens the editor for a row. It answers with the row as it was saved or deleted, if it was. */
export const editRow = (order: Order, draft: DocumentRowDraft, reading?: BarcodeReading): Promise<DocumentRowDraft | undefined> =>
  (hasColours(draft) ? open('idInsRigaTC', { order, draft, reading }) : open('idInsRigaNoTC', { order, draft }));

/** Opens the editor for a new row with an article. */
export const editNewRow = async (db: Sql, order: Order, article: PricedArticle): Promise<DocumentRowDraft | undefined> =>
  editRow(order, await idO_openInsRiga(db, order.value, article), article.reading);
