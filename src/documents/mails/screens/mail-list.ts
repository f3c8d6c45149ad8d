import { mailOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { Failure } from '#base/failure.ts';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { act } from '#ui/act.ts';
import { onlyOrChosen } from '#ui/dialogs.ts';
import { panelHead } from '#ui/page-head.ts';
import '#ui/paged-list.ts';
import { listRow, newButton } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { Source } from '#ui/source.ts';
import { open } from '#ui/stack.ts';
import type { Order } from '../../header.ts';
import type { DocumentMail } from '../mail.ts';
import { idOrd_getMailPerDoc } from '../mails.ts';
import { mailState } from '../parts/mail-state.ts';
import { recipientLines } from '../rules/recipients.ts';
import { mailedDocument } from '../store.ts';

declare global {
  interface Elements { idDocMail: MailList }
}

/** The mails with a document. Those that were sent can't be changed any more. */
@screen('idDocMail')
export class MailList extends Screen<Order> {
  override readonly panel = true;
  private readonly mails: Source<DocumentMail> = {
    tables: ['mail_doc', 'indirizzi_mail_doc'],
    page: async (offset, limit) => (await idOrd_getMailPerDoc(db, this.params.value.id_app!, { unsentOnly: false })).slice(offset, offset + limit),
  };

  protected override render(): TemplateResult {
    return html`
      ${panelHead(text('mob.Doc_MailDiConferma'))}
      <paged-list id="idDocMailList" .source=${this.mails} .key=${keyOf} .row=${this.row}></paged-list>
      <footer class="foot"><div class="actions">${newButton(text('mob.Doc_NuovaMail'), this.create, { alone: true, id: 'idDocMailNewButton' })}</div></footer>`;
  }

  /** Begins a mail with one of the templates that the type of the document has. */
  private readonly create = (): Promise<void> => act(async () => {
    const { template: templates } = this.params.value;
    if (!templates.length) throw new Failure(text('mob.Doc_NoTemplatePerCodDoc'));
    const template = await onlyOrChosen(text('mob.Doc_TemplateMail'), templates, ({ descr }) => descr);
    if (template) await open('idDocMailEdit', { document: mailedDocument(this.params.value), template });
  });

  private readonly row = (mail: DocumentMail): TemplateResult => {
    const template = this.params.value.template.find(({ idtpl }) => idtpl === mail.id_template);
    return listRow({
      kind: [mailOutline, text('mob.G_Mail')],
      title: template?.descr ?? text('mob.Doc_TemplateNonDisponibile'),
      lines: recipientLines(mail.indirizzi),
      end: mailState(mail.esito_invio),
      ...mail.esito_invio !== 'OK' && { open: () => void open('idDocMailEdit', { document: mailedDocument(this.params.value), mail, template }) },
    });
  };
}

const keyOf = ({ id_mail_doc }: DocumentMail): unknown => id_mail_doc;
