import { attachOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { all_apriAllegato } from '#attachments/open.ts';
import { text } from '#base/texts.ts';
import { address } from '#core/server/request.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { markup } from '#ui/markup.ts';
import { panelHead } from '#ui/page-head.ts';
import { iconButton, value } from '#ui/pieces.ts';
import { Screen, screen } from '#ui/screen.ts';
import type { RecordedMail } from '../mail.ts';

declare global {
  interface Elements { mailDetailPanel: RecordedMailPanel }
}

/** Shows a mail that the server has sent or received. */
@screen('mailDetailPanel')
export class RecordedMailPanel extends Screen<RecordedMail> {
  override readonly panel = true;

  protected override render(): TemplateResult {
    const { mail_data, mail_da, mail_a, mail_cc, mail_ccn, mail_subj, mail_body, allegati } = this.params;
    return html`
      ${panelHead(text('mob.G_Mail'), { end: allegati?.length ? iconButton(attachOutline, text('mob.G_Allegati'), this.mostraAllegati) : nothing })}
      <div class="scroll" tabindex="0">
        <dl class="values card">
          ${value(text('mob.G_DataInvio'), mail_data)}${value(text('mob.G_MailFrom'), mail_da)}${value(text('mob.G_MailTo'), mail_a)}
          ${value(text('mob.G_MailCc'), mail_cc)}${value(text('mob.G_MailCcn'), mail_ccn)}${value(text('mob.G_MailSubj'), mail_subj)}
        </dl>
        <div class="panel-body">${markup(mail_body ?? '')}</div>
      </div>`;
  }

  private readonly mostraAllegati = async (event: Event): Promise<void> => {
    const files = this.params.allegati!;
    const chosen = await menu(event, Object.fromEntries(files.map(({ nome }, i) => [String(i), nome])));
    const file = files[Number(chosen ?? -1)];
    if (file) await act(() => all_apriAllegato(address.value + file.url.replace(/^\//, ''), file.nome, file.mime_type ?? ''));
  };
}
