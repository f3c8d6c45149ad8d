// The notes of a document, which travel to the server with it.
import { Failure, step } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { hasTypedNotes } from '#core/company/modules.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import { checkStatoDocFirmati } from '../changeable.ts';
import type { DocumentHeader, Order } from '../header.ts';
import type { Note } from '../note.ts';
import { isRefusedForGood } from '../rules/document.ts';
import { changeOrders } from '../storage/merge.ts';
import { readNotes, removeNotes, writeNotes } from '../storage/notes.ts';

/** Whether the notes can only be read, because the document is not on the device. */
export const areFixed = ({ id_app }: DocumentHeader): boolean => !id_app;

/** The notes of a document, also if it is only on the server. */
export async function notesOfDocument({ id_app, note_online }: DocumentHeader): Promise<readonly Note[]> {
  return id_app ? readNotes(id_app) : note_online ?? [];
}

/** Stores all notes of a document, which then has to be sent again. */
export async function saveNotes(db: Sql, order: Order, notes: readonly Note[]): Promise<void> {
  const { id_app } = order.value;
  if (isRefusedForGood(order.value)) throw new Failure(text('mob.Doc_NonModifPerErr'));
  const note = notes.length ? 'S' : 'N';
  await step('NOTE', changeOrders(db, [id_app!], async (db) => {
    await update(db, 'documenti', { note }, sql`id_app = ${id_app}`);
    await (notes.length ? writeNotes(id_app!, notes) : removeNotes(id_app!));
  }), 'mob.G_ImpossibileAggiornareDati');
  order.value = { ...order.value, note, modificato_sn: 'S', tentato_invio: 'N' };
}

/** Opens the notes of a document. Some companies have a list of them, and the others a single one. */
export async function openNotes(db: Sql, order: Order): Promise<void> {
  if (!areFixed(order.value) && !await checkStatoDocFirmati(db, order)) return;
  if (hasTypedNotes(order.value)) await open('idDocumentNotePanel', order);
  else await open('idDocumentNoteContainer', { order, note: (await notesOfDocument(order.value))[0] });
}
