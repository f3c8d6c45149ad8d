import { acceptsMissingPrices } from '#articles/prices/missing.ts';
import type { Sql } from '#database/database.ts';
import { orderOf } from '#documents/header.ts';
import { idO_apriDocInCorso, type Which } from '#documents/open.ts';
import { show } from '#ui/stack.ts';
import { isReadOnly } from './rules/access.ts';

/** Opens a document in the editor. It ends when the user leaves it. */
export async function openDocument(db: Sql, which: Which, fromCase = false): Promise<void> {
  const header = await idO_apriDocInCorso(db, which, fromCase);
  if (header && (isReadOnly(header) || await acceptsMissingPrices(db, header))) await show('idEditDoc', orderOf(header));
}
