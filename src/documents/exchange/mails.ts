// Sends the mails of documents that the server has just taken.
import { text } from '#base/texts.ts';
import { unsent } from '#core/company/unsent.ts';
import type { Sql } from '#database/database.ts';
import { oneOf, sql } from '#database/sql.ts';
import { masked } from '#ui/mask.ts';
import { idOrd_getMailPerDoc } from '../mails/mails.ts';
import { idO_inviaMailDoc } from '../mails/send.ts';
import type { Outcome } from '../rules/outcomes.ts';

/** The local ids of these documents, each as often as it has unsent mails. */
async function unsentMails(db: Sql, outcomes: readonly Outcome[]): Promise<number[]> {
  const mails = await db.select<{ id: number }>(sql`
    SELECT id_doc_app AS id FROM mail_doc WHERE id_doc_app IN ${oneOf(outcomes.map(({ document }) => document.id_app))} AND ${unsent.mail_doc.is}`);
  return mails.map(({ id }) => id);
}

/** Finds the documents whose mails can be sent. Those with errors or remarks keep theirs. */
export async function withMails(db: Sql, outcomes: readonly Outcome[]): Promise<Outcome[]> {
  const ids = await unsentMails(db, outcomes);
  return outcomes.filter(({ document: { id_app, id_mrv }, errors }) => id_mrv && errors.length === 0 && ids.includes(id_app));
}

/** Counts the unsent mails of the documents that the server has, among them those of documents with remarks. */
export const countWaiting = async (db: Sql, outcomes: readonly Outcome[]): Promise<number> =>
  (await unsentMails(db, outcomes.filter(({ document: { id_mrv, modificato_sn } }) => id_mrv && modificato_sn !== 'S'))).length;

/** Sends the mails of these documents. */
export async function sendMails(db: Sql, outcomes: readonly Outcome[]): Promise<void> {
  for (const { document: { id_app, id_mrv, id_doc_erp, id_ditta } } of outcomes) {
    const mails = await idOrd_getMailPerDoc(db, id_app, { unsentOnly: true });
    await masked(text('mob.Load_InvioMail'), () => idO_inviaMailDoc(db, mails, { idMrv: String(id_mrv), idErp: id_doc_erp, isErp: false, company: id_ditta! }));
  }
}
