import { Failure, step } from '#base/failure.ts';
import { asCode, recordOf } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { idDev_checkNetwork } from '#device/network.ts';
import { mayBeOnServer, recogniseSent, whenFree } from '#documents/exchange/recognise.ts';
import type { DocumentHeader } from '#documents/header.ts';
import { isInErp } from '#documents/rules/document.ts';
import { idO_cancellaDoc } from '#documents/storage/remove.ts';
import { askToDestroy } from '#ui/dialogs.ts';

/**
 * Deletes a document, on the server first if it was sent, be it while its header was open. If an answer was lost, the server may have it all the same. The answer
 * is no if the user wants to keep it.
 */
export async function deleteDocument(db: Sql, { id_app, id_ditta }: DocumentHeader): Promise<boolean> {
  const read = async (): Promise<DocumentiRow | undefined> => (await db.select<DocumentiRow>(sql`SELECT * FROM documenti WHERE id_app = ${id_app}`))[0];
  const document = await read();
  const wasSent = document && mayBeOnServer(document);
  if (wasSent && !idDev_checkNetwork()) throw new Failure(text('mob.G_NoConnAlert'));
  const question = text(wasSent ? 'mob.Doc_VuoiCancellareDocTrasfAlert' : 'mob.Doc_VuoiCancellareDocAlert');
  if (!await askToDestroy(text('mob.G_Attenzione'), question, text('mob.Doc_Cancella'))) return false;
  if (id_app) {
    await whenFree(db, id_app, async () => {
      const sent = await read(); // maybe only now
      const isGone = sent && await step('DELDC', recogniseSent(db, sent), 'mob.Doc_ImpossibileEliminareDoc');
      const now = await read();
      if (now && isInErp(now)) throw new Failure(`${text('mob.Doc_ImpossibileEliminareDoc')} - ${text('mob.Doc_InErp')}`);
      if (now?.id_mrv && !isGone) await deleteOnServer(db, now.id_mrv, id_ditta);
      await idO_cancellaDoc(db, id_app);
    });
  }
  return true;
}

async function deleteOnServer(db: Sql, iddoc: number, company: number): Promise<void> {
  const payload = { aziende: String(company), iddoc };
  const { esito } = await step('DELDC 3', callServer(db, 'res/mobile/RestMobile/eliminaDoc', payload, 'deldoc', recordOf({ esito: asCode })), 'mob.Doc_ImpossibileEliminareDoc');
  if (esito !== 'OK') throw new Failure(`${text('mob.Doc_ImpossibileEliminareDoc')} (DELDC 2)`);
}
