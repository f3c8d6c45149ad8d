// Stores and deletes the mails with a document.
import { step } from '#base/failure.ts';
import type { Sql } from '#database/database.ts';
import { insert, insertOne, update } from '#database/insert.ts';
import { sql } from '#database/sql.ts';
import type { MailAddress } from '#contacts/subject.ts';
import type { DocumentHeader } from '../header.ts';
import { kinds, type Recipients } from './rules/recipients.ts';

/** The document that mails are sent with. */
export interface MailedDocument {
  readonly company: number;
  readonly id: number;
  readonly idMrv: number | null;
  readonly idErp: string | null;
  /** Whether it belongs to the ERP, which then sends its mails. */
  readonly isErp: boolean;
  /** Whether it has unsent changes. The server would show the customer the old document, so its mails wait for the new one. */
  readonly isChanged: boolean;
  readonly code: string | null;
  readonly number: number | null;
  /** The addresses that are known of its customer. */
  readonly addresses: readonly MailAddress[];
}

export const mailedDocument = ({ id_ditta, id_app, id_mrv, id_doc_erp, isDocERP = false, modificato_sn, cod_doc, nr_doc_erp, nr_doc_web, lista_email }: DocumentHeader): MailedDocument => ({
  company: id_ditta, id: id_app!, idMrv: id_mrv, idErp: id_doc_erp ?? null, isErp: isDocERP, isChanged: modificato_sn === 'S',
  code: cod_doc, number: isDocERP ? nr_doc_erp : nr_doc_web, addresses: lista_email,
});

interface Mail {
  /** Without an id it is a new one. */
  readonly id?: number | undefined;
  readonly template: number | null;
  readonly recipients: Recipients;
}

/** Stores a mail with its recipients, and returns its id. */
export const saveMail = (db: Sql, document: MailedDocument, { id, template, recipients }: Mail): Promise<number> =>
  step('SVML 1', db.transaction(async (db) => {
    const mail = id ?? await insertOne(db, 'mail_doc', {
      id_doc_app: document.id, id_doc_mrv: document.idMrv, id_doc_erp: document.idErp, cod_doc: document.code, id_az_mrv: document.company,
      [document.isErp ? 'nr_doc_erp' : 'nr_doc_web']: document.number, tp_doc: document.isErp ? 'E' : 'C',
    });
    await update(db, 'mail_doc', { id_template: template }, sql`id_mail_doc = ${mail}`);
    await db.run(sql`DELETE FROM indirizzi_mail_doc WHERE id_mail_doc = ${mail}`);
    await insert(db, 'indirizzi_mail_doc', kinds.flatMap((tipo) => recipients[tipo].map((email) => ({ id_mail_doc: mail, tipo, email }))));
    return mail;
  }), 'mob.Doc_ErroreSalvataggioMail');

/** Deletes a mail with its recipients. */
export const deleteMail = (db: Sql, id: number): Promise<void> => step('SVML 2', db.transaction(async (db) => {
  await db.run(sql`DELETE FROM indirizzi_mail_doc WHERE id_mail_doc = ${id}`);
  await db.run(sql`DELETE FROM mail_doc WHERE id_mail_doc = ${id}`);
}), 'mob.Doc_ErroreSalvataggioMail');
