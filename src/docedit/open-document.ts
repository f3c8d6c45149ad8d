// Opens documents in the editor.
import { nobody, priceContext } from '#catalogue/price-context.ts';
import type { Sql } from '#database/database.ts';
import { documentHeader, idOrd_setDocInCorso } from '#documents/header.ts';
import { idO_apriDocInCorso, type Which } from '#documents/open.ts';
import { find, open } from '#ui/stack.ts';

/** Opens a document. It ends when the user leaves the editor. */
export async function openDocument(db: Sql, which: Which, fromCase = false): Promise<void> {
  if (await idO_apriDocInCorso(db, which, fromCase)) await editDocument();
}

/** Shows the document in progress until the user leaves it. */
export async function editDocument(): Promise<void> {
  idOrd_setDocInCorso(true);
  await open('idEditDoc');
  if (!find('idEditDoc')) leaveDocument(); // otherwise another document has taken its place
}

/** Forgets the document in progress and its customer's prices. */
export function leaveDocument(): void {
  idOrd_setDocInCorso(false);
  documentHeader.value = null;
  priceContext.value = nobody;
}
