// Sends the mails of documents that the server has just taken.
import { text } from '#base/texts.ts';
import type { Sql } from '#database/database.ts';
import { masked } from '#ui/mask.ts';
import { idOrd_getMailPerDoc } from '../mails/mails.ts';
import { idO_inviaMailDoc } from '../mails/send.ts';
import type { Outcome } from '../rules/outcomes.ts';

/** Finds the documents that have unsent mails. Those with errors or remarks keep theirs. */
export async function withMails(db: Sql, outcomes: readonly Outcome[]): Promise<Outcome[]> {
  const found: Outcome[] = [];
  for (const outcome of outcomes) {
    const { document: { id_app, id_mrv }, errors } = outcome;
    if (id_mrv && errors.length === 0 && (await idOrd_getMailPerDoc(db, id_app, { unsentOnly: true })).length > 0) found.push(outcome);
  }
  return found;
}

/** Counts the unsent mails of the documents that the server has. */
export async function countWaiting(db: Sql, outcomes: readonly Outcome[]): Promise<number> {
  const taken = outcomes.map(({ document }) => document).filter(({ id_mrv, modificato_sn }) => id_mrv && modificato_sn !== 'S');
  return (await Promise.all(taken.map(({ id_app }) => idOrd_getMailPerDoc(db, id_app, { unsentOnly: true })))).flat().length;
}

/** Sends the mails of these documents, and returns how many have gone out. */
export async function sendMails(db: Sql, outcomes: readonly Outcome[]): Promise<number> {
  let sent = 0;
  for (const { document: { id_app, id_mrv, id_doc_erp, id_ditta } } of outcomes) {
    const unsent = () => idOrd_getMailPerDoc(db, id_app, { unsentOnly: true });
    const mails = await unsent();
    await masked(text('mob.Load_InvioMail'), () => idO_inviaMailDoc(db, mails, { idMrv: String(id_mrv), idErp: id_doc_erp, isErp: false, company: id_ditta! }));
    sent += mails.length - (await unsent()).length;
  }
  return sent;
}
