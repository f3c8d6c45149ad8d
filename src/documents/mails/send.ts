// Asks the server to send mails, and stores how this ended for each of them.
import { Failure } from '#base/failure.ts';
import { asCode, asId, asNumber, asText, listOf, needed, recordOf, unlessZero, type Read } from '#base/reading.ts';
import { text } from '#base/texts.ts';
import { getIdDitta } from '#core/company/company.ts';
import { callServer } from '#core/server/calls.ts';
import type { Sql } from '#database/database.ts';
import { update } from '#database/insert.ts';
import { oneOf, sql } from '#database/sql.ts';
import type { DocumentMail } from './mail.ts';

const outcome = recordOf({ idmail: needed(asNumber), esito: asCode, errmsg: asText, idmrv: unlessZero, iderp: asId });
type Outcome = Read<typeof outcome>;

interface Document {
  readonly idMrv: string | null;
  readonly idErp: string | null;
  /** Whether it belongs to the ERP, which then sends the mail. */
  readonly isErp: boolean;
  readonly company?: number;
}

/** Sends mails with a document. The answer is whether the server has sent all of them. */
export async function idO_inviaMailDoc(db: Sql, mails: readonly DocumentMail[], { idMrv, idErp, isErp, company = getIdDitta() }: Document): Promise<boolean> {
  if (mails.length === 0) return true;
  const outcomes = await ask(db, mails, { aziende: String(company), iddoc: isErp ? idErp : idMrv }, isErp).catch((error: Error) =>
    mails.map(({ id_mail_doc: idmail }): Outcome => ({ idmail, esito: 'ERR', errmsg: error.message })));
  await db.transaction(async (db) => {
    for (const { idmail, esito, errmsg, idmrv, iderp } of outcomes) {
      const id = isErp ? { id_doc_erp: iderp ?? idErp } : { id_doc_mrv: idmrv ?? Number(idMrv) };
      const known = sql`id_mail_doc = ${idmail} AND id_mail_doc IN ${oneOf(mails.map(({ id_mail_doc }) => id_mail_doc))} AND ifnull(esito_invio, '') <> 'OK'`;
      await update(db, 'mail_doc', { esito_invio: esito, err_msg: errmsg, ...id }, known);
    }
  });
  const sent = outcomes.filter(({ esito }) => esito === 'OK').map(({ idmail }) => idmail);
  return mails.every(({ id_mail_doc }) => sent.includes(id_mail_doc));
}

async function ask(db: Sql, mails: readonly DocumentMail[], document: object, isErp: boolean): Promise<readonly Outcome[]> {
  const addresses = ({ indirizzi = [] }: DocumentMail, kind: string): (string | null)[] => indirizzi.filter(({ tipo }) => tipo === kind).map(({ email }) => email);
  const mail = mails.map((one) => ({
    idmail: one.id_mail_doc, idtpl: one.id_template, to: addresses(one, 'TO'), cc: addresses(one, 'CC'), ccn: addresses(one, 'CCN'),
  }));
  const { esiti } = await callServer(db, `res/mobile/RestMobile/inviaMailDoc${isErp ? 'Erp' : 'Mrv'}`, { ...document, mail }, 'spedmail',
    recordOf({ esiti: listOf(outcome, 'idmail') }));
  if (!esiti) throw new Failure(text('mob.Doc_NoRispMail'));
  return esiti;
}
