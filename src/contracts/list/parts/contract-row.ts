import { cloudDoneOutline, timeOutline, trashOutline } from 'ionicons/icons';
import { html, nothing, type TemplateResult } from 'lit';
import { shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { badge, iconButton, listRow } from '#ui/pieces.ts';
import type { VsgContrattiHlvRow } from '../../schema/rows.ts';

/** A contract in a list. One that is not sent yet can be opened and deleted. */
export function contractRow(contract: VsgContrattiHlvRow, { open, remove }: { open(): void; remove(): void }): TemplateResult {
  const { stato, des_operazione, cod_doc, nr_doc_web, dt_ord, des_hotel_ord, intestatario, id_intest } = contract;
  const isSent = stato === 'S';
  return listRow({
    code: [des_operazione, cod_doc, nr_doc_web].filter(Boolean).join(' - '),
    title: intestatario ?? (id_intest ? text('mob.Cohv_IntestNonInAnagrafica') : des_hotel_ord ?? ''),
    lines: [[des_hotel_ord, dt_ord && shortDate(dt_ord)].filter(Boolean).join(' - ')],
    ...(!isSent && { open }),
    end: html`
      ${isSent ? badge('good', cloudDoneOutline, text('mob.Cohv_Inviato')) : badge('wait', timeOutline, text('mob.Cohv_NonInviato'))}
      ${isSent ? nothing : iconButton(trashOutline, text('mob.CD_Cancella'), remove)}`,
  });
}
