import { idExt_caricaListaEmail } from '#contacts/subject.ts';
import type { Sql } from '#database/database.ts';
import type { DocumentiRow, MailDocRow } from '#database/rows.ts';
import { sql } from '#database/sql.ts';
import { open } from '#ui/stack.ts';
import { idOrd_getMailPerDoc } from './mails.ts';

/** Opens a mail whose document need not be open, with the name of its template. */
export async function openMail(db: Sql, { id_mail_doc, id_doc_app, id_az_mrv, id_template, tp_doc, ...of }: MailDocRow, template: string): Promise<void> {
  const [company, id] = [id_az_mrv!, id_doc_app!];
  const [document] = await db.select<Pick<DocumentiRow, 'id_sogg' | 'id_prosp' | 'modificato_sn'>>(sql`SELECT id_sogg, id_prosp, modificato_sn FROM documenti WHERE id_app = ${id}`);
  const mail = (await idOrd_getMailPerDoc(db, id, { unsentOnly: false })).find((one) => one.id_mail_doc === id_mail_doc);
  const addresses = await idExt_caricaListaEmail(db, { idSogg: document?.id_sogg ?? null, idQel: document?.id_prosp ?? null, company });
  const isErp = tp_doc === 'E';
  await open('idDocMailEdit', {
    mail: mail!, template: template ? { idtpl: id_template!, descr: template } : undefined,
    document: {
      company, id, idMrv: of.id_doc_mrv, idErp: of.id_doc_erp, isErp, isChanged: document?.modificato_sn === 'S',
      code: of.cod_doc, number: isErp ? of.nr_doc_erp : of.nr_doc_web, addresses,
    },
  });
}
