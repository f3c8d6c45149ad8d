// The mails with a document, as they are stored.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import type { IndirizziMailDocRow, MailDocRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import type { DocumentMail } from './mail.ts';

/** Reads the mails of a document, or only those that have to be sent. These include the ones that failed. */
export async function idOrd_getMailPerDoc(db: Sql, document: number, { unsentOnly }: { readonly unsentOnly: boolean }): Promise<DocumentMail[]> {
  const mails = await step('mailDoc', db.select<MailDocRow>(sql`
    SELECT * FROM mail_doc WHERE id_doc_app = ${document} ${unsentOnly ? sql`AND ifnull(esito_invio, '') <> 'OK'` : sql``} ORDER BY id_mail_doc`));
  const addresses = await step('mailDoc', db.select<IndirizziMailDocRow>(sql`
    SELECT * FROM indirizzi_mail_doc WHERE id_mail_doc IN (SELECT id_mail_doc FROM mail_doc WHERE id_doc_app = ${document}) ORDER BY rowid`));
  return mails.map((mail) => ({ ...mail, indirizzi: addresses.filter(({ id_mail_doc }) => id_mail_doc === mail.id_mail_doc) }));
}
