// The plain row that is open in its editor. Each change is stored at once, and the fields follow.
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { documentHeader, type DocumentHeader } from '#documents/header.ts';
import { rowDraft, type PlainDraft } from '#documents/rows/draft.ts';
import { idOrd_checkReso } from '#documents/rows/returns.ts';
import { needsReturnCheck, type Unit } from '#documents/rules/row-quantities.ts';

export const edited = (): PlainDraft => rowDraft.value as PlainDraft;
export const header = (): DocumentHeader => documentHeader.value!;

export const change = (changes: Partial<PlainDraft>): void => { rowDraft.value = { ...edited(), ...changes, salvato: false }; };

/** Changes the quantity, unless more of the article would be taken back than the document has. Then the row stays as it is. */
export async function changeQuantity(db: Sql, changed: PlainDraft, unit: Unit): Promise<void> {
  const quantity = unit === 2 ? changed.qt2 : changed.qta;
  const { id_rigo_app: row, id_articolo: article } = changed;
  if (needsReturnCheck(header(), changed, quantity) && !await idOrd_checkReso(db, { row, article, quantity, unit })) {
    throw new Failure(text('mob.Doc_QtaInfAltreRighe'));
  }
  rowDraft.value = changed;
}
