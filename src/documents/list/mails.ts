// The mails with documents, those of the newest document first.
import { currentKey } from '#contacts/current-key.ts';
import { getIdDitta } from '#core/company/company.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow, MailDocRow } from '#database/rows.ts';
import { every, sql, type Query } from '#database/sql.ts';
import { begins } from '#database/text-search.ts';
import type { Source } from '#ui/source.ts';
import { erpTemplatesOf } from '../configuration.ts';
import { ofSubject } from '../of-person.ts';
import { documentsInCase, type Scope } from './documents.ts';
import type { MailFilter } from './filter.ts';
import { documentNames } from './names.ts';

type Stored = MailDocRow & Pick<DocumentiRow, 'dt_ord' | 'id_ese_stag' | 'ese_doc_erp' | 'suff'> & {
  /** The name and the code of the customer or prospect. */
  readonly rag_soc: string | null;
  readonly cod_sog: string | null;
};

export interface ListedMail extends Stored {
  /** The number of its document, as the company writes it. */
  readonly number: string;
  readonly des_template: string;
}

export const mailsOf = (db: Sql, scope: Scope, filter: MailFilter): Source<ListedMail> => ({
  tables: ['mail_doc', 'documenti', 'pratiche_doc', 'anasog'],
  page: async (offset, limit) => withNames(await db.select<Stored>(sql`
    SELECT m.*, d.dt_ord, d.id_ese_stag, d.ese_doc_erp, d.suff, d.rag_soc, d.cod_sog
    FROM mail_doc m LEFT JOIN vsg_documenti d ON d.id_app = m.id_doc_app
    WHERE ${matches(scope, filter)} ORDER BY d.dt_ord DESC, m.id_mail_doc DESC LIMIT ${limit} OFFSET ${offset}`)),
});

function matches({ subject, idCase }: Scope, { erp, sent, code, number, name, subject: of }: MailFilter): Query {
  return every([
    sql`m.id_az_mrv = ${getIdDitta()}`,
    subject && ofSubject(currentKey(subject)),
    idCase && sql`m.id_doc_app IN ${documentsInCase(idCase)}`,
    erp && (erp === 'S' ? sql`ifnull(m.id_doc_erp, '') <> ''` : sql`ifnull(m.id_doc_erp, '') = ''`),
    sent && sql`ifnull(m.esito_invio, '') = ${sent === 'N' ? '' : sent}`,
    begins(sql`m.cod_doc`, code),
    begins(sql`m.nr_doc_web`, number),
    begins(sql`d.rag_soc`, name),
    begins(sql`d.cod_sog`, of),
  ]);
}

async function withNames(mails: readonly Stored[]): Promise<ListedMail[]> {
  const { typeOf, numberOf } = await documentNames();
  return Promise.all(mails.map(async (mail) => {
    const templates = mail.tp_doc === 'E' ? await erpTemplatesOf(getIdDitta(), mail.cod_doc) : typeOf(mail.cod_doc)?.tmpl ?? [];
    return { ...mail, number: numberOf(mail), des_template: templates.find(({ idtpl }) => idtpl === mail.id_template)?.descr ?? '' };
  }));
}
