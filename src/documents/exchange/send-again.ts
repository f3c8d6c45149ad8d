// Sends documents again whose answer was lost.
import type { Sql } from '#database/database.ts';
import { sql, type Query } from '#database/sql.ts';
import { shortName } from '../rules/number.ts';
import { recordFailure } from '../storage/errors.ts';
import { idO_controlliPreInvioDoc } from './checks.ts';
import { sendMails, withMails } from './mails.ts';
import { sendDocument } from './send-one.ts';

/**
 * Sends those of the given documents whose answer was lost. Nobody is asked: the reason of a failure is stored with the document, and the next one follows.
 * Returns why signed PDFs are missing on the server.
 */
export async function idO_inviaDocConTentatoInvio(db: Sql, condition: Query): Promise<string[]> {
  const documents = await db.select<{ id: number }>(sql`SELECT id_app AS id FROM documenti WHERE ${condition} AND tentato_invio = 'S' ORDER BY id_app`);
  const { errors, ready } = await idO_controlliPreInvioDoc(db, documents.map(({ id }) => id), false);
  const missing: string[] = [];
  for (const id of [...ready, ...errors.keys()]) {
    try {
      const outcome = await sendDocument(db, id, true, errors.get(id)); // what must not be sent now may be there already
      if (outcome.files) missing.push(`${shortName(outcome.document)}: ${outcome.files}`);
      await sendMails(db, await withMails(db, [outcome]));
    } catch (error) {
      await recordFailure(db, id, (error as Error).message);
    }
  }
  return missing;
}
