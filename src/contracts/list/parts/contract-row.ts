/*
 * Draws one contract as a row of a list. Whether it is sent decides its badge and which of the
 * caller's actions are offered; the actions themselves are left to the caller.
 */
import { cloudDoneOutline, mailOutline, timeOutline, trashOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { shortDate } from '#base/dates.ts';
import { text } from '#base/texts.ts';
import { badge, iconButton, listRow } from '#ui/pieces.ts';
import type { VsgContrattiHlvRow } from '../../schema/rows.ts';

/** A contract in a list. One that is not sent yet can be opened and deleted, and one that is sent can be mailed. */
export function contractRow(contract: VsgContrattiHlvRow, { open, remove, mail }: { open(): void; remove(): void; mail(): void }): TemplateResult {
  const { stato, des_operazione, cod_doc, nr_doc_web, dt_ord, des_hotel_ord, intestatario, id_intest } = contract;
  // Any other state, also a missing one, counts as not sent.
  const isSent = stato === 'S';
  // Empty parts are dropped with their dash, so a missing cod_doc leaves "operation - number". A
  // holder with an id but no name gets a text saying so, and the hotel is the title only when
  // there is no holder at all.
  return listRow({
    code: [des_operazione, cod_doc, nr_doc_web].filter(Boolean).join(' - '),
    title: intestatario ?? (id_intest ? text('mob.Cohv_IntestNonInAnagrafica') : des_hotel_ord ?? ''),
    lines: [[des_hotel_ord, dt_ord && shortDate(dt_ord)].filter(Boolean).join(' - ')],
    ...(!isSent && { open }),
    end: html`
      ${isSent ? badge('good', cloudDoneOutline, text('mob.Cohv_Inviato')) : badge('wait', timeOutline, text('mob.Cohv_NonInviato'))}
      ${isSent ? iconButton(mailOutline, text('mob.Cohv_InviaMail'), mail) : iconButton(trashOutline, text('mob.CD_Cancella'), remove)}`,
  });
}
