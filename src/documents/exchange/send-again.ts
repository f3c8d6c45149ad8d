// Sends documents again whose answer was lost.
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { recordFailure } from '../storage/errors.ts';
import { idO_controlliPreInvioDoc } from './checks.ts';
import { sendMails, withMails } from './mails.ts';
import { sendDocument } from './send-one.ts';

/** Sends those of the given documents whose answer was lost. Nobody is asked: the reason of a failure is stored with the document, and the next one follows. */
export async function idO_inviaDocConTentatoInvio(db: Sql, condition: Query): Promise<void> {
  const documents = await db.select<{ id: number }>(sql`SELECT id_app AS id FROM documenti WHERE ${condition} AND tentato_invio = 'S' ORDER BY id_app`);
  const { ready } = await idO_controlliPreInvioDoc(db, documents.map(({ id }) => id), false);
  for (const id of ready) {
    try {
      await sendMails(db, await withMails(db, [await sendDocument(db, id, true)]));
    } catch (error) {
      await recordFailure(db, id, (error as Error).message);
    }
  }
}
