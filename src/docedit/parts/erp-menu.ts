import { copyOutline, ellipsisVertical, mailOutline, printOutline } from 'ionicons/icons';
import { html, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { downloadPdf, duplicateDocument } from '#documents/erp-actions.ts';
import type { Order } from '#documents/header.ts';
import { act } from '#ui/act.ts';
import { menu } from '#ui/dialogs.ts';
import { icon } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';

const actions = {
  idTestaDocMailErpButton: (order: Order) => open('idDocMail', order),
  idDownloadPdf: (order: Order) => downloadPdf(db, order.value),
  idDuplicaDoc: (order: Order) => duplicateDocument(db, order.value),
};

/** The menu of a document that belongs to the ERP. */
export function erpMenu(order: Order): TemplateResult {
  const { sn_cfg_stampa, id_app, template } = order.value;
  const entries = {
    ...id_app && template.length > 0 && { idTestaDocMailErpButton: { text: text('mob.G_Mail'), icon: mailOutline } },
    ...sn_cfg_stampa === 'S' && { idDownloadPdf: { text: text('mob.Doc_StampaPDF'), icon: printOutline } },
    ...id_app && { idDuplicaDoc: { text: text('mob.Doc_DuplicaDoc'), icon: copyOutline } }, // its rows must be on the device
  };
  const openMenu = async (event: Event): Promise<void> => {
    const chosen = await menu(event, entries);
    if (chosen) await act(() => actions[chosen](order));
  };
  return html`<ion-button aria-label=${text('mob.G_Menu')} @click=${openMenu}>${icon(ellipsisVertical)}</ion-button>`;
}
