import { copyOutline, ellipsisVertical, mailOutline, printOutline } from 'ionicons/icons';
import { nothing, type TemplateResult } from 'lit';
import { text } from '#base/texts.ts';
import { db } from '#database/db.ts';
import { downloadPdf, duplicateDocument } from '#documents/erp-actions.ts';
import type { Order } from '#documents/header.ts';
import { idOrd_getMailPerDoc } from '#documents/mails/mails.ts';
import { act, attempt } from '#ui/act.ts';
import { idExt_openDetailMenu } from '#ui/dialogs.ts';
import { iconButton } from '#ui/pieces.ts';
import { open } from '#ui/stack.ts';

const actions = {
  idTestaDocMailErpButton: (order: Order) => open('idDocMail', order),
  idDownloadPdf: (order: Order) => downloadPdf(db, order.value),
  idDuplicaDoc: (order: Order) => duplicateDocument(db, order.value),
};

/** The menu of a document that belongs to the ERP. */
export function erpMenu(order: Order): TemplateResult | typeof nothing {
  const { sn_cfg_stampa, id_app, template } = order.value;
  const isPrinted = sn_cfg_stampa === 'S';
  if (!id_app && !isPrinted) return nothing;
  const openMenu = ({ currentTarget: button }: Event): Promise<void> => attempt(async () => {
    const hasMails = id_app && (template.length > 0 || (await idOrd_getMailPerDoc(db, id_app, { unsentOnly: false })).length > 0);
    const chosen = await idExt_openDetailMenu(button as Element, {
      ...hasMails && { idTestaDocMailErpButton: { text: text('mob.G_Mail'), icon: mailOutline } },
      ...isPrinted && { idDownloadPdf: { text: text('mob.Doc_StampaPDF'), icon: printOutline } },
      ...id_app && { idDuplicaDoc: { text: text('mob.Doc_DuplicaDoc'), icon: copyOutline } }, // its rows must be on the device
    });
    if (chosen) await act(() => actions[chosen](order));
  });
  return iconButton(ellipsisVertical, text('mob.G_Menu'), openMenu);
}
