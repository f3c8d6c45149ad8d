import { alertCircleOutline, checkmarkCircleOutline, mailOutline, timeOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { dateText } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { badge, listRow } from '#ui/pieces.ts';
import type { ListedMail } from '../mails.ts';

const outcomes = {
  OK: ['good', checkmarkCircleOutline, 'mob.Doc_inviato'],
  ERR: ['bad', alertCircleOutline, 'mob.Doc_ConErrori'],
  '': ['wait', timeOutline, 'mob.Doc_Da_Inviare'],
} as const;

/** A mail in a list. One that was sent can't be changed any more. */
export function mailRow(mail: ListedMail, { named, open }: { readonly named: boolean; readonly open?: () => void }): TemplateResult {
  const { esito_invio, id_doc_erp, cod_doc, number, dt_ord, rag_soc, des_template } = mail;
  const [look, svg, outcome] = outcomes[(esito_invio ?? '') as keyof typeof outcomes];
  return listRow({
    kind: [mailOutline, text('mob.G_Mail')],
    code: [cod_doc, number, dt_ord && dateText(dt_ord)].filter(Boolean).join(' '),
    title: des_template || text('mob.G_Mail'),
    lines: [named ? rag_soc ?? '' : '', text(id_doc_erp ? 'mob.G_Consolidati' : 'mob.G_DocInCorso')].filter(Boolean),
    end: html`${badge(look, svg, text(outcome))}`,
    ...esito_invio !== 'OK' && open && { open },
  });
}
