import { mailOutline } from 'ionicons/icons';
import type { TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { listRow } from '#ui/pieces.ts';
import { mailState } from '../../mails/parts/mail-state.ts';
import type { ListedMail } from '../mails.ts';

/** A mail in a list. One that was sent can't be changed any more. */
export function mailRow(mail: ListedMail, { named, open }: { readonly named: boolean; readonly open?: () => void }): TemplateResult {
  const { esito_invio, id_doc_erp, cod_doc, number, dt_ord, rag_soc, des_template } = mail;
  return listRow({
    kind: [mailOutline, text('mob.G_Mail')],
    code: [cod_doc, number, dt_ord && dateText(dt_ord)].filter(Boolean).join(' '),
    title: des_template || text('mob.G_Mail'),
    lines: [named ? rag_soc ?? '' : '', text(id_doc_erp ? 'mob.G_Consolidati' : 'mob.G_DocInCorso')].filter(Boolean),
    end: mailState(esito_invio),
    ...esito_invio !== 'OK' && open && { open },
  });
}
